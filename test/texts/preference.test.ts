/*
 * Checks the quick notes option, first as a stored value and then through the panel in which a
 * user changes it. The second test runs the real controller and clicks in the browser, so it
 * covers the way from the event that opens the panel to the saved option.
 */
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { app } from 'Mobile/app';
import { UserController } from 'Mobile/controller/tablet/UserController';
import { Localization } from 'Morlan/mobile/common/Localization';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';
import { Root } from 'framework/ui/Root';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

test('quick notes are on until they are switched off', () => {
  expect(UserPreference.getIsQuickNotesEnabled()).toBe(true);
  UserPreference.saveQuickNotesOption(false);
  expect(UserPreference.getIsQuickNotesEnabled()).toBe(false);
});

test('the panel saves the choice or leaves it, and shows it each time it opens', async () => {
  await page.viewport(1024, 768);
  Localization.setLocalizedStrings({ UserPreference: 'Preferences', TempNotes: 'Quick notes' });
  // Counts button taps that reach the pane behind the panel. It has to stay 0, or a tap on the
  // panel would also work on what lies beneath.
  let buttonTapsBehind = 0;
  const mainPane = new Root().add({ xtype: 'container', id: 'mainpane' });
  mainPane.on('tap', (_, { target }) => {
    if (target.closest('button')) buttonTapsBehind++;
  });
  app.start({ controllers: [UserController] });
  // The first test has left the option switched off, and the expected values below start from on.
  UserPreference.setToDefault();
  const toggle = page.getByRole('switch', { name: 'Quick notes' });

  const seen: unknown[] = [];
  // Each round flips the switch once. Cancel drops the change, so the second round still opens
  // with on; its Save stores off, which the third round shows and turns back on.
  for (const button of ['Cancel', 'Save', 'Save']) {
    app.fire('showUserPreference');
    const shown = (toggle.element() as HTMLInputElement).checked;
    await userEvent.click(toggle);
    await userEvent.click(page.getByRole('button', { name: button }));
    seen.push([shown, UserPreference.getIsQuickNotesEnabled()]);
  }
  expect(seen).toEqual([
    [true, true],
    [true, false],
    [false, true],
  ]);
  expect([page.getByRole('dialog').elements(), buttonTapsBehind]).toEqual([[], 0]);
});
