/*
 * Takes one form on a phone from its first entry through a lost network, a new sign-in and a
 * refused attempt to the data that the server holds in the end, and follows the details of an
 * order on a tablet. Values entered early, such as the height of the pole, decide what later
 * checks say, so the steps of the first test depend on their order.
 */
import { expect } from 'vitest';
import { openForm, openOrder, signIn, tap, turnTo, work } from '../../scripts/browser.js';
import { Desk } from '../backoffice/Desk.ts';
import { test } from './support/client.ts';
import { choose, openItem } from './support/filling.ts';

const ORDER = 'Clear tree from line';

const TITLE = 'a form is filled in with and without a network, and goes when nothing keeps it from being sent';

test(TITLE, async ({ phone, server }) => {
  const desk = new Desk(new URL(server.address).origin);
  const message = phone.getByRole('alertdialog');
  const defect = phone.getByRole('combobox', { name: 'Defect', exact: true });
  await signIn(phone, server.address);
  // The client can only be loaded again without a network once its service worker is active.
  await phone.evaluate(() => navigator.serviceWorker.ready);
  await openOrder(phone, ORDER);
  await work(phone, 'En route', 'On site');
  await openForm(phone, 'Pole check');
  await phone.getByText('Enter the height of the pole').waitFor();
  await phone.getByLabel('Height (m)').fill('12.5');
  await phone.getByLabel('Tag', { exact: true }).fill('TB-0118');
  await phone.getByRole('switch', { name: 'Safe to climb' }).tap();
  // The depth was not typed: the form fills it in by itself.
  expect(await phone.getByLabel('Depth in the ground (m)').inputValue()).toBe('1.9');
  await tap(phone, 'Take position');
  const position = phone.getByRole('textbox', { name: 'Position', exact: true });
  await expect.poll(() => position.inputValue()).toBe('54.4975,-2.5905,,');

  await turnTo(phone, '2');
  await choose(phone, 'Kind of defect', 'Electrical');
  await choose(phone, 'Defect', 'Hot joint');
  await phone.getByText('Say by when it must be repaired').waitFor();
  // Hot joint was chosen among the electrical defects, so another kind has to empty the choice.
  await choose(phone, 'Kind of defect', 'Structure');
  expect(await defect.textContent()).toBe('');

  await phone.context().setOffline(true);
  await signIn(phone, server.address);
  await openOrder(phone, ORDER);
  // The form was not sent but kept as a draft, so its values are back after signing in offline.
  await phone.getByText('Draft').waitFor();
  await openForm(phone, 'Pole check');
  expect(await phone.getByLabel('Height (m)').inputValue()).toBe('12.5');
  expect(await phone.getByRole('switch', { name: 'Safe to climb' }).isChecked()).toBe(true);
  await turnTo(phone, '2');
  await choose(phone, 'Defect', 'Leaning');

  await turnTo(phone, '3');
  await tap(phone, 'Crossarms');
  await phone.getByText('Nothing entered yet').waitFor();
  await tap(phone, 'Add');
  await openItem(phone, 'Tap to fill in');
  // 14 is more than the 12.5 entered as the height of the pole, so the form complains. The 11
  // entered later passes.
  await phone.getByLabel('Height above ground (m)').fill('14');
  await phone.getByText('The pole is not that high').waitFor();
  await tap(phone, 'Insulators');
  await tap(phone, 'Add');
  await openItem(phone, 'Tap to fill in');
  await choose(phone, 'Type', 'Pin, porcelain');
  await phone.getByLabel('Quantity').fill('3');
  await tap(phone, 'Done');
  // The wrong height of the crossarm stops the sending, whereas the warnings met later only ask
  // for a Yes.
  await tap(phone, 'Send');
  expect(await message.textContent()).toContain('Some entries need to be corrected');
  await tap(phone, 'OK');

  await tap(phone, 'Crossarms 1');
  await openItem(phone, 'Height (m):');
  await phone.getByLabel('Height above ground (m)').fill('11');
  await tap(phone, 'Done');
  await tap(phone, 'Send');
  expect(await message.textContent()).toContain('There are warnings on this form');
  await tap(phone, 'Yes');
  await phone.getByText('Handed in: ').waitFor();

  await phone.context().setOffline(false);
  // The test never enters this date, and checks only its shape, as the day changes.
  const today = expect.stringMatching(/^\d{4}-\d\d-\d\d$/);
  const forms = async () => (await desk.order('4170010')).forms;
  // Exactly one form must have arrived, though it may hold more fields than these. Choices are
  // sent as codes, such as LEAN for Leaning.
  await expect.poll(forms).toMatchObject([
    {
      data: {
        Pole: { Height: 12.5, Depth: 1.9, Tag: 'TB-0118', Position: '54.4975,-2.5905,,', IsClimbable: true },
        Defect: { Class: 'STRUCTURE', Code: 'LEAN' },
        Crossarms: [{ Height: 11, CheckedOn: today, Insulators: [{ Type: 'PIN', Quantity: 3 }] }],
      },
    },
  ]);
});

test('the details of an order show codes by their texts, and lead to its groups', async ({ tablet, server }) => {
  await new Desk(new URL(server.address).origin).reset(0);
  await signIn(tablet, server.address);
  await tablet.getByText('Inspect poles').tap();
  await tap(tablet, 'Details');
  // The code OWNER is shown together with its text, not alone.
  await tablet.getByText('OWNER - Owner opens').waitFor();
  await tap(tablet, 'Show hazards');
  await openItem(tablet, 'BULL');
  await tap(tablet, 'Show measures');
  await tablet.getByText('SECOND - Work in pairs').waitFor();
});
