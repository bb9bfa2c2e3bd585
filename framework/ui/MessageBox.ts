import { language } from 'framework/language';
import { coverScreen } from './layers';
import { html, showText } from './markup';
import './MessageBox.css';
import './Button.css';

/** The id of a button. Whoever asks goes by it, never by the button's text. */
export type Answer = (typeof ANSWERS)[number];

export interface Message {
  title?: string;
  text: string;
  /** The buttons it has: `ok` alone, unless others are named. They always stand in the same order. */
  buttons?: readonly Answer[];
  /** Texts that differ from the usual ones in this box. */
  buttonTexts?: Partial<Record<Answer, string>>;
}

/** The buttons stand in this order. */
const ANSWERS = ['cancel', 'no', 'yes', 'ok'] as const;
const AFFIRMATIVE: readonly Answer[] = ['yes', 'ok'];

/** Each opens one message box. */
const waiting: (() => void)[] = [];
let isOpen = false;
let isHeld = false;

function openNext(): void {
  if (isOpen || isHeld) return;
  isOpen = waiting.length > 0;
  waiting.shift()?.();
}

/** Whether message boxes wait instead of opening. One that is open stays. */
export function holdMessages(areHeld: boolean): void {
  isHeld = areHeld;
  openNext();
}

function open({ title, text, buttons = ['ok'], buttonTexts }: Message, answer: (button: Answer) => void): void {
  const texts = { ...language.buttonTexts, ...buttonTexts };
  const dialog = document.createElement('dialog');
  dialog.className = 'ui-message';
  dialog.role = 'alertdialog';
  dialog.setAttribute('aria-labelledby', 'ui-message-title');
  dialog.setAttribute('aria-describedby', 'ui-message-text');
  dialog.innerHTML = html`
    <h2 id="ui-message-title">${title}</h2>
    <p id="ui-message-text"></p>
    <div>${ANSWERS.filter((id) => buttons.includes(id)).map((id) => {
      const look = AFFIRMATIVE.includes(id) ? 'hero' : 'secondary';
      return html`<button type="button" class="ui-button ui-button-${look}" value="${id}">${texts[id]}</button>`;
    })}</div>`.source;
  showText(dialog.querySelector('p')!, text);
  dialog.tabIndex = -1;
  dialog.closedBy = 'none';
  const uncover = coverScreen('message', dialog);
  const show = () => {
    dialog.showModal();
    // Not a button: whoever is typing would answer unread.
    dialog.focus();
  };
  show();
  // Browsers that don't know `closedBy` yet close it with the Escape key or Android's back button.
  dialog.addEventListener('close', show);
  dialog.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest('button');
    if (!button) return;
    uncover();
    answer(button.value as Answer);
    isOpen = false;
    openNext();
  });
}

/**
 * Shows a message box and gives the id of the button that closes it. Only a button does. The program goes on
 * meanwhile; a box that is asked for while another one shows waits for its turn.
 */
export function showMessage(message: Message): Promise<Answer> {
  const answer = new Promise<Answer>((resolve) => {
    waiting.push(() => open(message, resolve));
  });
  openNext();
  return answer;
}

export function showAlert(title: string, text: string): Promise<Answer> {
  return showMessage({ title, text });
}

/** Asks a question that is answered with `yes` or `no`. */
export function askYesNo(title: string, text: string): Promise<Answer> {
  return showMessage({ title, text, buttons: ['no', 'yes'] });
}
