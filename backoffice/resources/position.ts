import { done } from '../answer.ts';
import { jsonOf, text } from '../check.ts';
import { POSITION, sent } from '../message.ts';
import { resource } from '../resource.ts';

/** Where a crew member is. What made the client report it, `EventType`, is only for those who read the requests. */
export const position = resource({
  method: 'PUT',
  path: '/ZVWeb/resources/users/:user/position',
  body: jsonOf(sent({ EventType: text }, POSITION.known)),
  answer({ member, body }) {
    member.position = body;
    return done;
  },
});
