/*
 * Raises news through app events and reads the banner from the page as the crew would see it. One
 * root and one controller serve all tests, so each test lets its news run out or taps it away
 * before the next begins. Most tests fake the clock and move it by hand; the one about touches
 * runs in real time. The last test turns to the controller's other task, pulling notifications
 * when the server or the crew's return calls for it.
 */
import { app } from 'Mobile/app';
import { NotificationController } from 'Mobile/controller/NotificationController';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import 'framework/ui/kinds';
import type { Container } from 'framework/ui/Container';
import { hideMask, showMask } from 'framework/ui/masks';
import { Root } from 'framework/ui/Root';
import { find } from 'framework/ui/registry';
import 'resources/styles/theme.css';
import { push } from 'platform/Push';
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

const controller = new NotificationController();

beforeAll(() => {
  new Root();
  controller.init();
});

// Tests that fake the clock, the document's state or the socket leave it to this hook to undo
// that.
afterEach(() => {
  push.stopSocket();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('for a moment, a finger takes no news away unread, and hits nothing below news that it has taken away', async () => {
  const below = find('#root')!.add({ xtype: 'component' });
  // Fills the whole screen under the banner, so a touch that gets past the banner is sure to land
  // here.
  below.element.style.inset = '0';
  const heard = vi.fn();
  below.on('tap', heard);
  app.fire('onReceiveNotification', 'New order');
  const banner = find('#notificationpane')!;
  const { left, top } = banner.element.getBoundingClientRect();
  // A point just inside the banner's corner, measured once so that later touches hit the same spot
  // when the banner is gone.
  const at = { bubbles: true, clientX: left + 20, clientY: top + 20 };
  /** Gives whether the banner has gone. */
  const touch = () => {
    // Looks up what is on top at this moment, as a real finger would: the banner first, and later
    // what lies below.
    const target = document.elementFromPoint(at.clientX, at.clientY)!;
    target.dispatchEvent(new PointerEvent('pointerdown', { ...at, pointerType: 'touch' }));
    target.dispatchEvent(new MouseEvent('click', { ...at, detail: 1 }));
    return banner.hidden;
  };
  expect(touch()).toBe(false);
  // Touches again and again until one is late enough to take the banner away. The touch right
  // after it must still do nothing below.
  await expect.poll(touch).toBe(true);
  touch();
  expect(heard).not.toHaveBeenCalled();
  // Goes on touching until the pause is over and one tap gets through. As the polling stops there,
  // the count is 1.
  await expect.poll(() => touch() && heard.mock.calls.length).toBe(1);
  below.destroy();
});

describe('the banner, second by second', () => {
  type News = [second: number, text: string, mustBeRead?: boolean];
  // The keys of shown are the seconds at which the text changes. In the third case, "Refused"
  // raised at 3 is still on show and is not queued again, but at 6 it has been read and gets
  // another turn at 10. In the fifth, the tap at 3 brings "Stored", which lasts its full five
  // seconds until 8. In the last, "New order" runs out at 5 under the mask, while "Refused" starts
  // its five seconds afresh when the mask goes at 14 and ends at 19.
  test.for<{
    title: string;
    raised: News[];
    tapped?: number[];
    covered?: [number, number];
    shown: Record<number, string>;
  }>([
    {
      title: 'shows each text as it stands, for five seconds or until the next',
      raised: [
        [0, 'New order'],
        [4, 'Order <b>1</b>'],
      ],
      shown: { 0: 'New order', 4: 'Order <b>1</b>', 9: 'nothing' },
    },
    {
      title: 'keeps a text that must be read, and then shows the latest of the others',
      raised: [
        [0, 'Refused', true],
        [1, 'New order'],
        [2, 'Order changed'],
      ],
      shown: { 0: 'Refused', 5: 'Order changed', 10: 'nothing' },
    },
    {
      title: 'shows those that must be read one after the other, each once, before all others',
      raised: [
        [0, 'Refused', true],
        [1, 'New order'],
        [2, 'Stored', true],
        [3, 'Refused', true],
        [4, 'Stored', true],
        [6, 'Refused', true],
      ],
      shown: { 0: 'Refused', 5: 'Stored', 10: 'Refused', 15: 'New order', 20: 'nothing' },
    },
    {
      title: 'comes back to what had to make way',
      raised: [
        [0, 'New order'],
        [1, 'Refused', true],
      ],
      shown: { 0: 'New order', 1: 'Refused', 6: 'New order', 11: 'nothing' },
    },
    {
      title: 'is through with a text that is tapped, and gives the next one its whole time',
      raised: [
        [0, 'Refused', true],
        [0, 'Stored', true],
        [1, 'New order'],
        [12, 'Order changed'],
      ],
      tapped: [3, 9],
      shown: { 0: 'Refused', 3: 'Stored', 8: 'New order', 9: 'nothing', 12: 'Order changed', 17: 'nothing' },
    },
    {
      title: 'gives only a text that must be read its whole time again once nothing covers it any more',
      raised: [
        [0, 'New order'],
        [7, 'Refused', true],
      ],
      covered: [3, 14],
      shown: { 0: 'New order', 5: 'nothing', 7: 'Refused', 19: 'nothing' },
    },
  ])('$title', ({ raised, tapped, covered, shown }) => {
    vi.useFakeTimers();
    const seen: Record<number, string> = {};
    let last = 'nothing';
    // Within a second, news comes first, then the mask and the tap, then the reading, and only
    // then does the clock move. A text raised at 0 for five seconds is thus seen for the last time
    // at 4 and found gone at 5.
    for (let second = 0; second <= 20; second++) {
      for (const [at, ...news] of raised) if (at === second) app.fire('onReceiveNotification', ...news);
      if (second === covered?.[0]) showMask('screen');
      if (second === covered?.[1]) hideMask('screen');
      if (tapped?.includes(second)) find('#notificationpane')!.element.click();
      const text = page.getByRole('alert').query()?.textContent ?? 'nothing';
      // Only changes are noted. As the last text starts as "nothing", an empty banner at the
      // beginning leaves no entry.
      if (text !== last) seen[second] = text;
      last = text;
      vi.advanceTimersByTime(1000);
    }
    expect(seen).toEqual(shown);
  });
});

test('the banner stays below the bar at the top, in its full width, while another screen slides in', () => {
  vi.useFakeTimers();
  const screens = find('#root')!.add({
    xtype: 'container',
    layout: 'card',
    items: [60, 90].map((height) => ({
      xtype: 'container',
      items: [{ xtype: 'toolbar', docked: 'top', cls: 'm-top-bar', height }],
    })),
  }) as Container;
  screens.element.style.inset = '0';
  app.fire('onReceiveNotification', 'New order');
  const place = () => {
    const { left, top, width } = page.getByRole('alert').element().getBoundingClientRect();
    return [left, top, width];
  };
  expect(place()).toEqual([0, 60, 390]);
  screens.activate(screens.items[1], { type: 'slide' });
  // Proves that the slide is still running, so the next measurement is taken in the middle of it.
  // The banner must already be below the new bar, at 90 instead of 60, and must not move sideways
  // with the screen.
  expect(screens.items[1]!.element.getAnimations()).toHaveLength(1);
  expect(place()).toEqual([0, 90, 390]);
  // Lets the news run out, so that the next test starts without a banner.
  vi.advanceTimersByTime(5000);
  screens.destroy();
});

test('what must be read waits for the crew to be back, such as that all is stored again on a device that was full', async () => {
  vi.useFakeTimers();
  const banner = () => page.getByRole('alert').query()?.textContent;
  app.fire('allStored', false);
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Your work cannot be stored on this device');
  // The dialog about the full device is closed first, leaving only the banner to watch.
  await page.getByRole('button', { name: 'OK' }).click();
  const hidden = vi.spyOn(document, 'hidden', 'get');
  const turn = (isHidden: boolean) => {
    hidden.mockReturnValue(isHidden);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  app.fire('onReceiveNotification', 'Refused', true);
  // Four of the five seconds pass before the crew leaves. They do not count later: "Refused" gets
  // its whole time again on the return.
  vi.advanceTimersByTime(4000);
  turn(true);
  // Raised while nobody is looking, this has to wait too, behind "Refused".
  app.fire('allStored', true);
  vi.advanceTimersByTime(60_000);
  expect(banner()).toBeUndefined();
  turn(false);
  // Reads the banner at 0, 5 and 10 seconds after the return, which gives each of the two texts
  // one full turn and then nothing.
  const seen = Array.from({ length: 3 }, () => {
    const text = banner();
    vi.advanceTimersByTime(5000);
    return text;
  });
  expect(seen).toEqual(['Refused', 'Everything is stored on this device again.', undefined]);
});

test('nobody reads that all is stored again when that has become wrong', async () => {
  vi.useFakeTimers();
  const banner = () => page.getByRole('alert').query()?.textContent;
  // Gives what the banner says between the good news and its withdrawal, so it must be read before
  // the second event.
  const changeStored = async () => {
    app.fire('allStored', true);
    const said = banner();
    app.fire('allStored', false);
    await page.getByRole('button', { name: 'OK' }).click();
    return said;
  };
  // The entries are evaluated in order, so the second one reads the banner after the withdrawal.
  expect([await changeStored(), banner()]).toEqual(['Everything is stored on this device again.', undefined]);
  app.fire('onReceiveNotification', 'Refused', true);
  // Here the good news is still waiting behind "Refused" when it becomes wrong. It must leave the
  // queue as well, or it would appear when "Refused" ends.
  expect([await changeStored(), banner()]).toEqual(['Refused', 'Refused']);
  vi.advanceTimersByTime(5000);
  expect(banner()).toBeUndefined();
});

test('once the orders are there, the server and the return to the client start a pull', () => {
  const retrieve = vi.spyOn(NotificationHandler, 'retrieveNotification').mockResolvedValue();
  let socket: { onopen(): void; onmessage(event: { data: string }): void };
  // The stub has to be in place before the socket is started. It keeps the instance that push
  // creates, so the test can play the server by calling the handlers set on it.
  vi.stubGlobal(
    'WebSocket',
    class {
      constructor() {
        socket = this as any;
      }
      send() {}
      close() {}
    },
  );
  push.startSocket('server', 80, 'crew1', 'key', true);
  // Three occasions for a pull: the socket opens, a message arrives, and the page reports a change
  // of visibility.
  const wake = () => {
    socket.onopen();
    socket.onmessage({ data: '{}' });
    document.dispatchEvent(new Event('visibilitychange'));
  };
  wake();
  expect(retrieve).not.toHaveBeenCalled();
  // Called twice on purpose: listeners added twice would give six pulls below instead of three.
  for (let i = 0; i < 2; i++) controller.initializeNotificationListeners();
  wake();
  expect(retrieve.mock.calls).toEqual(Array(3).fill([true, false]));
});
