import type { Page } from 'playwright';
import { expect } from 'vitest';
import { openOrder, signIn, work } from '../../scripts/browser.js';
import { Desk } from '../backoffice/Desk.ts';
import { test } from './support/client.ts';

const row = (page: Page, text: string) => page.getByRole('row').filter({ hasText: text, visible: true });

const TITLE = 'a day on the phone: orders are worked with and without a network, and follow the desk';

test(TITLE, async ({ phone, server }) => {
  const desk = new Desk(new URL(server.address).origin);
  const steps = async () => {
    const sent = (await desk.requests()).filter(({ method, path }) => method === 'PUT' && path.includes('/orders/'));
    return sent.map(({ path, body, status }) => `${path.split('/').at(-2)} ${Object.keys(body)[0]} ${status}`);
  };
  const regular = (await desk.orders('crew1')).find(({ Order }) => Order.OrderNumber.startsWith('417')).Order
    .OrderNumber;

  await signIn(phone, server.address);
  await phone.evaluate(() => navigator.serviceWorker.ready);
  await openOrder(phone, '4190001');
  await work(phone, 'Acknowledge', 'En route');

  await phone.context().setOffline(true);
  await work(phone, 'On site');
  expect(await phone.getByRole('button', { name: 'COMPLETE' }).isDisabled()).toBe(true);
  await phone.getByRole('button', { name: '4190001' }).tap();
  await openOrder(phone, regular);
  await work(phone, 'En route');
  await signIn(phone, server.address);
  await openOrder(phone, regular);
  await work(phone, 'On site');

  await phone.context().setOffline(false);
  await expect
    .poll(steps)
    .toEqual([
      '4190001 Acknowledgement 204',
      '4190001 Enroute 204',
      '4190001 Onsite 204',
      `${regular} Enroute 204`,
      `${regular} Onsite 204`,
    ]);

  await desk.putOrder('crew1', regular, { JobDescription: 'Wait for the fitter' });
  await phone.getByRole('button', { name: 'Wait for the fitter' }).waitFor();
  // Its activity is still being fetched, which the server would refuse for an order that is withdrawn.
  await phone.locator('.ui-mask').waitFor({ state: 'detached' });
  await desk.withdrawOrder(regular);
  await phone.getByText('has been removed from your list').waitFor();
  await phone.getByRole('button', { name: 'OK' }).click();
  await desk.putOrder('crew1', '4711', { IsEmergency: true, JobDescription: 'Cut the power' });
  await phone.getByRole('tab', { name: 'Emergency' }).tap();
  await row(phone, 'Cut the power').waitFor();

  await phone.getByRole('button', { name: 'Menu' }).tap();
  await phone.getByRole('button', { name: 'SIGN OUT' }).click();
  await phone.getByRole('button', { name: 'Yes' }).click();
  await phone.getByPlaceholder('Username').waitFor();
});
