import { componentOf } from './registry';

/** What lost the focus because something covered it, oldest first. */
let displaced: HTMLElement[] = [];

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
  if (!isShown(document.activeElement)) free.findLast(isShown)?.focus({ preventScroll: true });
}
