import type { Page } from 'playwright';
import { expect } from 'vitest';
import { signIn } from '../../scripts/browser.js';
import { Desk } from '../backoffice/Desk.ts';
import { test } from './support/client.ts';

/** What has just appeared takes no taps for so many milliseconds. */
const SURPRISE = 450;

async function choose(page: Page, field: string, ...entries: string[]): Promise<void> {
  await page.getByRole('combobox', { name: field, exact: true }).tap();
  for (const entry of entries) {
    await page.waitForTimeout(SURPRISE);
    await page.getByRole('dialog', { name: field }).getByText(entry).tap();
  }
  await page.waitForTimeout(SURPRISE);
}

async function tap(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name, exact: true }).tap();
  await page.waitForTimeout(SURPRISE);
}

async function turnTo(page: Page, number: string): Promise<void> {
  await page.locator('.ui-dots:visible').getByRole('button', { name: number }).tap();
  await page.waitForTimeout(SURPRISE);
}

const TITLE = 'a form is filled in with and without a network, and says what keeps it from being sent';

test(TITLE, { timeout: 60_000 }, async ({ phone, server }) => {
  const message = phone.getByRole('alertdialog');
  const defect = phone.getByRole('combobox', { name: 'Defect', exact: true });
  await signIn(phone, server.address);
  await phone.evaluate(() => navigator.serviceWorker.ready);
  await phone.goto('/forms.html#4170001/PoleCheck');
  await phone.getByText('Enter the height of the pole').waitFor();
  await phone.getByLabel('Height (m)').fill('12.5');
  await phone.getByLabel('Tag', { exact: true }).fill('TB-0118');
  await phone.getByRole('switch', { name: 'Safe to climb' }).tap();
  expect(await phone.getByLabel('Depth in the ground (m)').inputValue()).toBe('1.9');

  await turnTo(phone, '2');
  await choose(phone, 'Kind of defect', 'Electrical');
  await choose(phone, 'Defect', 'Hot joint');
  await phone.getByText('Say by when it must be repaired').waitFor();
  await choose(phone, 'Kind of defect', 'Structure');
  expect(await defect.textContent()).toBe('');

  await phone.context().setOffline(true);
  await phone.reload();
  expect(await phone.getByLabel('Height (m)').inputValue()).toBe('12.5');
  expect(await phone.getByRole('switch', { name: 'Safe to climb' }).isChecked()).toBe(true);
  await turnTo(phone, '2');
  await choose(phone, 'Defect', 'Leaning');

  await turnTo(phone, '3');
  await tap(phone, 'Crossarms');
  await tap(phone, 'Add');
  await phone.getByText('Height (m):').last().tap();
  await phone.getByLabel('Height above ground (m)').fill('14');
  await phone.getByText('The pole is not that high').waitFor();
  await tap(phone, 'Insulators');
  await tap(phone, 'Add');
  await phone.getByText('Quantity:').tap();
  await phone.waitForTimeout(SURPRISE);
  await choose(phone, 'Type', 'Pin, porcelain');
  await phone.getByLabel('Quantity').fill('3');
  await tap(phone, 'Done');
  await tap(phone, 'Send');
  expect(await message.textContent()).toContain('Some entries need to be corrected');
  await tap(phone, 'OK');

  await phone.getByRole('button', { name: 'Crossarms' }).tap();
  await phone.waitForTimeout(SURPRISE);
  await phone.getByText('Height (m):').last().tap();
  await phone.getByLabel('Height above ground (m)').fill('11');
  await tap(phone, 'Done');
  await tap(phone, 'Send');
  expect(await message.textContent()).toContain('There are warnings on this form');
  await tap(phone, 'Yes');
  expect(await message.textContent()).toContain('The form would be sent now');
  await tap(phone, 'OK');
  await tap(phone, 'Show record');
  const record = JSON.parse((await phone.locator('#sampleRecordText').textContent())!);
  expect(record.OrderUpdate.ActivityUpdateData.UpdateData).toMatchObject({
    PoleCheck: {
      Pole: { Height: 12.5, Depth: 1.9, Tag: 'TB-0118', IsClimbable: true },
      Defect: { Class: 'STRUCTURE', Code: 'LEAN' },
      Crossarms: [{ Height: 11, Insulators: [{ Type: 'PIN', Quantity: 3 }] }],
    },
  });
});

test('the details of an order show codes by their texts, and lead to its groups', async ({ tablet, server }) => {
  await new Desk(new URL(server.address).origin).reset(0);
  await signIn(tablet, server.address);
  await tablet.getByText('Inspect poles').tap();
  await tap(tablet, 'Details');
  await tablet.getByText('OWNER - Owner opens').waitFor();
  await tap(tablet, 'Show hazards');
  await tablet.getByText('BULL').tap();
  await tablet.waitForTimeout(SURPRISE);
  await tap(tablet, 'Show measures');
  await tablet.getByText('SECOND - Work in pairs').waitFor();
});
