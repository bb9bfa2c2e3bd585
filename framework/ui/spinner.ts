import './spinner.css';

/** Turns for as long as it can be seen. */
export function makeSpinner(): HTMLElement {
  const spinner = document.createElement('progress');
  spinner.className = 'ui-spinner';
  return spinner;
}
