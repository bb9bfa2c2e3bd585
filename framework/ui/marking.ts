import { idOf } from './idOf';
import './marking.css';

/** What is the matter with a value: an error keeps the form from being sent, a warning only asks. */
export interface Mark {
  kind: 'error' | 'warning';
  text: string;
}

/**
 * Shows a mark at the end of an element, and has a screen reader say it of the one that takes the focus. The line for it
 * comes with the first mark and stays: closed, it takes no room.
 */
export function showMark(element: HTMLElement, mark: Mark | undefined, focusable = element): void {
  const present = element.querySelector<HTMLElement>(':scope > .ui-mark');
  focusable.removeAttribute('aria-describedby');
  if (!mark) {
    present?.classList.remove('ui-open');
    return;
  }
  const line = present ?? addLine(element);
  const text = line.firstElementChild!;
  text.textContent = mark.text;
  line.className = `ui-mark ui-mark-${mark.kind} ui-open`;
  // In a button it would belong to the name.
  if (focusable === element) line.ariaHidden = 'true';
  focusable.setAttribute('aria-describedby', idOf(text));
}

function addLine(element: HTMLElement): HTMLElement {
  const line = document.createElement('span');
  const text = document.createElement('span');
  line.className = 'ui-mark';
  line.append(text);
  element.append(line);
  // Only what the browser has seen closed opens gradually.
  getComputedStyle(line).getPropertyValue('visibility');
  return line;
}
