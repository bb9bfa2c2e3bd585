/*
 * Takes a crew through a switching order whose current step belongs to someone else. The desk
 * reports that step, which frees the crew's own, and the client is then killed to see that it goes
 * on with the step after. The list of requests at the end covers both lives of the client.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { openOrder, openSteps, signIn, work } from '../../scripts/browser.js';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { kill } from './support/kill.ts';

const SWITCHING = 'Switching: Replace cable';

const next = (page: Page) => page.locator('#btnnextoperation');

test('a crew waits for the step of another one, does its own, and goes on with the next after a restart', async ({
  tablet,
  server,
}) => {
  const desk = await begin(tablet, server.address);
  await openOrder(tablet, SWITCHING);
  expect(await next(tablet).isDisabled()).toBe(true);
  await openSteps(tablet);
  expect(await tablet.locator('.active-step').textContent()).toContain('crew2');
  expect(await tablet.locator('#switchingordersteplist .assignedStepMarker').count()).toBe(4);
  await tablet.mouse.click(5, 400);

  await desk.putOrder(undefined, 'SO-2417-02', { OrderState: '5' });
  await tablet.getByText('Switching order SO-2417 is waiting for your step.').waitFor();
  await work(tablet, 'En route', 'On site', 'Complete');
  // With step 03 complete, the same button already offers the start of step 04.
  await expect.poll(() => next(tablet).textContent()).toBe('En route');
  expect(await next(tablet).isEnabled()).toBe(true);
  await allSent(tablet);

  const page = await kill(tablet);
  await signIn(page, server.address);
  await openOrder(page, SWITCHING);
  await expect.poll(() => next(page).isEnabled()).toBe(true);
  await work(page, 'En route');
  await allSent(page);
  const steps = (await desk.requests()).filter(({ method, path }) => method === 'PUT' && path.includes('/orders/SO'));
  // A path ending in /orders/SO-2417-03/state, with Enroute as the first key of its body, becomes
  // "204 SO-2417-03/state Enroute". The comparison is exact, so a step sent twice or still without
  // a status fails it.
  expect(
    steps.map(({ path, body, status }) => [status, path.split('/orders/')[1], Object.keys(body)[0]].join(' ')),
  ).toEqual([
    '204 SO-2417-03/state Enroute',
    '204 SO-2417-03/state Onsite',
    '204 SO-2417-03/0001/state Complete',
    '204 SO-2417-03/state Complete',
    '204 SO-2417-04/state Enroute',
  ]);
});
