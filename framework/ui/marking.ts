import { idOf } from './idOf';
import './marking.css';

/** What is the matter with a value: an error keeps the form from being sent, a warning only asks. */
export interface Mark {
  kind: 'error' | 'warning';
  text: string;
}

/** Where the marks of an element show. The line comes with the first one and stays: closed, it takes no room. */
const lines = new WeakMap<HTMLElement, HTMLElement>();

/** Shows a mark at the end of an element, and has a screen reader say it of the one that takes the focus. */
export function showMark(element: HTMLElement, mark: Mark | undefined, focusable = element): void {
  if (!mark) {
    lines.get(element)?.classList.remove('ui-open');
    focusable.removeAttribute('aria-describedby');
    return;
  }
  prepareMarks([element], true);
  const line = lines.get(element)!;
  const text = line.firstElementChild!;
  text.textContent = mark.text;
  line.className = `ui-mark ui-mark-${mark.kind} ui-open`;
  // In a button it would belong to the name.
  if (focusable === element) line.ariaHidden = 'true';
  focusable.setAttribute('aria-describedby', text.id);
}

/**
 * Gives each element the line for its marks. To be called before many get their first one: only what the browser has seen
 * closed opens gradually, and it looks at the whole page each time that something was added.
 */
export function prepareMarks(elements: readonly HTMLElement[], opensGradually: boolean): void {
  const added = elements.filter((element) => !lines.has(element)).map(addLine);
  if (opensGradually) for (const line of added) getComputedStyle(line).getPropertyValue('visibility');
}

function addLine(element: HTMLElement): HTMLElement {
  const line = document.createElement('span');
  const text = document.createElement('span');
  line.className = 'ui-mark';
  idOf(text);
  line.append(text);
  element.append(line);
  lines.set(element, line);
  return line;
}
