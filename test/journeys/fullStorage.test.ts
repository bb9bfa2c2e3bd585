import type { Page } from 'playwright';
import { expect } from 'vitest';
import { DEVICES, openForm, openOrder, signIn, tap, work } from '../../scripts/browser.js';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { ownBrowser } from './support/ownBrowser.ts';
import { answer } from './support/panels.ts';
import { stepsSent } from './support/stepsSent.ts';

/** Leaves the client so many bytes, or all there are. Less than before it only gets before it opens its database. */
async function setRoom(page: Page, address: string, quotaSize?: number): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Storage.overrideQuotaForOrigin', { origin: new URL(address).origin, quotaSize });
}

test('on a full device a crew signs in and works, and loses nothing once there is room', async ({ server }) => {
  const device = ownBrowser({ ...DEVICES.phone, baseURL: server.address });
  const desk = await begin(await device.start(), server.address);
  await desk.configure('localizedStrings', { UpdateForms: 'Reports' });

  const page = await device.start();
  await setRoom(page, server.address, 1000);
  await signIn(page, server.address);
  await answer(page, 'Your work cannot be stored on this device', 'OK');
  for (const number of ['4711', '4712']) {
    await desk.putOrder('crew1', number, { IsEmergency: true });
    await page.getByText(number).waitFor();
  }
  await openOrder(page, 'Check low voltage');
  await work(page, 'En route');
  await expect.poll(() => stepsSent(desk)).toEqual(['204 4170002 Enroute']);
  await page.context().setOffline(true);
  await work(page, 'On site');
  await openForm(page, 'Safety on site');
  await page.getByRole('switch', { name: 'Site secured' }).tap();
  await tap(page, 'Send');
  const form = page.locator('#updateFormList').getByRole('row', { name: 'Safety on site' });
  await form.getByText('Handed in: ').waitFor();
  await form.getByText('Not stored yet').waitFor();

  await setRoom(page, server.address);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await page.getByText('Everything is stored on this device again').waitFor();
  expect(await form.textContent()).not.toContain('Not stored yet');
  await device.kill();

  const next = await device.start();
  await signIn(next, server.address);
  await allSent(next);
  expect(await stepsSent(desk)).toEqual([
    '204 4170002 Enroute',
    '204 4170002 Onsite',
    '204 4170002 OrderUpdate SiteSafety',
  ]);
});
