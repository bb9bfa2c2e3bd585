import { done } from '../answer.ts';
import { text } from '../check.ts';
import { resource } from '../resource.ts';

/** Tells clients whether there are other lists than theirs. */
export const checkPickLists = resource({
  method: 'GET',
  path: '/ZVWeb/resources/config/checkpicklist',
  answer({ deployment: { pickLists }, query }) {
    const version = text(query.get('myversion') ?? undefined, '"myversion"');
    return version === pickLists.version ? done : { status: 200 };
  },
});

/** All lists, whatever the client has. */
export const pickLists = resource({
  method: 'GET',
  path: '/ZVWeb/resources/config/picklist',
  answer: ({ deployment }) => ({ status: 200, type: 'application/zip', body: deployment.pickLists.package }),
});
