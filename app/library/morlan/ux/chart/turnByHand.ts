import type { Chart } from 'chart.js';

/** Lets a finger or the mouse turn a pie about its middle. Nothing around it follows the finger meanwhile. */
export function turnByHand(canvas: HTMLCanvasElement, chart: () => Chart | undefined): void {
  let from = 0;

  const angleOf = ({ clientX, clientY }: PointerEvent) => {
    const { x, y, width, height } = canvas.getBoundingClientRect();
    return (Math.atan2(clientY - y - height / 2, clientX - x - width / 2) * 180) / Math.PI;
  };

  canvas.addEventListener('pointerdown', (event) => {
    event.stopPropagation();
    canvas.setPointerCapture(event.pointerId);
    from = angleOf(event);
  });
  canvas.addEventListener('pointermove', (event) => {
    const options = chart()?.options as { rotation?: number } | undefined;
    if (!canvas.hasPointerCapture(event.pointerId) || !options) return;
    const to = angleOf(event);
    options.rotation = (options.rotation ?? 0) + to - from;
    from = to;
    chart()!.update();
  });
}
