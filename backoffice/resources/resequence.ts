import { done, Refusal } from '../answer.ts';
import { anything, jsonBody } from '../check.ts';
import { resource } from '../resource.ts';

/** Brings a crew member's orders into the sequence in which their shift has the shortest way. */
export const resequence = resource({
  method: 'POST',
  path: '/ZVWeb/resources/users/:user/slrResequence',
  body: jsonBody({ SlrResequence: anything }),
  answer({ deployment, member }) {
    if (!member.hasShift) throw new Refusal(400, 'You have no shift now.');
    deployment.resequence(member);
    return done;
  },
});
