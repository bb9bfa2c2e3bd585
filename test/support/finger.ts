import type {} from '@vitest/browser-playwright';
import { cdp } from 'vitest/browser';

type Point = { x: number; y: number };

/** Where a point of this page lies on the screen. */
function onScreen({ x, y }: Point): Point {
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / innerWidth;
  return { x: frame.left + scale * x, y: frame.top + scale * y };
}

/** Real fingers on an element. Each call says where all of them are now, in pixels from its middle; none lifts them. */
export async function touch(element: Element, type: 'Start' | 'Move' | 'End', ...fingers: Point[]): Promise<void> {
  const { left, top, width, height } = element.getBoundingClientRect();
  const touchPoints = fingers.map(({ x, y }, id) => ({
    ...onScreen({ x: left + width / 2 + x, y: top + height / 2 + y }),
    id,
  }));
  await cdp().send('Input.dispatchTouchEvent', { type: `touch${type}`, touchPoints });
}
