import { done } from '../answer.ts';
import { jsonBody, text } from '../check.ts';
import { signIn } from '../credential.ts';
import { resource } from '../resource.ts';

/** Tells a client at its sign-in whether user name and password are right. */
export const authenticate = resource({
  method: 'PUT',
  path: '/ZVWeb/resources/auth/authenticate',
  open: true,
  body: jsonBody({ LogonID: text, Password: text }),
  answer({ deployment, body }) {
    signIn(deployment, { user: body.LogonID, password: body.Password });
    return done;
  },
});
