interface AtomicMove {
  moveBefore?(node: Node, before: Node | null): void;
}

/**
 * Puts an element into a parent. One that is on the page already moves without losing what a removal
 * would cost it: focus, running animations, embedded pages and the scroll positions inside it.
 */
export function place(element: HTMLElement, parent: Element, before: Node | null = null): void {
  if (element.parentElement === parent && element.nextSibling === before) return;
  const target = parent as Element & AtomicMove;
  if (!element.isConnected || !parent.isConnected || !target.moveBefore) {
    parent.insertBefore(element, before);
    return;
  }
  const scrolled = [element, ...element.querySelectorAll('.ui-scroll')]
    .filter((one) => one.scrollTop || one.scrollLeft)
    .map((one) => [one, one.scrollLeft, one.scrollTop] as const);
  target.moveBefore(element, before);
  for (const [one, left, top] of scrolled) one.scrollTo({ left, top, behavior: 'instant' });
}
