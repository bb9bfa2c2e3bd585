/*
 * Checks a button that acts only after being held for a second, using touches and keys on a real
 * element while its timers are faked. Every test gets a new button under one shared root. Its
 * listeners cut taphold from the event names and push the rest to told, which thus reads as the
 * order of events.
 */
import { TapHoldButton } from 'Morlan/ux/TapHoldButton';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import { appeared } from 'framework/ui/taps';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { touch } from '../support/finger';

const MIDDLE = { x: 0, y: 0 };

let root: Root;
let button: TapHoldButton;
const told: string[] = [];

beforeAll(() => {
  root = new Root();
});

beforeEach(() => {
  // Only these two are faked, so hold can move the button's time on by hand while promises and the
  // touches run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Emptied in place, since the array is a constant shared by all tests.
  told.length = 0;
  button = root.add(new TapHoldButton({ text: 'EN ROUTE', width: 300, height: 60 }));
  for (const event of ['tapholdstart', 'tapholdprogressend', 'tapholdend', 'tapholdcancel'] as const) {
    button.on(event, () => told.push(event.replace('taphold', '')));
  }
});

afterEach(async () => {
  vi.useRealTimers();
  root.removeAll({ destroy: true });
});

const bar = () => button.element.querySelector<HTMLElement>('.m-taphold-progress')!.style.width;
const down = () => touch(button.element, 'Start', MIDDLE);
const up = () => touch(button.element, 'End');
const hold = (time: number) => vi.advanceTimersByTime(time);

test('acts when it is let go after a second, and shows how much of that is over', async () => {
  await down();
  hold(500);
  expect([bar(), told]).toEqual(['50%', ['start']]);
  hold(500);
  await touch(button.element, 'Move', { x: 20, y: 0 });
  expect([bar(), told]).toEqual(['100%', ['start', 'progressend']]);
  await up();
  expect(told).toEqual(['start', 'progressend', 'end']);
});

test('does nothing when it is let go early', async () => {
  await down();
  // One millisecond short of the second. The later hold shows that no timer is left running after
  // the release.
  hold(999);
  await up();
  hold(1000);
  expect([told, bar()]).toEqual([['start', 'cancel'], '0%']);
});

// At 900 ms the hold is still under way, so only cancel follows. At 1000 ms progressend has been
// told already, and hiding or disabling the button adds nothing until the finger is lifted.
test.each([
  ['moves', 900, () => touch(button.element, 'Move', { x: 0, y: 16 }), ['cancel']],
  ['gets company', 900, () => touch(button.element, 'Start', MIDDLE, { x: 40, y: 0 }), ['cancel']],
  ['holds what has become another action', 1000, () => button.reset(), ['progressend', 'cancel']],
  ['holds what is no longer there', 1000, () => button.hide(), ['progressend']],
  ['holds what is off now', 1000, () => (button.disabled = true), ['progressend']],
])('a finger that %s does nothing', async (_, time, change, expected) => {
  await down();
  hold(time);
  await change();
  hold(1000);
  expect(told).toEqual(['start', ...expected]);
  await up();
  // Whatever happened before, the last word is cancel and the bar is back at the start.
  expect([told.includes('end'), told.at(-1), bar()]).toEqual([false, 'cancel', '0%']);
});

test('can be held by key', () => {
  const press = (type: string) => button.element.dispatchEvent(new KeyboardEvent(type, { key: 'Enter' }));
  press('keydown');
  hold(1000);
  press('keyup');
  expect(told).toEqual(['start', 'progressend', 'end']);
});

test('acts on the touch where no hold is asked for, and never while it is off', async () => {
  button._tapHoldEnabled = false;
  await down();
  expect(told).toEqual(['end']);
  await up();
  button.disabled = true;
  await down();
  hold(1000);
  await up();
  // The release and the whole second touch add two cancels, but no start and no second end.
  expect(told).toEqual(['end', 'cancel', 'cancel']);
});

test('takes no touch that was meant for what it did before', async () => {
  button._tapHoldEnabled = false;
  // The same touch would act at once, as the test above shows, had the element not just appeared.
  appeared(button.element);
  await down();
  await up();
  expect(told).toEqual([]);
});
