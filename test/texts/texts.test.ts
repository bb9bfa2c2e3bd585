/*
 * Checks where the client's texts come from and how values are put into them. Texts set by one
 * test stay for the later ones, as nothing resets them.
 */
import 'framework/ui/kinds';
import { crewLanguage } from 'Mobile/language';
import { filledText, Localization, text } from 'Morlan/mobile/common/Localization';
import { setLanguage } from 'framework/language';
import { showMessage } from 'framework/ui/MessageBox';
import { Root } from 'framework/ui/Root';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

test('the server’s texts take the place of the built-in ones, key by key and for good', () => {
  expect([text(''), text('ErrorHeader'), text('SignOutWithMessages')]).toEqual([
    '',
    'Error',
    'No localized SignOutWithMessages',
  ]);
  Localization.setLocalizedStrings({ ErrorHeader: 'Fault', SignOutWithMessages: 'Signing out...', ButtonSave: '' });
  // Only the given key is replaced: the text for signing out from the call before stays, and
  // undefined changes nothing.
  Localization.setLocalizedStrings({ ErrorHeader: 'Failure' });
  Localization.setLocalizedStrings(undefined);
  expect(['ErrorHeader', 'WarningHeader', 'SignOutWithMessages', 'ButtonSave'].map(text)).toEqual([
    'Failure',
    'Warning',
    'Signing out...',
    'No localized ButtonSave',
  ]);
});

test('message boxes speak the server’s language, and answer alike in every one', async () => {
  new Root();
  setLanguage(crewLanguage);
  Localization.setLocalizedStrings({ OK: 'Got it' });
  // Not awaited yet, because the promise settles only after a button is clicked. It gives the name
  // of the button, ok, and not its label, so callers don't depend on the language.
  const answer = showMessage({ text: 'Done', buttons: ['cancel', 'ok'] });
  const buttons = [...document.querySelectorAll('dialog button')];
  expect(buttons.map((button) => button.textContent)).toEqual(['Cancel', 'Got it']);
  await userEvent.click(buttons[1]!);
  expect(await answer).toBe('ok');
});

test('placeholders take values as they are', () => {
  Localization.setLocalizedStrings({ Range: '{1} to {0}, {2}' });
  // A replacement text would read $& as the match, and a second pass would fill the {0} inside the
  // value. Both must come out untouched.
  expect(filledText('UrlSchemeLaunchSuccess', '<b>$& {0}')).toBe('Form <b>$& {0} has been updated');
  // An undefined value leaves its place empty, 0 is written out, and a placeholder without an
  // argument stays as it is.
  expect(filledText('Range', 0, undefined)).toBe(' to 0, {2}');
});
