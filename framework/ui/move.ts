import { keepScrolled } from './scrolling';
import { onceLeft, stopLeaving } from './transitions';

interface AtomicMove {
  moveBefore?(node: Node, before: Node | null): void;
}

const takenOut = new WeakSet<Element>();

/** Takes an element off the page, a card in motion when that ends; `place` may bring it back. */
export function takeOut(element: HTMLElement): void {
  takenOut.add(element);
  onceLeft(element, () => element.remove());
}

/**
 * Puts an element into a parent. What scrolls in it stays where it was. One that is on the page already moves without
 * losing what a removal would cost it: focus, running animations and embedded pages.
 */
export function place(element: HTMLElement, parent: Element, before: Node | null = null): void {
  stopLeaving(element);
  if (element.parentElement === parent && element.nextSibling === before) return;
  const target = parent as Element & AtomicMove;
  const { isConnected } = element;
  const scrollBack = isConnected || takenOut.has(element) ? keepScrolled(element) : undefined;
  if (isConnected && parent.isConnected && target.moveBefore) target.moveBefore(element, before);
  else parent.insertBefore(element, before);
  scrollBack?.();
}
