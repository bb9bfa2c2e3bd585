import { changePasswordButtons, changePasswordFields } from 'Mobile/view/signInItems';
import { SignInCard } from './SignInCard';

/** The phone's card on which an expired password is replaced. */
export class ChangePasswordPane extends SignInCard {
  constructor() {
    super({
      id: 'chgpasswdpane',
      items: [{ xtype: 'fieldset', items: changePasswordFields() }, changePasswordButtons()],
    });
  }
}
