import { Component, type ComponentConfig } from './Component';
import { type Mark, showMark } from './marking';
import { type Markup, showText } from './markup';
import './Button.css';

export interface ButtonConfig extends ComponentConfig {
  text?: string;
  /** The class that draws the icon. */
  iconCls?: string;
  /** The icon follows the text instead of leading it. */
  iconLast?: boolean;
  badgeText?: string | number;
  badgeCls?: string;
  pressed?: boolean;
  /**
   * The look: the one thing to do, something else to do, a plain choice, or text alone. Left out, it is a plain
   * choice, and in a bar text alone.
   */
  ui?: 'hero' | 'primary' | 'secondary' | 'plain';
  /** What a screen reader says of a button that shows no text. */
  label?: string;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    button: typeof Button;
  }
}

const IN_ITS_ROW = { block: 'nearest', inline: 'nearest', container: 'nearest' } as const;

export class Button extends Component {
  static override readonly xtype: string = 'button';

  /** Its parts stand in this order and exist once something shows in them. */
  #icon: HTMLElement | undefined;
  #name: HTMLElement | undefined;
  #label: HTMLElement | undefined;
  #badge: HTMLElement | undefined;
  #iconCls = '';
  #text: string | Markup = '';
  #badgeText: string | number = '';
  #pressed = false;
  #badgeCls = '';
  #mark: Mark | undefined;
  #work: Promise<unknown> | undefined;

  constructor(config: ButtonConfig = {}) {
    super(config);
    this.element.classList.add('ui-button', `ui-button-${config.ui ?? 'usual'}`);
    if (config.iconLast) this.element.classList.add('ui-icon-last');
    if (config.label) this.label = config.label;
    if (config.iconCls) this.iconCls = config.iconCls;
    if (config.text) this.text = config.text;
    if (config.badgeCls) this.badgeCls = config.badgeCls;
    if (config.badgeText) this.badgeText = config.badgeText;
    if (config.pressed) this.pressed = true;
  }

  protected override createElement(): HTMLElement {
    const button = document.createElement('button');
    button.type = 'button';
    return button;
  }

  protected override applyDisabled(disabled: boolean): void {
    (this.element as HTMLButtonElement).disabled = disabled;
  }

  get text(): string | Markup {
    return this.#text;
  }
  set text(text: string | Markup) {
    this.#text = text;
    this.#label ??= this.#part('ui-button-text', this.#badge);
    showText(this.#label, text);
    this.#label.hidden = !text;
    if (this.#name) this.#name.hidden = !!text;
  }

  get label(): string {
    return this.#name?.textContent ?? '';
  }
  /** Unlike an `aria-label`, it leaves the badge in the button's name. */
  set label(label: string) {
    this.#name ??= this.#part('ui-unseen', this.#label ?? this.#badge);
    this.#name.textContent = label;
    this.#name.hidden = !!this.#text;
  }

  get iconCls(): string {
    return this.#iconCls;
  }
  set iconCls(names: string) {
    this.#iconCls = names;
    this.#icon ??= this.#part('', this.#name ?? this.#label ?? this.#badge);
    this.#icon.className = `ui-icon ${names}`;
    this.#icon.hidden = !names;
  }

  get badgeText(): string | number {
    return this.#badgeText;
  }
  /** An empty text and the number 0 hide the badge. */
  set badgeText(text: string | number) {
    this.#badgeText = text;
    this.#badge ??= this.#part(`ui-badge ${this.#badgeCls}`);
    showText(this.#badge, String(text));
    this.#badge.hidden = !text;
  }

  get badgeCls(): string {
    return this.#badgeCls;
  }
  set badgeCls(names: string) {
    this.#badgeCls = names;
    if (this.#badge) this.#badge.className = `ui-badge ${names}`;
  }

  /** Held down: the choice that is on. */
  get pressed(): boolean {
    return this.#pressed;
  }
  set pressed(pressed: boolean) {
    this.#pressed = pressed;
    this.element.ariaPressed = String(pressed);
  }

  get busy(): boolean {
    return this.element.ariaBusy === 'true';
  }
  /** At work on what it was tapped for, while the screen can be used. The icon turns, and ends no turn half-way. */
  set busy(busy: boolean) {
    this.element.ariaBusy = String(busy);
    if (!busy || this.hasCls('ui-turning')) return;
    this.addCls('ui-turning');
    this.element.addEventListener('animationiteration', this.#endTurn);
  }

  readonly #endTurn = () => {
    if (this.busy) return;
    this.removeCls('ui-turning');
    this.element.removeEventListener('animationiteration', this.#endTurn);
  };

  /** Is busy until the work has ended, well or not. Of several works the last one counts. */
  async busyUntil(work: Promise<unknown>): Promise<void> {
    this.#work = work;
    this.busy = true;
    try {
      await work;
    } finally {
      if (this.#work === work) this.busy = false;
    }
  }

  get mark(): Mark | undefined {
    return this.#mark;
  }
  /** Says what is the matter with what it opens, until it is given none. */
  set mark(mark: Mark | undefined) {
    this.#mark = mark;
    showMark(this.element, mark);
  }

  /** Scrolls the row that it stands in, and nothing around that, until it shows whole. */
  reveal(): void {
    this.element.scrollIntoView(IN_ITS_ROW);
  }

  #part(cls: string, before?: HTMLElement): HTMLElement {
    const part = document.createElement('span');
    part.className = cls;
    this.element.insertBefore(part, before ?? null);
    return part;
  }
}
