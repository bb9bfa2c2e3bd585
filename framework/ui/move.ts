import { keepScrolled } from './scrolling';

interface AtomicMove {
  moveBefore?(node: Node, before: Node | null): void;
}

const takenOut = new WeakSet<Element>();

/** Takes an element off the page; `place` may bring it back. */
export function takeOut(element: HTMLElement): void {
  element.remove();
  takenOut.add(element);
}

/**
 * Puts an element into a parent. What scrolls in it stays where it was. One that is on the page already moves without
 * losing what a removal would cost it: focus, running animations and embedded pages.
 */
export function place(element: HTMLElement, parent: Element, before: Node | null = null): void {
  if (element.parentElement === parent && element.nextSibling === before) return;
  const target = parent as Element & AtomicMove;
  const { isConnected } = element;
  const scrollBack = isConnected || takenOut.has(element) ? keepScrolled(element) : undefined;
  if (isConnected && parent.isConnected && target.moveBefore) target.moveBefore(element, before);
  else parent.insertBefore(element, before);
  scrollBack?.();
}
