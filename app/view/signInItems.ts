import { text } from 'Morlan/mobile/common/Localization';
import type { ItemConfig } from 'framework/ui/factory';

/** User names and passwords are typed as they are; the device may not put in what it thinks is meant. */
const AS_TYPED = { autocomplete: 'off', autocorrect: 'off', autocapitalize: 'off' } as const;

/** What the sign-in cards of phone and tablet ask for. */
export const signInFields = (): ItemConfig[] => [
  { xtype: 'textfield', id: 'loginid', placeholder: text('SignInUserName'), ...AS_TYPED },
  { xtype: 'passwordfield', id: 'password', placeholder: text('SignInPassword'), ...AS_TYPED },
];

export const signInButton = (): ItemConfig => ({
  xtype: 'button',
  id: 'btnlogin',
  ui: 'hero',
  text: text('ButtonSignIn'),
  disabled: true,
});
