import './marking.css';

/** What is the matter with a value: an error keeps the form from being sent, a warning only asks. */
export interface Mark {
  kind: 'error' | 'warning';
  text: string;
}

let count = 0;

/** Shows a mark at the end of an element, and has a screen reader say it of the one that takes the focus. */
export function showMark(element: HTMLElement, mark: Mark | undefined, focusable = element): void {
  element.querySelector(':scope > .ui-mark')?.remove();
  focusable.removeAttribute('aria-describedby');
  if (!mark) return;
  const text = document.createElement('span');
  text.className = `ui-mark ui-mark-${mark.kind}`;
  text.id = `ui-mark-${++count}`;
  text.textContent = mark.text;
  // In a button it would belong to the name.
  if (focusable === element) text.ariaHidden = 'true';
  element.append(text);
  focusable.setAttribute('aria-describedby', text.id);
}
