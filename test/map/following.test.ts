import { text } from 'Morlan/mobile/common/Localization';
import { afterEach, expect, test, vi } from 'vitest';
import { place, startMap } from './support';

afterEach(() => vi.restoreAllMocks());

const button = () =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === text('FollowPosition'))!;
const isPressed = () => button().ariaPressed === 'true';
const warning = () => document.querySelector('dialog #ui-message-text')?.textContent;
const closeWarning = () => document.querySelector<HTMLElement>('dialog button')!.click();

/** Gives how far right of the middle of the map the device stands, in pixels. */
async function open() {
  const { view, device, show } = await startMap();
  device.moveTo(place());
  show();
  await expect.poll(() => view.isReady).toBe(true);
  const map = view.map!;
  // It doesn't swing on: a test lets go at an unlikely speed.
  map.options.inertia = false;
  return {
    view,
    device,
    offset: () => Math.round(map.latLngToContainerPoint(place() as [number, number]).x - map.getSize().x / 2),
  };
}

/** Chromium itself holds back the first movements of a finger, so these are those of a mouse. */
function point(type: 'down' | 'move' | 'up', x = 0, y = 0): void {
  const canvas = document.querySelector('.m-map-canvas')!;
  canvas.dispatchEvent(new MouseEvent(`mouse${type}`, { bubbles: true, clientX: 100 + x, clientY: 500 + y }));
}

test.each([
  { touchPoints: 5, tolerated: [6, 5], first: 12 },
  { touchPoints: 0, tolerated: [0, 0], first: 1 },
])('with $touchPoints touch points the map moves from pixel $first on, without a jump', async (screen) => {
  const { touchPoints, tolerated, first } = screen;
  vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(touchPoints);
  const { offset } = await open();
  point('down');
  point('move', ...tolerated);
  expect([isPressed(), offset()]).toEqual([true, 0]);
  point('move', first);
  expect([isPressed(), offset()]).toEqual([false, 0]);
  point('move', first + 30);
  expect(offset()).toBe(30);
  point('up');
  button().click();
  expect(isPressed()).toBe(true);
  await expect.poll(offset).toBe(0);
});

test('a refused position is told once, and again to whoever wants to follow it', async () => {
  const { device } = await open();
  device.fail('denied');
  expect([isPressed(), warning()]).toEqual([false, text('GPSDenied')]);
  closeWarning();
  device.fail('denied');
  expect(warning()).toBeUndefined();
  // It has been allowed since, but the device tells no position by itself.
  vi.spyOn(device, 'requestFix').mockImplementation(async () => {
    device.moveTo(place());
    return undefined;
  });
  button().click();
  expect([isPressed(), warning()]).toEqual([false, text('GPSDenied')]);
  closeWarning();
  button().click();
  expect([isPressed(), warning()]).toEqual([true, undefined]);
});
