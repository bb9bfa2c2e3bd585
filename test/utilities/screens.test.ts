/*
 * Checks what the client does on the page and over time: masks during slow work, message boxes for
 * failed requests, countdowns, button groups and chains of asynchronous steps. One Root serves the
 * whole file, and each test works in a container of its own, which is destroyed afterwards. Tests
 * that provoke a logged error announce it with expectError beforehand, and `lines` holds what was
 * logged.
 */
import { app } from 'Mobile/app';
import { Localization } from 'Morlan/mobile/common/Localization';
import { getSegmentedButtonItemIndex } from 'Morlan/mobile/common/utilities/buttons';
import { maskPane } from 'Morlan/mobile/common/utilities/maskPane';
import { promiseWhile } from 'Morlan/mobile/common/utilities/promiseWhile';
import { displayServerMessage } from 'Morlan/mobile/common/utilities/serverMessages';
import { expireCountDownTimerOnComponent, placeCountDownTimerOnComponent } from 'Morlan/ux/countdown';
import { Controller } from 'framework/application/Controller';
import type { Container } from 'framework/ui/Container';
import { busyMask, hideAllBusyMask, showMask } from 'framework/ui/masks';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError, lines } from '../support/setup';

let root: Root;
let pane: Container;

beforeAll(() => {
  root = new Root();
});
beforeEach(() => {
  pane = root.add({ xtype: 'container' });
});
afterEach(() => {
  root.removeAll({ destroy: true });
  vi.useRealTimers();
});

describe('slow work under a mask', () => {
  const calls: string[] = [];
  // Records whether the pane was masked at the moment when the work ran.
  const work = () => calls.push(busyMask(pane) ? 'masked' : 'bare');

  beforeEach(() => {
    vi.useFakeTimers();
    // Emptied in place, because `work` and the tests share this one array.
    calls.length = 0;
  });

  // The last two columns are milliseconds since the call. The delay passes once before the work
  // and once after it: 300 and 600 by default, 500 and 1000 for a delay of 500.
  test.each([
    [undefined, 300, 600],
    [500, 500, 1000],
  ])('waits before and after it (%s ms)', async (delay, begun, unmasked) => {
    const start = Date.now();
    // The work fails on purpose. The error must be logged instead of thrown, and the mask must
    // still go away.
    expectError('maskPane defer function error: Error: broken');
    const fail = () => {
      work();
      throw new Error('broken');
    };
    maskPane(pane, undefined, fail, delay);
    // Right after the call the mask is up, with an empty text in place of undefined, and the work
    // has not begun.
    expect([busyMask(pane)?.text, calls]).toEqual(['', []]);
    await vi.advanceTimersToNextTimerAsync();
    // The faked Date moves along with the timers, so the difference tells when the timer was due.
    expect([Date.now() - start, !!busyMask(pane), calls]).toEqual([begun, true, ['masked']]);
    vi.advanceTimersToNextTimer();
    expect([Date.now() - start, busyMask(pane)]).toEqual([unmasked, undefined]);
  });

  test('is done within the call without a delay, what it masks itself included', () => {
    for (const step of ['en route', 'on site']) {
      const form = () => calls.push(`form for ${step}`);
      // The inner call finds the mask of the outer one and runs `form` at once, before the step is
      // recorded. No timer is advanced here, so everything recorded happened within the call.
      maskPane(pane, '', () => [work(), maskPane(pane, '', form), calls.push(step)], 0);
    }
    expect([calls, busyMask(pane)]).toEqual([
      ['masked', 'form for en route', 'en route', 'masked', 'form for on site', 'on site'],
      undefined,
    ]);
  });

  test('is done at once where a mask shows already, and leaves it', () => {
    showMask(pane);
    maskPane(pane, 'Saving', work);
    expect(calls).toEqual(['masked']);
    // No timer may be left that removes the mask later: it belongs to whoever showed it.
    vi.runAllTimers();
    expect(busyMask(pane)).toBeDefined();
    hideAllBusyMask();
    expect(busyMask(pane)).toBeUndefined();
  });

  test('is not done without a pane', () => {
    expectError('maskPane invalid pane');
    pane.destroy();
    maskPane(pane, '', work);
    // Shows that the work is dropped and not merely put off.
    vi.runAllTimers();
    expect(calls).toEqual([]);
  });
});

