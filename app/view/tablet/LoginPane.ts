/*
 * Stacks the shared sign-in items in a `SignInFrame`; the emergency notice on top starts hidden.
 */
import { emergencyNotice, serverInfoLink, signInButton, signInFields } from 'Mobile/view/signInItems';
import { SignInFrame } from './SignInFrame';

/** The tablet's sign-in card. */
export class LoginPane extends SignInFrame {
  constructor() {
    super({
      id: 'loginpane',
      items: [emergencyNotice(), ...signInFields(), signInButton(), serverInfoLink('ServerInfo')],
    });
  }
}
