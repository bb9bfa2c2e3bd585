import { componentOf } from './registry';

/** What lost the focus because something covered it, oldest first. */
let displaced: HTMLElement[] = [];
let isReturning = false;

/** For those who hear of a focus: nobody has gone there, for something that covered it has only left. */
export const isFocusReturning = () => isReturning;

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
  isReturning = true;
  free.findLast(isShown)?.focus({ preventScroll: true });
  isReturning = false;
}
