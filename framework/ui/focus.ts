import type { Container } from './Container';
import { componentOf } from './registry';

/** What lost the focus because something covered it, oldest first. */
let displaced: HTMLElement[] = [];
let isReturning = false;

/** For those who hear of a focus: nobody has gone there, for something that covered it has only left. */
export const isFocusReturning = () => isReturning;

/** Puts the focus on something that holds others: the next Tab is in its first one, and a screen reader begins there. */
export function focusInside(element: HTMLElement): void {
  element.tabIndex = -1;
  element.focus({ preventScroll: true });
}

/** The card that shows now in place of the one with this element. */
function successorOf(element: Element): HTMLElement | undefined {
  let component = componentOf(element);
  while (component && !component.isVisible) component = component.parent;
  return (component as Container | undefined)?.activeItem?.element;
}

function isCovered(element: Element): boolean {
  return element.isConnected && !!element.closest('[inert], .ui-masked');
}

function isShown(element: Element | null): boolean {
  return !!componentOf(element)?.isVisible;
}

/** The focus leaves what is covered, and comes back once it is free again, unless something else has it by then. */
export function moveFocus(): void {
  const holder = document.activeElement as HTMLElement | null;
  if (holder && isCovered(holder)) {
    displaced.push(holder);
    holder.blur();
  }
  if (!displaced.length) return;
  const free = displaced.filter((element) => !isCovered(element));
  displaced = displaced.filter(isCovered);
  if (isShown(document.activeElement)) return;
  const holderBefore = free.findLast(isShown);
  if (holderBefore) {
    isReturning = true;
    holderBefore.focus({ preventScroll: true });
    isReturning = false;
    return;
  }
  const successor = free.map(successorOf).findLast((card) => card);
  if (successor) focusInside(successor);
}
