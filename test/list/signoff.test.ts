/*
 * Checks when a sign-off may go through: once nothing is waiting to be sent, and after the crew
 * member has confirmed it. Each test starts with one message in a held queue and the question
 * already on the screen, then answers it and moves a fake clock. Login.submitLogOff is replaced
 * for the whole file, so the number of its calls tells whether the sign-off happened.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { ExtendedLogOnOff } from 'Morlan/mobile/logic/ExtendedLogOnOff';
import { formsBeingLocated } from 'Morlan/mobile/logic/forms/formsBeingSent';
import { Login } from 'Morlan/mobile/logic/Login';
import { Timesheet } from 'Morlan/mobile/logic/Timesheet';
import type { Release } from 'framework/events/Observable';
import { busyMask, hideAllBusyMask } from 'framework/ui/masks';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';

let release: Release;
const submitLogOff = vi.spyOn(Login, 'submitLogOff').mockResolvedValue(true);

const box = () => document.querySelector('dialog');
const answer = (button: string) => box()!.querySelector<HTMLElement>(`[value=${button}]`)!.click();
const messages = () => getStore('MessageLoStore');

beforeAll(() => {
  createStores();
  ExtendedLogOnOff.start();
});

beforeEach(() => {
  // While the queue is held, the message stays until a test removes it, which stands for its being
  // sent.
  release = Comm.holdQueue();
  submitLogOff.mockClear();
  // Just these two timers are faked, so the rest of the browser's timing goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  Comm.queuePutRequest('http://server:80/ZVWeb/resources/orders/1/state', '{"Enroute":{}}');
  app.fire('performLogout');
});

afterEach(() => {
  messages().removeAll();
  formsBeingLocated.clear();
  Comm.setNetworkConnectivity(true);
  hideAllBusyMask();
  // The clock is real again before the queue is released, so nothing the queue starts then hangs
  // on a fake timer.
  vi.useRealTimers();
  release();
});

test('signs off once the queue is empty, however often it is asked to', async () => {
  // Asks a second time while the question is open. One answer must be enough, with no second box
  // behind it.
  app.fire('performLogout');
  answer('yes');
  // One millisecond before the three seconds are over, the mask is up and nothing has been
  // decided. The queue is emptied just then, and the last check at 3000 ms finds it empty.
  await vi.advanceTimersByTimeAsync(2999);
  expect([submitLogOff.mock.calls.length, !!busyMask('screen')]).toEqual([0, true]);
  messages().removeAll();
  await vi.advanceTimersByTimeAsync(1);
  expect([submitLogOff.mock.calls.length, box()]).toEqual([1, null]);
});

test.each([
  { title: 'a message that stays', change: () => {} },
  {
    title: 'a form that waits for its position',
    change: () => {
      // Without the message, the form alone has to hold the sign-off back, although it isn't in
      // the queue yet.
      messages().removeAll();
      formsBeingLocated.add(getStore('TaskUpdateStore').add({})[0]!);
    },
  },
  {
    title: 'no network',
    change: () => {
      // The queue is empty here as well, so the missing network is the sole reason.
      messages().removeAll();
      Comm.setNetworkConnectivity(false);
    },
  },
])('$title keeps the crew member signed in, who learns why', async ({ change }) => {
  answer('yes');
  change();
  await vi.advanceTimersByTimeAsync(3000);
  expect(box()!.textContent).toContain('SignOutWithMessages');
  answer('ok');
  // The mask must be gone, or the crew member could not go on working.
  expect([submitLogOff.mock.calls.length, busyMask('screen')]).toEqual([0, undefined]);
});

test('waits until the crew member has seen to the time entries that end with it', async () => {
  vi.spyOn(Timesheet, 'beginLogOff').mockReturnValueOnce(true);
  // Listens before the answer is given, as the event is fired during the sign-off. It carries the
  // function that lets the sign-off continue.
  const goOn = new Promise<() => void>((resolve) => app.once('openInlineTimesheet', (next) => resolve(next!)));
  messages().removeAll();
  answer('yes');
  await vi.advanceTimersByTimeAsync(5000);
  // The screen has to be free while the sign-off waits, since the time entries are to be edited on
  // it.
  expect([submitLogOff.mock.calls.length, busyMask('screen')]).toEqual([0, undefined]);
  (await goOn)();
  await vi.advanceTimersByTimeAsync(1000);
  expect(submitLogOff).toHaveBeenCalledOnce();
});

test('does nothing when the crew member thinks better of it', async () => {
  answer('no');
  await vi.advanceTimersByTimeAsync(5000);
  expect([submitLogOff.mock.calls.length, busyMask('screen'), box()]).toEqual([0, undefined, null]);
});

test.each([
  { title: 'has come', end: () => messages().removeAll(), isSignedOff: true },
  { title: 'has failed', end: () => Timesheet.fire('unsent'), isSignedOff: false },
])(
  'waits for a slow line while only time entries are left, until their answer $title',
  async ({ end, isSignedOff }) => {
    // Removes the order message from the setup, so that the time entries are all that is left in
    // the queue.
    messages().removeAll();
    Comm.queuePutRequest('http://server:80/ZVWeb/resources/users/crew1/timesheet', '{"Timesheet":{}}', {
      callbackEvent: 'sendTimeEntriesResponse',
    });
    answer('yes');
    // Far beyond the three seconds after which other messages end the attempt.
    await vi.advanceTimersByTimeAsync(20_000);
    expect([submitLogOff.mock.calls.length, box()]).toEqual([0, null]);
    end();
    await vi.advanceTimersByTimeAsync(1000);
    // Success gives one call and no box. Failure gives no call and a box that explains it, which
    // is closed below so that it doesn't meet the next test.
    expect([submitLogOff.mock.calls.length, !box()]).toEqual([Number(isSignedOff), isSignedOff]);
    if (box()) answer('ok');
  },
);
