/** How far a finger must pull, in pixels, and how far it can. */
const ENOUGH = 120;
const FARTHEST = 160;

/** Calls back when a finger has pulled down the top of a scrolling element, and shows how far it is. */
export function recognizePulls(scroller: HTMLElement, onPull: () => void): void {
  const sign = document.createElement('div');
  sign.className = 'ui-pull';
  scroller.prepend(sign);
  let start: number | undefined;
  let pulled = 0;

  function show(distance: number): void {
    pulled = Math.min(Math.max(distance, 0), FARTHEST);
    sign.style.height = `${pulled / 2}px`;
    sign.classList.toggle('ui-pull-enough', pulled >= ENOUGH);
  }

  function onEnd(): void {
    const isEnough = pulled >= ENOUGH;
    show(0);
    if (isEnough) onPull();
  }

  const passive = { passive: true };
  scroller.addEventListener(
    'touchstart',
    ({ touches }) => {
      start = scroller.scrollTop > 0 ? undefined : touches[0]!.clientY;
    },
    passive,
  );
  scroller.addEventListener(
    'touchmove',
    ({ touches }) => {
      if (start !== undefined) show(touches[0]!.clientY - start);
    },
    passive,
  );
  scroller.addEventListener('touchend', onEnd, passive);
  scroller.addEventListener('touchcancel', () => show(0), passive);
}