describe('a failed request', () => {
  // Read while the tests are collected, so Localization has to answer before the hooks of this
  // file run.
  const NOT_RESPONDING = Localization.get('ServerNotRespondingMsg');

  /** Title and text of the message box, which is closed again. */
  async function shown(...request: Parameters<typeof displayServerMessage>): Promise<string[]> {
    displayServerMessage(...request);
    // innerHTML keeps escapes visible, which tells whether markup in a message is shown as text.
    // If no box is open, the list is empty.
    const texts = [...document.querySelectorAll('dialog :is(h2, p)')].map((part) => part.innerHTML);
    document.querySelector<HTMLElement>('dialog button')?.click();
    await Promise.resolve();
    return texts;
  }

  test('shows what the server says, unless it cannot be said to have answered', async () => {
    const body = JSON.stringify({ Message: 'Order <b>7</b> is closed' });
    // Only an answer in JSON with a status other than 500 shows its message. A Status of 500 in
    // the body outweighs the 409 of the response. Status 0, an empty body and an HTML page all
    // count as no answer, the last one even with status 200.
    const cases: [status: number, responseText: string, title: string, text: string][] = [
      [409, body, 'Error', 'Order &lt;b&gt;7&lt;/b&gt; is closed'],
      [409, JSON.stringify({ Status: 500, Message: 'Null pointer' }), 'Information', NOT_RESPONDING],
      [500, body, 'Information', NOT_RESPONDING],
      [0, '', 'Information', NOT_RESPONDING],
      [404, '', 'Information', NOT_RESPONDING],
      [200, '<h1>Proxy</h1>', 'Information', NOT_RESPONDING],
    ];
    for (const [status, responseText, title, text] of cases) {
      expect(await shown({ status, responseText })).toEqual([title, text]);
    }
    // These lines come from the last case, the HTML page, so they have to be checked before
    // another message is shown.
    expect(lines.slice(-2).map(({ message }) => message)).toEqual([
      'Response: <h1>Proxy</h1>',
      'message from a server: [response is not JSON, likely web server error text]',
    ]);
    // A text given by the caller is shown even for status 500.
    expect(await shown({ status: 500 }, undefined, 'No configuration')).toEqual(['Error', 'No configuration']);
    expect(await shown(undefined)).toEqual(['Information', NOT_RESPONDING]);
  });

  test('ends the session when the credential is refused, if its sender wants that', async () => {
    const forced = vi.fn();
    const release = app.on('forceLogOff', forced);
    const refusal = { status: 401, responseText: '{"Message":"Refused"}' };
    // With a controller, the refusal logs the user off and opens no box, although a text was
    // given.
    expect(await shown(refusal, new (class extends Controller {})(), 'No configuration')).toEqual([]);
    expect(forced).toHaveBeenCalledTimes(1);
    expectError('Server response with forbidden or not authorize but controller not defined');
    // Without a controller there is no log-off: the server's message is shown, and the count below
    // stays at 1.
    expect(await shown({ ...refusal, status: 403 })).toEqual(['Error', 'Refused']);
    expect(forced).toHaveBeenCalledTimes(1);
    release();
  });
});

test('a countdown takes the place of an icon until it ends, or is ended', async () => {
  const { element } = pane.add({ xtype: 'button', iconCls: 'menu' });
  const icon = element.querySelector<HTMLElement>('.ui-icon')!;
  // Looked up anew each time, since a second start may put another element in its place.
  const disc = () => element.querySelector('.m-countdown-timer-spinner');
  // The countdown runs as an animation, so the test can set its time instead of waiting 15
  // seconds.
  const count = () => disc()!.getAnimations()[0]!;
  // Measured before the start, because a hidden icon has no size.
  const place = icon.getBoundingClientRect();
  const start = () => placeCountDownTimerOnComponent(element, 15, { UIElement: icon });

  start();
  const interrupted = count();
  start();
  // The end of a countdown that was replaced must neither remove the new disc nor bring the icon
  // back.
  interrupted.finish();
  expect([disc()!.getBoundingClientRect(), icon.hidden]).toEqual([place, true]);
  const shares = [0, 999, 3000, 14_999].map((time) => {
    count().currentTime = time;
    return Number.parseFloat(getComputedStyle(disc()!).getPropertyValue('--time-left'));
  });
  // The share is a percentage of 15 seconds and falls once per second: 80 at 3000 ms gives 12. A
  // smooth run would already round to 14 at 999 ms and to 0 at 14,999 ms.
  expect(shares.map((share) => Math.round((share * 15) / 100))).toEqual([15, 15, 12, 1]);
  count().finish();
  // An animation reports its end asynchronously, so this has to wait. Expiring the countdown,
  // below, takes effect at once.
  await vi.waitFor(() => expect([disc(), icon.hidden]).toEqual([null, false]));

  start();
  expireCountDownTimerOnComponent(element);
  expect([disc(), icon.hidden]).toEqual([null, false]);
});

test('a button is found among its group', () => {
  const group = pane.add({
    xtype: 'segmentedbutton',
    items: [
      { xtype: 'button', text: 'No' },
      { xtype: 'button', text: 'Yes' },
    ],
  });
  expect(getSegmentedButtonItemIndex(group, group.items[1]!)).toBe(1);
  expect(getSegmentedButtonItemIndex(group, pane)).toBe(-1);
});

test('steps run one after the other, up to the first that fails', async () => {
  const calls: string[] = [];
  const step = async () => {
    // Each finished step leaves two entries, so this gives 0, then 1. If steps overlapped, the
    // second would be called 0.5.
    const name = calls.length / 2;
    calls.push(`${name} starts`);
    await new Promise((resolve) => setTimeout(resolve, 2));
    calls.push(`${name} ends`);
    if (name === 1) throw new Error('broken');
  };
  // The condition would allow up to nine entries, so it is the rejection that ends the loop after
  // four.
  await expect(promiseWhile(() => calls.length < 9, step)).rejects.toThrow('broken');
  expect(calls).toEqual(['0 starts', '0 ends', '1 starts', '1 ends']);
  // The condition is asked before the first step, which therefore does not run.
  await promiseWhile(() => false, step);
  expect(calls.length).toBe(4);
});
