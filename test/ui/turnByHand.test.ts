/*
 * Drags across a canvas in a real browser, with a stub chart that holds nothing but its rotation
 * option, and checks how far that option turns.
 */
import { turnByHand } from 'Morlan/ux/chart/turnByHand';
import type { Chart } from 'chart.js';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

test('a pie turns with what has begun on it, and stays where a drag from elsewhere comes over it', async () => {
  document.body.innerHTML = '<div style="width: 200px; height: 100px"></div><canvas width="200" height="200"></canvas>';
  const [beside, canvas] = [document.querySelector('div')!, document.querySelector('canvas')!];
  const options = { rotation: 0 };
  turnByHand(canvas, () => ({ options, update() {} }) as unknown as Chart);
  const [right, bottom, left] = [
    { x: 190, y: 100 },
    { x: 100, y: 190 },
    { x: 10, y: 100 },
  ];
  // Around the centre at 100,100 this goes from 0 to 90 degrees. The next drag ends at 180, so a
  // pointer pressed outside would show if it counted.
  await userEvent.dragAndDrop(canvas, canvas, { sourcePosition: right, targetPosition: bottom });
  expect(options.rotation).toBeCloseTo(90, 0);
  await userEvent.dragAndDrop(beside, canvas, { targetPosition: left });
  expect(options.rotation).toBeCloseTo(90, 0);
});
