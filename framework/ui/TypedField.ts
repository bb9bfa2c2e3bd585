import { Field, type FieldConfig, type FieldEvents } from './Field';

export interface TypedFieldConfig extends FieldConfig {
  placeholder?: string;
  /** Whether an icon empties the field while it holds something. */
  clearIcon?: boolean;
  maxLength?: number;
  /** `off`, or what the device may fill in here, such as `username`. */
  autocomplete?: string;
  autocorrect?: 'on' | 'off';
  autocapitalize?: 'off' | 'sentences' | 'words' | 'characters';
}

export type TypedFieldEvents<Self, Value> = FieldEvents<Self, Value> & {
  /** A key, the clipboard or the device is about to change the text: `event.preventDefault()` refuses it. */
  beforeinput: [field: Self, event: InputEvent];
  keyup: [field: Self, event: KeyboardEvent];
  /** After the icon has emptied the field. */
  clearicontap: [field: Self];
};

const TYPING_AIDS = ['autocomplete', 'autocorrect', 'autocapitalize'] as const;

/** How long, in milliseconds, a typed value rests until it counts as an edit. */
const REST = 500;

/** A field whose value is typed. */
export abstract class TypedField<Value> extends Field<Value> {
  declare readonly events: TypedFieldEvents<this, Value>;
  static override readonly xtype: string = 'typedfield';

  declare input: HTMLInputElement | HTMLTextAreaElement;

  readonly #hasClearIcon: boolean;
  #clearIcon: HTMLElement | undefined;
  #rest: ReturnType<typeof setTimeout> | undefined;
  /** The user has typed, and isn't through with the text. */
  protected isTyped = false;

  constructor(config: TypedFieldConfig) {
    super(config);
    const { input } = this;
    this.#hasClearIcon = config.clearIcon ?? true;
    this.placeholder = config.placeholder ?? '';
    if (config.maxLength) input.maxLength = config.maxLength;
    for (const name of TYPING_AIDS) {
      const setting = config[name];
      if (setting) input.setAttribute(name, setting);
    }
    if (config.autocorrect === 'off') input.spellcheck = false;
  }

  /** The value that a typed text stands for. */
  protected abstract readText(text: string): Value;

  protected override inputChanging(event: InputEvent): void {
    this.fire('beforeinput', this, event);
  }

  protected override inputChanged(_event: InputEvent): void {
    this.isTyped = true;
    if (this.text) this.#showClearIcon();
    this.take(this.readText(this.text));
  }

  protected override changed(): void {
    clearTimeout(this.#rest);
    this.#rest = setTimeout(() => this.rested(), REST);
  }

  /** However long the text rests, more may come until the field is left. */
  override get isUnsettled(): boolean {
    return super.isUnsettled || (this.isTyped && document.activeElement === this.input);
  }

  protected override finish(): void {
    this.isTyped = false;
  }

  protected override keyReleased(event: KeyboardEvent): void {
    this.fire('keyup', this, event);
  }

  /** What stands in the field, letter by letter. */
  get text(): string {
    return this.input.value;
  }
  /** A text that stands there already is left alone, and so is the cursor in it. */
  set text(text: string) {
    if (text !== this.input.value) this.input.value = text;
    if (text) this.#showClearIcon();
  }

  get placeholder(): string {
    return this.input.placeholder.trim();
  }
  /** There is always one, though it may be blank: by it the style sheet tells an empty field from a filled one. */
  set placeholder(text: string) {
    this.input.placeholder = text || ' ';
  }

  /** Selects the whole text, for the next key to replace it. */
  select(): void {
    this.input.select();
  }

  protected override applyReadOnly(readOnly: boolean): void {
    this.input.readOnly = readOnly;
  }

  /** The icon exists once there was something to clear; from then on the style sheet shows and hides it. */
  #showClearIcon(): void {
    if (!this.#hasClearIcon || this.#clearIcon) return;
    const icon = document.createElement('span');
    icon.className = 'ui-clear';
    icon.addEventListener('mousedown', (event) => event.preventDefault());
    icon.addEventListener('click', () => this.#clear());
    this.input.after(icon);
    this.#clearIcon = icon;
  }

  #clear(): void {
    this.focus();
    this.value = undefined;
    this.settle();
    this.fire('clearicontap', this);
  }
}
