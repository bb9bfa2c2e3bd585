/** Lists look after themselves. */
const SCROLLERS = '.ui-scroll:not(.ui-list)';

/**
 * Where scrolling elements stood when they were last seen. The browser forgets it when an element leaves the page,
 * or moves while it is hidden.
 */
const positions = new WeakMap<Element, ScrollToOptions>();

function notePosition(scroller: Element): void {
  const { scrollLeft: left, scrollTop: top, clientHeight } = scroller;
  if (clientHeight) positions.set(scroller, { left, top, behavior: 'instant' });
}

/** Notes from now on how far everything on the page is scrolled. */
export function watchScrolling(page: Document): void {
  const note = ({ target }: Event) => target instanceof Element && notePosition(target);
  page.addEventListener('scroll', note, { capture: true, passive: true });
}

/** Where elements that can't be seen yet are scrolled to once they can, before the browser paints them. */
const destinations = new WeakMap<Element, ScrollToOptions>();
const appearances = new ResizeObserver((entries) => {
  for (const { target } of entries) {
    if (!target.clientHeight) continue;
    appearances.unobserve(target);
    target.scrollTo(destinations.get(target));
  }
});

function scrollBack(scroller: Element): void {
  const position = positions.get(scroller);
  if (!position) return;
  if (scroller.clientHeight) {
    scroller.scrollTo(position);
  } else {
    destinations.set(scroller, position);
    appearances.observe(scroller);
  }
}

/** Scrolls an element to its beginning; one that can't be seen stands there once it can. */
export function scrollToStart(scroller: Element): void {
  positions.set(scroller, { left: 0, top: 0, behavior: 'instant' });
  scrollBack(scroller);
}

/** Scrolls an element into the middle of all that it stands in, also where that was to begin at its top. */
export function scrollInto(element: Element): void {
  for (let around = element.parentElement; around; around = around.parentElement) appearances.unobserve(around);
  element.scrollIntoView({ block: 'center' });
}

/** Gives what scrolls everything in an element, and itself, back to where it was before the element moved. */
export function keepScrolled(element: Element): () => void {
  const scrollers = [...element.querySelectorAll(SCROLLERS)];
  if (element.matches(SCROLLERS)) scrollers.push(element);
  scrollers.forEach(notePosition);
  return () => scrollers.forEach(scrollBack);
}
