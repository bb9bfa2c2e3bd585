import { json } from '../answer.ts';
import * as deployment from '../deployment/mapProperties.ts';
import { resource } from '../resource.ts';

/** The map settings. Clients also ask for their head, to find out whether the server can be reached. */
export const mapProperties = resource({
  method: 'GET',
  path: '/ZVWeb/Mobile/production/data/MapProperties.json',
  open: true,
  answer: () => json(deployment.mapProperties),
});
