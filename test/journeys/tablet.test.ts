/*
 * Walks a crew through several orders on one tablet, and reads the title of the toolbar to see
 * where the client is. Changes come from both sides: from taps, and from notifications by the
 * desk. What the server has is polled in between, since it may lag behind the screen.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { chooseRow, openOrder, signIn, work } from '../../scripts/browser.js';
import { Desk } from '../backoffice/Desk.ts';
import { test } from './support/client.ts';

/**
 * Matches a part of the title, and waits for it rather than failing at once.
 */
const title = (page: Page, text: string) => page.locator('#maintoolbartitle', { hasText: text }).waitFor();

test('a crew works its orders on a tablet, and goes on after a restart', async ({ tablet, server }) => {
  const desk = new Desk(new URL(server.address).origin);
  await desk.reset(5, '2026-03-10T09:40:00');
  await signIn(tablet, server.address);

  await openOrder(tablet, 'Make fallen line safe');
  await work(tablet, 'Acknowledge', 'En route');
  await title(tablet, 'En route');
  await work(tablet, 'On site');
  await title(tablet, 'On site');
  await tablet.getByText('A car has hit the pole').waitFor();

  await chooseRow(tablet, 'Back office');
  await title(tablet, 'Requests');
  await tablet.getByRole('button', { name: 'Back' }).tap();
  await title(tablet, 'On site');
  await chooseRow(tablet, 'Timesheet');
  await title(tablet, 'Timesheet');
  await chooseRow(tablet, 'Jobs');

  await openOrder(tablet, 'Fit smart meter');
  await work(tablet, 'En route', 'On site');
  await title(tablet, 'On site');

  // Maps order numbers to states, such as 4170001 to '4'. At both polls the order just brought on
  // site has '4', and the one left for it has '1'.
  const states = async () =>
    Object.fromEntries(
      (await desk.orders('crew1')).map(({ Order }) => [Order.OrderNumber, Order.OrderData.OrderStateData.OrderState]),
    );
  await expect.poll(states).toMatchObject({ 4190001: '1', 4170001: '4' });

  // The title still says "On site" from the order before. Waiting for "En route" first makes the
  // next "On site" count as news.
  await desk.notify('crew1', 'ORDER', '4170002', 'ENR');
  await title(tablet, 'En route');
  await desk.notify('crew1', 'ORDER', '4170002', 'ONS');
  await title(tablet, 'On site');
  await desk.notify('crew1', 'ORDER', '4170002', 'STD');
  await tablet.locator('#tasklist').waitFor();

  await openOrder(tablet, 'Check low voltage');
  await work(tablet, 'En route');
  await title(tablet, 'En route');
  // Signing in again in the middle of a journey has to leave the order where it was, to be taken
  // up with Resume.
  await signIn(tablet, server.address);
  await openOrder(tablet, 'Check low voltage');
  await work(tablet, 'Resume');
  await title(tablet, 'En route');
  await work(tablet, 'On site');
  await expect.poll(states).toMatchObject({ 4170001: '1', 4170002: '4' });
});
