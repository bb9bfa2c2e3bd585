import type { Release } from 'framework/events/Observable';
import type { Component } from './Component';

/** How long to wait for a frame of a page that is hidden and paints none. */
const HIDDEN_PAGE_WAIT = 100;

/** Runs the task once the browser has painted the next frame. */
function afterNextFrame(task: () => void): Release {
  let timer: ReturnType<typeof setTimeout>;
  const stop = () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
  const run = () => {
    stop();
    task();
  };
  const frame = requestAnimationFrame(() => {
    clearTimeout(timer);
    timer = setTimeout(run);
  });
  const runIfHidden = () => {
    if (document.hidden) run();
    else timer = setTimeout(runIfHidden, HIDDEN_PAGE_WAIT);
  };
  timer = setTimeout(runIfHidden, HIDDEN_PAGE_WAIT);
  return stop;
}

/** Fulfilled once the browser has painted the next frame, so that what was shown before is seen. */
export const paintedFrame = () => new Promise<void>((resolve) => afterNextFrame(resolve));

/** The components whose painting somebody waits for, each with whether it could be seen in the last frame. */
const watched = new Map<Component, boolean>();
let checkComes = false;

function checkWatched(): void {
  checkComes = false;
  for (const [component, before] of watched) {
    const now = component.isVisible && component.element.checkVisibility();
    watched.set(component, now);
    if (now) component.painted(!before);
  }
}

function watchPainting(component: Component): void {
  if (!watched.has(component)) watched.set(component, false);
  checkPaintings();
}

/** Finds out, once the next frame is painted, which of the watched components can be seen. */
export function checkPaintings(): void {
  if (checkComes || !watched.size) return;
  checkComes = true;
  afterNextFrame(checkWatched);
}

const sizes = new WeakMap<Element, Component>();
const sizeObserver = new ResizeObserver((entries) => {
  for (const { target, borderBoxSize } of entries) {
    const component = sizes.get(target);
    const size = borderBoxSize[0];
    if (component && size) component.fire('resize', component, size.inlineSize, size.blockSize);
  }
});

function watchSize(component: Component): void {
  if (sizes.has(component.element)) return;
  sizes.set(component.element, component);
  sizeObserver.observe(component.element);
}

const WATCHES: Record<string, (component: Component) => void> = { painted: watchPainting, resize: watchSize };

/** The events that nobody fires unless their component is watched. */
export const WATCHED = Object.keys(WATCHES);

/** To be called when somebody begins to listen to an event of a component. */
export function watch(component: Component, event: string): void {
  WATCHES[event]?.(component);
}

export function unwatch(component: Component): void {
  watched.delete(component);
  if (sizes.delete(component.element)) sizeObserver.unobserve(component.element);
}
