/*
 * Tests how a crew becomes unavailable and available again, from the form on the device to what
 * the server knows of the crew member. The listeners write each event into heard, with the state
 * at that moment, so the tests can check the order of events. Messages wait in the queue until
 * sent lets them go, which allows a look at the device before the server has answered.
 */
import { app } from 'Mobile/app';
import { AuthController } from 'Mobile/controller/AuthController';

import { Comm } from 'Morlan/mobile/comm/Comm';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { synchronizePickList } from 'Morlan/mobile/logic/PicklistDownload';
import { Task } from 'Morlan/mobile/logic/Task';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { synchronizeValidation } from 'Morlan/mobile/logic/ValidationDownload';
import type { Release } from 'framework/events/Observable';
import type { Container } from 'framework/ui/Container';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { connect, desk } from '../configuration/sample';
import { bring, emptyDevice, fetchChanged, heard, queued, signIn, startOrders } from '../orders/support';
import { expectError } from '../support/setup';

const ORDER = '4170001';
/**
 * The keys are the names of the form's fields and also those in the server's answer, so one object
 * fills the form and checks the result.
 */
const REASON = { UnavailableReasonCode: 'LUNCH', UnavailableReasonNotes: 'Back at one' };

let container: Container;
let release: Release;

beforeAll(async () => {
  container = new Root().add({ xtype: 'container', layout: 'card' });
  await startOrders();
  await connect();
  loadLocalizedStrings();
  await Promise.all([synchronizeValidation(), synchronizePickList()]);
  app.start({ controllers: [AuthController] });
  Validation.start();
  CrewAvailability.start();
  // Notes the reason and the active order as they are while the event fires, which shows that the
  // reason is set before the order is given up.
  app.on('UserStateChanged', (state) => {
    const reason = CrewAvailability.reason?.data.UnavailableReasonCode;
    heard.push(`state ${state} ${reason} ${Task.getActiveOrderRecord()?.data.OrderNumber}`);
  });
  app.on('handleUnavailable', (order) => heard.push(`left ${order?.data.OrderNumber}`));
  app.on('orderStateUpdated', () => heard.push('back on site'));
});
beforeEach(async () => {
  await desk.reset();
  release = await emptyDevice();
  signIn();
});
// A test that hasn't called sent still holds the queue at this point.
afterEach(() => release());

async function goUnavailable(): Promise<void> {
  await CrewAvailability.build(container);
  // The fields exist only once build has finished.
  for (const [name, value] of Object.entries(REASON)) container.down('inputform')!.field(name)!.value = value;
  await CrewAvailability.send();
}

/** Lets the queue go until the server has all of it. */
async function sent(): Promise<void> {
  release();
  Comm.restartTimer();
  await vi.waitFor(() => expect(queued()).toEqual([]));
}

test('a crew that becomes unavailable leaves its order and says why, and is available again at once', async () => {
  const order = bring(ORDER);
  Task.onsite(order);
  // Drops what going on site has caused.
  heard.length = 0;
  await goUnavailable();
  // The sequence counts: the new state is announced while the order is still active, then the
  // active order is cleared, and last comes the event that names the order left behind.
  expect(heard).toEqual([`state 4 LUNCH ${ORDER}`, 'clearActiveOrder', `left ${ORDER}`]);
  expect([order.data.MyOrderState, CrewAvailability.isCrewUnavailable()]).toEqual([Task.ORDER_STATE.DISPATCHED, true]);
  await sent();
  expect(await desk.member('crew1')).toMatchObject({ State: 'Unavailable', Unavailable: REASON });
  CrewAvailability.setAvailable();
  // Checked before sent, since the device changes at once and doesn't wait for the server.
  expect(CrewAvailability.isCrewUnavailable()).toBe(false);
  await sent();
  expect(await desk.member('crew1')).toMatchObject({ State: 'Available' });
});

test('without a reason nobody becomes unavailable', async () => {
  await CrewAvailability.build(container);
  // Kept as a promise and not awaited yet, because the alert has to be answered first.
  const isSent = CrewAvailability.send();
  await userEvent.click(page.getByRole('alertdialog').getByRole('button', { name: 'OK' }));
  await isSent;
  expect([queued(), CrewAvailability.isCrewUnavailable()]).toEqual([[], false]);
});

test('order details that were on their way do not put the crew back on site', async () => {
  bring(ORDER);
  await goUnavailable();
  heard.length = 0;
  fetchChanged(ORDER, { state: '4' });
  expect(heard).not.toContain('back on site');
  expect(queued()).toEqual([`GET orders/${ORDER}/detailsonly`]);
});

test('the crew is told when the server refuses, and stays as it is', async () => {
  expectError('Failed changing available state');
  expectError('Status=500');
  expectError('Error submitting unavailable form');
  await desk.fault({ action: 'Unavailable', status: 500 });
  await goUnavailable();
  // This ends although the server answers 500, so a refused message doesn't stay in the queue.
  await sent();
  await userEvent.click(page.getByRole('alertdialog').getByRole('button', { name: 'OK' }));
  // The refusal doesn't turn the device back: after the alert the crew is still unavailable.
  expect(CrewAvailability.isCrewUnavailable()).toBe(true);
});
