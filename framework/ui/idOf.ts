let count = 0;

/** What attributes name an element by. One that has no id gets one. */
export function idOf(element: Element): string {
  element.id ||= `ui-${++count}`;
  return element.id;
}
