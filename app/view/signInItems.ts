/*
 * Makes the configs of the controls for signing in, replacing an expired password and setting the
 * server, so that the cards which use them differ only in frame and arrangement. Each function
 * builds new configs on each call and attaches no handlers; the controls are found later by their
 * fixed ids. Texts are looked up when a function is called, not when the module loads.
 */
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import type { FieldSet } from 'framework/ui/FieldSet';
import type { ItemConfig } from 'framework/ui/factory';
import type { Label } from 'framework/ui/Label';
import type { NumberField } from 'framework/ui/NumberField';
import type { PasswordField } from 'framework/ui/PasswordField';
import type { TextField } from 'framework/ui/TextField';
import type { ToggleField } from 'framework/ui/ToggleField';
import './signInItems.css';

/**
 * Gives a lookup by id the right component type. The types are written by hand beside the configs
 * below, so an id or xtype that changes there has to change here too.
 */
declare module 'framework/ui/ids' {
  interface Ids {
    /**
     * The id of the whole card, which `LoginPane` sets; `chgpasswdpane` is likewise set by
     * `ChangePasswordPane`.
     */
    loginpane: Container;
    signinemergency: Label;
    loginid: TextField;
    password: PasswordField;
    btnlogin: Button;
    'kep-signin-server-info': Button;
    chgpasswdpane: Container;
    oldpassword: PasswordField;
    newpassword: PasswordField;
    /**
     * Made in one go with the old and the new password, and marked as required like them. Whether
     * it equals `newpassword` is for the handler of the change button to compare.
     */
    confirmpassword: PasswordField;
    btnchgpasswdcancel: Button;
    btnchangepasswd: Button;
    serverinfopane: Container;
    serverinfobackbtn: Button;
    serverinfoeditbtn: Button;
    servername: TextField;
    serverhost: TextField;
    /**
     * Its field takes 0 to 65535, the range of a 16-bit port number.
     */
    serverport: NumberField;
    /**
     * Starts switched on but disabled, so the secure protocol holds until other code sets a value
     * or enables the field.
     */
    serversecureprotocol: ToggleField;
    supportemail: TextField;
    diagnosticsfields: FieldSet;
    serverinfosendlogbtn: Button;
  }
}

/** User names, passwords and addresses are typed as they are; the device may not put in what it thinks is meant. */
export const AS_TYPED = { autocomplete: 'off', autocorrect: 'off', autocapitalize: 'off' } as const;

/** What the last run has left of an emergency, if anything. */
export const emergencyNotice = (): ItemConfig => ({ xtype: 'label', id: 'signinemergency', hidden: true });

/** What the sign-in cards of phone and tablet ask for. */
export const signInFields = (): ItemConfig[] => [
  { xtype: 'textfield', id: 'loginid', placeholder: text('SignInUserName'), ...AS_TYPED },
  { xtype: 'passwordfield', id: 'password', placeholder: text('SignInPassword'), ...AS_TYPED },
];

/**
 * Starts disabled, and nothing here enables it: the code that handles the card has to do so before
 * a tap can sign anyone in.
 */
export const signInButton = (): ItemConfig => ({
  xtype: 'button',
  id: 'btnlogin',
  ui: 'hero',
  text: text('ButtonSignIn'),
  disabled: true,
});

/**
 * `label` is a key for `text`, not a finished text: `LoginPane` passes 'ServerInfo'. A text that
 * is already translated would be looked up a second time.
 */
export const serverInfoLink = (label: string): ItemConfig => ({
  xtype: 'button',
  id: 'kep-signin-server-info',
  cls: 'm-signin-server',
  ui: 'plain',
  text: text(label),
});

/** What the cards ask for on which an expired password is replaced. */
export const changePasswordFields = (): ItemConfig[] =>
  [
    { id: 'oldpassword', placeholder: 'ChangePasswordOld' },
    { id: 'newpassword', placeholder: 'ChangePasswordNew' },
    { id: 'confirmpassword', placeholder: 'ChangePasswordConfirm' },
  ].map(({ id, placeholder }) => ({
    xtype: 'passwordfield',
    id,
    placeholder: text(placeholder),
    required: true,
    ...AS_TYPED,
  }));

/**
 * Unlike the sign-in button, neither of these starts disabled, so a tap can come while the
 * password fields are still empty, and its handler must reckon with that.
 */
export const changePasswordButtons = (): ItemConfig => ({
  xtype: 'container',
  cls: 'ui-equal m-signin-buttons',
  items: [
    { xtype: 'button', id: 'btnchgpasswdcancel', ui: 'secondary', text: text('Cancel') },
    { xtype: 'button', id: 'btnchangepasswd', ui: 'hero', text: text('ButtonChange') },
  ],
});

/** The address of the server, as the server cards show and change it. */
export const serverFields = (): ItemConfig[] => [
  { xtype: 'textfield', id: 'servername', label: text('ServerName'), disabled: true },
  { xtype: 'textfield', id: 'serverhost', label: text('ServerHost'), disabled: true, ...AS_TYPED },
  {
    xtype: 'numberfield',
    id: 'serverport',
    label: text('ServerPort'),
    disabled: true,
    min: 0,
    max: 65535,
    ...AS_TYPED,
  },
  {
    xtype: 'togglefield',
    id: 'serversecureprotocol',
    label: text('ServerSecureProtocol'),
    disabled: true,
    value: true,
  },
  { xtype: 'textfield', id: 'supportemail', label: text('SupportMail'), disabled: true, ...AS_TYPED },
];

/**
 * An array, like the field functions, so that a card can spread the two among its other items.
 */
export const sendLogItems = (): ItemConfig[] => [
  { xtype: 'displayfield', id: 'sendloglabel', label: text('SendLogLabel') },
  { xtype: 'button', id: 'serverinfosendlogbtn', ui: 'secondary', text: text('SendLog') },
];
