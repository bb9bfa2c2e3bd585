import { TAP_RADIUS } from './taps';

/** A swipe faster than this, in pixels a millisecond, is a flick. */
const FLICK = 0.4;

/** What follows a finger, or the mouse, sideways. */
export interface Follower {
  /** A swipe begins: does it follow? */
  begin(): boolean;
  /** The finger is so many pixels to the right of where the swipe began. */
  drag(distance: number): void;
  release(isFlick: boolean): void;
}

/** Does anything from the touched element up to the swiped one move by itself when it is dragged? */
function movesItself(touched: Element, swiped: Element, byMouse: boolean): boolean {
  for (let one = touched; one !== swiped; one = one.parentElement!) {
    if (byMouse && one.matches('input, textarea')) return true;
    if (one.matches('textarea') && one.scrollHeight > one.clientHeight) return true;
    if (one.scrollWidth > one.clientWidth && /auto|scroll/.test(getComputedStyle(one).overflowX)) return true;
  }
  return false;
}

/** Lets something follow the swipes over an element. What scrolls there by itself, in any direction, still does. */
export function recognizeSwipes(element: HTMLElement, follower: Follower): void {
  let start: PointerEvent | undefined;
  /** Where the swipe began, once it has. */
  let from: number | undefined;

  const begin = (event: PointerEvent, x: number, y: number) => {
    const { target, pointerId, pointerType } = event;
    const isFree = Math.abs(x) > Math.abs(y) && !movesItself(target as Element, element, pointerType === 'mouse');
    if (!isFree || !follower.begin()) {
      start = undefined;
      return;
    }
    from = start!.clientX + Math.sign(x) * TAP_RADIUS;
    element.setPointerCapture(pointerId);
    element.classList.add('ui-swiped');
  };

  const end = (event: PointerEvent) => {
    if (event.pointerId !== start?.pointerId) return;
    if (from !== undefined) {
      const speed = Math.abs(event.clientX - start.clientX) / (event.timeStamp - start.timeStamp);
      follower.release(event.type === 'pointerup' && speed > FLICK);
    }
    start = undefined;
    from = undefined;
    element.classList.remove('ui-swiped');
  };

  element.addEventListener('pointerdown', (event) => {
    if (event.isPrimary && event.button === 0) start = event;
  });
  element.addEventListener('pointermove', (event) => {
    if (event.pointerId !== start?.pointerId || !event.buttons) return;
    const x = event.clientX - start.clientX;
    const y = event.clientY - start.clientY;
    if (from === undefined && Math.hypot(x, y) > TAP_RADIUS) begin(event, x, y);
    if (from !== undefined) follower.drag(event.clientX - from);
  });
  element.addEventListener('pointerup', end);
  element.addEventListener('pointercancel', end);
  element.addEventListener('dragstart', (event) => event.preventDefault());
  /** The browser scrolls nothing while the finger swipes. */
  element.addEventListener('touchmove', (event) => from !== undefined && event.preventDefault(), { passive: false });
}
