import { changePasswordButtons, changePasswordFields } from 'Mobile/view/signInItems';
import { SignInFrame } from './SignInFrame';

/** The tablet's card on which an expired password is replaced. */
export class ChangePasswordPane extends SignInFrame {
  constructor() {
    super({ id: 'chgpasswdpane', items: [...changePasswordFields(), changePasswordButtons()] });
  }
}
