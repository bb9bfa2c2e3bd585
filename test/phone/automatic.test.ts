/*
 * Fires the events for a crew that sets out or arrives, and checks the order's state, the waiting
 * messages and what the phone shows. Each test starts with an empty device, a crew that is free
 * for work and the task list on screen; the queue is held meanwhile and released afterwards. The
 * last group answers the question that appears when the order has several activities, with the
 * controller for referring orders replaced by a mock.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { AutoEnrouteOnsite } from 'Morlan/mobile/logic/AutoEnrouteOnsite';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { bring, emptyDevice, queued, signIn } from '../orders/support';
import { shown, startPhone } from './support';

const { ALLOCATED } = Task.ORDER_STATE;

let release: Release;

beforeAll(startPhone);
beforeEach(async () => {
  // Keeps the release, so that the hold taken for this test ends with it in afterEach.
  release = await emptyDevice();
  signIn();
  app.fire('showEmergencyTaskList');
});
afterEach(() => release());

const stateOf = (orderNumber: string) => Task.getOrderRecordState(orderNumber)?.name;

test('a crew that sets out is en route to the order that leads the lists', () => {
  for (const number of ['e1', 'e2']) bring(number, { isEmergency: true, state: '2' });
  app.fire('autoEnroute');
  // With only the two emergencies on the device, setting out begins nothing. The regular order "r"
  // is taken as soon as it is there.
  expect(queued()).toEqual([]);
  bring('r').set({ MyOrderState: ALLOCATED });
  app.fire('autoEnroute');
  expect([stateOf('r'), queued()]).toEqual(['enroute', ['PUT orders/r/state Enroute']]);
  expect([shown('taskSummary'), shown('actionButton')]).toEqual([expect.stringContaining('r'), 'ON SITE']);
  bring('e3', { isEmergency: true });
  app.fire('autoEnroute');
  // "r" is already under way, so the newly arrived order is left as it is.
  expect(stateOf('e3')).toBe('dispatched');
});

test('no other step is begun for a second', () => {
  // Has to come before the event, or the one-second timer would be a real one. Only these two
  // functions are replaced.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // No order is active here, and the second runs all the same.
  app.fire('autoOnsite');
  vi.advanceTimersByTime(999);
  expect(AutoEnrouteOnsite.isInProgress()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(AutoEnrouteOnsite.isInProgress()).toBe(false);
  vi.useRealTimers();
});

test('a crew that arrives is on site, whatever it was looking at', () => {
  Task.enroute(bring('a'), false);
  app.fire('showTaskInfo', bring('b'));
  const panel = find('#mainpane')!.add({ xtype: 'panel' });
  panel.show();
  // The second arrival falls into the first one's second: one message is queued, not two.
  for (let position = 0; position < 2; position++) app.fire('autoOnsite');
  expect([stateOf('a'), queued()]).toEqual(['onsite', ['PUT orders/a/state Onsite']]);
  expect(getStore('TaskDetailStore').getSelectedOrderNumber()).toBe('a');
  expect([shown('taskSummary'), panel.isVisible]).toEqual([expect.stringContaining('a'), false]);
  // The panel was added to the main pane that the other tests use too.
  panel.destroy();
});

describe('a crew that arrives at an order with several activities', () => {
  const refer = vi.fn();
  let isReferring = false;
  // Taken before the spy is set; calling app.getController inside the mock would call the mock
  // again without end.
  const getController = app.getController.bind(app);
  const question = () => document.querySelector('dialog');
  const answer = async (button: 'yes' | 'no') => {
    question()!.querySelector<HTMLElement>(`[value=${button}]`)!.click();
    // Lets the code that waits for the answer go on before the test looks at the result.
    await Promise.resolve();
  };

  beforeEach(() => {
    refer.mockClear();
    isReferring = false;
    // The object is built anew at each call, so isOpen follows isReferring even if a test changes
    // it after the arrival.
    vi.spyOn(app, 'getController').mockImplementation((name) =>
      name === 'RejectController' ? ({ showPanel: refer, isOpen: isReferring } as any) : getController(name),
    );
    Task.enroute(bring('a', { activities: 2 }), false);
    app.fire('autoOnsite');
  });

  test('is asked once each time that it was on its way', async () => {
    expect(question()!.textContent).toContain('Proceed On Site to MAO?');
    await answer('no');
    expect([stateOf('a'), refer.mock.calls]).toEqual(['enroute', [[Task.getOrderRecord('a')]]]);
    app.fire('showEmergencyTaskList');
    // After a 'no' the same trip isn't asked about again, nor are the details opened. Only a new
    // enroute step brings the question back.
    app.fire('autoOnsite');
    expect([question(), shown('taskDetailsPane')]).toEqual([null, undefined]);
    Task.enroute(Task.getOrderRecord('a')!, false);
    app.fire('autoOnsite');
    await answer('yes');
    expect([stateOf('a'), queued()]).toEqual(['onsite', ['PUT orders/a/state Onsite']]);
  });

  test('and is typing already why it refers an order goes on with that', async () => {
    isReferring = true;
    await answer('no');
    expect([stateOf('a'), refer.mock.calls]).toEqual(['enroute', []]);
  });

  test.each(['yes', 'no'] as const)('and says %s when it is no longer on its way changes nothing', async (button) => {
    // The order goes back to dispatched while the question is still open. The answer then neither
    // puts it on site nor refers it.
    app.fire('orderStateUpdated', [{ orderNumber: 'a', state: 'STD' }]);
    await answer(button);
    expect([stateOf('a'), queued(), refer.mock.calls]).toEqual(['dispatched', [], []]);
  });
});
