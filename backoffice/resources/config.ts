import { done, json } from '../answer.ts';
import { withFullAddresses } from '../origin.ts';
import { resource } from '../resource.ts';

/** The whole configuration for clients of type 14, or nothing when theirs, the one of `:deployId`, is the same. */
export const config = resource({
  method: 'GET',
  path: '/ZVWeb/resources/config/:deployId/14',
  answer: ({ deployment: { configuration }, params, headers }) =>
    params.deployId === configuration.deployId ? done : withFullAddresses(headers, json(configuration.elements)),
});
