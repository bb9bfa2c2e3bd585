import { done, json } from '../answer.ts';
import { resource } from '../resource.ts';

/** The whole configuration for clients of type 14, or nothing when theirs, the one of `:deployId`, is the same. */
export const config = resource({
  method: 'GET',
  path: '/ZVWeb/resources/config/:deployId/14',
  answer: ({ deployment: { configuration }, params }) =>
    params.deployId === configuration.deployId ? done : json(configuration.elements),
});
