import { done } from '../answer.ts';
import { anything, only } from '../check.ts';
import { messageOf } from '../message.ts';
import { resource } from '../resource.ts';
import { readSection } from '../section.ts';

/**
 * What rules have written into the record of the crew member. The message has no time, so the same words can be news
 * again: the vehicle of the day before yesterday.
 */
export const userDetails = resource({
  method: 'PUT',
  path: '/ZVWeb/resources/users/:user/userdetails',
  body: messageOf('SendUserDetails', only({ ExtendedData: only({ UserRecord: anything }) })),
  answer({ deployment: { configuration }, member, body: { ExtendedData } }) {
    const path = 'User.UserData.UserData.UserRecord';
    member.userRecord = readSection(configuration, 'UserModel', path, ExtendedData.UserRecord);
    return done;
  },
});
