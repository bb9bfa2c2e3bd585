/*
 * Lets a crew member swap the old password for a new one without a credential, since the old
 * password in the body proves who it is.
 */
import { done, Refusal } from '../answer.ts';
import { jsonBody, text } from '../check.ts';
import { resource } from '../resource.ts';

/** Serves crew members whose password has expired too. */
export const changePassword = resource({
  method: 'PUT',
  path: '/ZVWeb/resources/auth/changepassword',
  open: true,
  body: jsonBody({ LogonID: text, OldPassword: text, NewPassword: text }),
  answer({ deployment, body: { LogonID, OldPassword, NewPassword } }) {
    const member = deployment.identify(LogonID, 'password', OldPassword);
    if (!member) throw new Refusal(401, 'The user name or the old password is wrong.');
    // Only checked once the old password has proved right; a refusal here leaves the member as it
    // was.
    if (!NewPassword || NewPassword === OldPassword) throw new Refusal(400, 'Please choose another new password.');
    Object.assign(member, { password: NewPassword, isPasswordExpired: false });
    return done;
  },
});
