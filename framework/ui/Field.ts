import { Component, type ComponentConfig, type ComponentEvents, type Size, toLength } from './Component';
import { type Markup, showText } from './markup';
import { componentOf } from './registry';
import './Field.css';

/** Where the label stands, seen from what holds the value. */
export type LabelAlign = 'top' | 'left' | 'right';

/** The settings of every field. Those that HTML knows too have the names that HTML gives them. */
export interface FieldConfig extends ComponentConfig {
  label?: string | Markup;
  labelAlign?: LabelAlign;
  /** For a label beside the value; 40 % of the field when left out. */
  labelWidth?: Size;
  labelCls?: string;
  /** Classes of what holds the value, where `cls` is for the whole field. */
  inputCls?: string;
  required?: boolean;
  /** Can be read, focused and copied from, but not changed. */
  readOnly?: boolean;
}

export type FieldEvents<Self, Value> = ComponentEvents<Self> & {
  /** The user or the program gave it another value; comes with every key while the user types. */
  change: [field: Self, value: Value, previous: Value];
  focus: [field: Self];
  blur: [field: Self];
};

let count = 0;

/** What the browser reports of an input, and what its field makes of it. */
const REPORTS = {
  focusin: 'entered',
  focusout: 'left',
  beforeinput: 'editing',
  input: 'edited',
  keydown: 'keyPressed',
  keyup: 'keyReleased',
} as const;

/**
 * A value with its label. What a kind of field overrides to show and read its value may be called by the constructor
 * of a base class, so it keeps its hands off private members.
 */
export abstract class Field<Value = any> extends Component {
  declare readonly events: FieldEvents<this, Value>;
  static override readonly xtype: string = 'field';

  /** Holds the value and takes the focus. */
  declare input: HTMLElement & { disabled?: boolean };

  #value = this.toValue(undefined);
  #label: HTMLLabelElement | undefined;
  #labelCls: string;
  #inputCls = '';
  #required = false;
  #readOnly = false;
  #error: HTMLElement | undefined;

  constructor(config: FieldConfig = {}) {
    super(config);
    const { input } = this;
    this.#labelCls = config.labelCls ?? '';
    input.id = `ui-field-${++count}`;
    if (config.name) input.setAttribute('name', config.name);
    if (config.label) this.label = config.label;
    if (config.labelAlign) this.element.classList.add(`ui-label-${config.labelAlign}`);
    if (config.labelWidth !== undefined) {
      this.element.style.setProperty('--label-width', toLength(config.labelWidth));
    }
    if (config.inputCls) this.inputCls = config.inputCls;
    if (config.required) this.required = true;
    if (config.readOnly) this.readOnly = true;
  }

  /** Hears for all fields on the page, so that none needs listeners of its own. */
  static listen(page: Document): void {
    for (const [type, operation] of Object.entries(REPORTS)) {
      page.addEventListener(type, (event) => {
        const field = componentOf(event.target as Element);
        if (!(field instanceof Field) || field.input !== event.target) return;
        (field[operation] as (event: Event) => void).call(field, event);
      });
    }
  }

  protected override createElement(): HTMLElement {
    const element = document.createElement('div');
    this.input = this.createInput();
    this.input.classList.add('ui-input');
    element.className = 'ui-field';
    element.append(this.input);
    return element;
  }

  protected abstract createInput(): HTMLElement;

  /** What the field holds when it is given this value, or none. */
  protected abstract toValue(value: unknown): Value;

  protected abstract showValue(value: Value): void;

  protected override applyDisabled(disabled: boolean): void {
    this.input.disabled = disabled;
  }

  get value(): Value {
    return this.#value;
  }
  set value(value: unknown) {
    const previous = this.#value;
    this.setSilently(value);
    this.#report(previous);
  }

  /** Gives it a value that nobody is told of. */
  setSilently(value: unknown): void {
    this.#value = this.toValue(value);
    this.showValue(this.#value);
  }

  /** Takes over what the user has made of the value. */
  protected take(value: Value): void {
    const previous = this.#value;
    this.#value = value;
    this.#report(previous);
  }

  #report(previous: Value): void {
    if (this.#value !== previous) this.fire('change', this, this.#value, previous);
  }

  focus(): void {
    this.input.focus();
  }

  blur(): void {
    this.input.blur();
  }

  protected entered(): void {
    this.fire('focus', this);
  }

  protected left(): void {
    this.fire('blur', this);
  }

  /** The user is about to change what the input holds, unless the event is prevented. */
  protected editing(_event: InputEvent): void {}

  protected edited(_event: InputEvent): void {}

  protected keyPressed(_event: KeyboardEvent): void {}

  protected keyReleased(_event: KeyboardEvent): void {}

  get label(): string {
    return this.#label?.textContent ?? '';
  }
  set label(label: string | Markup) {
    if (!this.#label) {
      this.#label = document.createElement('label');
      this.#label.className = 'ui-label';
      this.#label.htmlFor = this.input.id;
      if (this.#labelCls) replaceCls(this.#label, '', this.#labelCls);
      this.element.prepend(this.#label);
    }
    showText(this.#label, label);
  }

  get labelElement(): HTMLElement | undefined {
    return this.#label;
  }

  get labelCls(): string {
    return this.#labelCls;
  }
  /** Takes the place of the classes given before. */
  set labelCls(names: string) {
    if (this.#label) replaceCls(this.#label, this.#labelCls, names);
    this.#labelCls = names;
  }

  get inputCls(): string {
    return this.#inputCls;
  }
  /** Takes the place of the classes given before. */
  set inputCls(names: string) {
    replaceCls(this.input, this.#inputCls, names);
    this.#inputCls = names;
  }

  get required(): boolean {
    return this.#required;
  }
  set required(required: boolean) {
    this.#required = required;
    this.input.ariaRequired = String(required);
    this.element.classList.toggle('ui-required', required);
  }

  get readOnly(): boolean {
    return this.#readOnly;
  }
  set readOnly(readOnly: boolean) {
    this.#readOnly = readOnly;
    this.element.classList.toggle('ui-readonly', readOnly);
    this.applyReadOnly(readOnly);
  }

  protected applyReadOnly(readOnly: boolean): void {
    this.input.ariaReadOnly = String(readOnly);
  }

  get error(): string {
    return this.#error?.textContent ?? '';
  }
  /** Marks the value as wrong and says why; no text takes the mark away. */
  set error(message: string | undefined) {
    if (!this.#error) {
      this.#error = document.createElement('p');
      this.#error.className = 'ui-field-error';
      this.#error.id = `${this.input.id}-error`;
      this.element.append(this.#error);
      this.input.setAttribute('aria-describedby', this.#error.id);
    }
    showText(this.#error, message);
    this.#error.hidden = !message;
    this.input.ariaInvalid = String(!!message);
  }
}

function replaceCls(element: Element, before: string, after: string): void {
  element.classList.remove(...before.split(' ').filter(Boolean));
  element.classList.add(...after.split(' ').filter(Boolean));
}
