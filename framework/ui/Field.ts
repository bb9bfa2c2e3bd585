import { Component, type ComponentConfig, type ComponentEvents, type Size, toLength } from './Component';
import type { FieldNews, FormPanel } from './FormPanel';
import { idOf } from './idOf';
import { type Mark, showMark } from './marking';
import { type Markup, showText } from './markup';
import { componentOf } from './registry';
import './Field.css';

/** What HTML counts among the controls of a form, which then finds it by its name. */
export type FormControl = HTMLElement & {
  readonly form: HTMLFormElement | null;
  name: string;
  disabled?: boolean;
};

/** Where the label stands, seen from what holds the value. */
export type LabelAlign = 'top' | 'left' | 'right';

/** The settings of every field. Those that HTML knows too have the names that HTML gives them. */
export interface FieldConfig extends ComponentConfig {
  value?: unknown;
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
  /**
   * What changed has come to rest: a choice at once, typing after half a second or when the user leaves the field.
   * The form says so for all its fields.
   */
  edit: [field: Self, value: Value];
  focus: [field: Self];
  blur: [field: Self];
};

/** Fields that have changed and not come to rest, each with the form that it changed in. */
const unsettled = new Map<Field, FormPanel | undefined>();

/** What the browser reports of an input, and what its field makes of it. */
const REPORTS = {
  focusin: 'focused',
  focusout: 'left',
  beforeinput: 'inputChanging',
  input: 'inputChanged',
  keydown: 'keyPressed',
  keyup: 'keyReleased',
} as const;

/** A value with its label. The first value is looked up and shown once all constructors have run. */
export abstract class Field<Value = any> extends Component {
  declare readonly events: FieldEvents<this, Value>;
  static override readonly xtype: string = 'field';

  /** Holds the value and takes the focus. */
  declare input: FormControl;

  #value!: Value;
  #firstValue: unknown;
  #hasValue = false;
  #label: HTMLLabelElement | undefined;
  readonly #labelCls: string;
  #readOnly = false;
  #mark: Mark | undefined;

  constructor(config: FieldConfig = {}) {
    super(config);
    const { input } = this;
    this.#firstValue = config.value;
    this.#labelCls = config.labelCls ?? '';
    if (config.name) input.name = config.name;
    if (config.label) this.label = config.label;
    if (config.labelAlign) this.element.classList.add(`ui-label-${config.labelAlign}`);
    if (config.labelWidth !== undefined) {
      this.element.style.setProperty('--label-width', toLength(config.labelWidth));
    }
    input.classList.add(...classesIn(config.inputCls));
    if (config.required) {
      input.ariaRequired = 'true';
      this.element.classList.add('ui-required');
    }
    if (config.readOnly) this.readOnly = true;
  }

  /** Hears for all fields on the page, so that none needs listeners of its own. */
  static listen(page: Document): void {
    // A hidden page may never run again. Capturing, this comes before the listeners that write what changed.
    const restHidden = () => {
      if (page.hidden) Field.restAll();
    };
    page.addEventListener('visibilitychange', restHidden, { capture: true });
    // A key that closes a message goes up in the field behind it, which it isn't meant for.
    let keyTarget: EventTarget | null = null;
    page.addEventListener('keydown', ({ target }) => (keyTarget = target), { capture: true });
    for (const [type, operation] of Object.entries(REPORTS)) {
      page.addEventListener(type, (event) => {
        if (type === 'keyup' && event.target !== keyTarget) return;
        const field = componentOf(event.target as Element);
        if (!(field instanceof Field) || field.input !== event.target) return;
        (field[operation] as (event: Event) => void).call(field, event);
      });
    }
  }

  /** Tells of every edit on the page now. Whoever is typing can go on: no text changes. */
  static restAll(): void {
    for (const field of unsettled.keys()) field.rested();
  }

  protected override createElement(): HTMLElement {
    const element = document.createElement('div');
    this.input = this.createInput();
    this.input.classList.add('ui-input');
    element.className = 'ui-field';
    element.append(this.input);
    return element;
  }

  protected abstract createInput(): FormControl;

  /** What the field holds when it is given this value, or none. */
  protected abstract toValue(value: unknown): Value;

  protected abstract showValue(value: Value): void;

  protected override applyDisabled(disabled: boolean): void {
    this.input.disabled = disabled;
  }

  override built(): void {
    if (this.#hasValue) return;
    this.#hasValue = true;
    this.setSilently(this.#firstValue);
  }

  get value(): Value {
    this.built();
    return this.#value;
  }
  set value(value: unknown) {
    const previous = this.value;
    this.setSilently(value);
    this.#report(previous);
  }

  /** Gives it a value that nobody is told of. */
  setSilently(value: unknown): void {
    this.#hasValue = true;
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
    if (this.#value === previous) return;
    unsettled.set(this, formOf(this));
    this.fire('change', this, this.#value, previous);
    this.#tellForm('change');
    this.changed();
  }

  /** What is chosen or ticked needs no rest. */
  protected changed(): void {
    this.rested();
  }

  /** Tells of the last edit unless that was done. */
  protected rested(): void {
    if (!unsettled.has(this)) return;
    const form = unsettled.get(this);
    unsettled.delete(this);
    this.fire('edit', this, this.#value);
    this.#tellForm('edit', form);
  }

  /** Whether the user is in the middle of an edit. */
  get isUnsettled(): boolean {
    return unsettled.has(this);
  }

  /** Ends an edit now, as if the user had left the field. */
  settle(): void {
    this.finish();
    this.rested();
  }

  /** For a kind that makes up its mind about what was typed once the user is through with it. */
  protected finish(): void {}

  #tellForm(news: FieldNews, form = formOf(this)): void {
    form?.fire(news, form, this);
  }

  focus(): void {
    this.input.focus();
  }

  blur(): void {
    this.input.blur();
  }

  protected focused(): void {
    this.fire('focus', this);
    this.#tellForm('focus');
  }

  protected left(): void {
    // While another window or a call has the focus, the user is still in the middle of the text.
    if (document.activeElement !== this.input) this.finish();
    this.fire('blur', this);
    this.#tellForm('blur');
    this.rested();
    formOf(this)?.catchUp(this);
  }

  /** The user is about to change what the input holds, unless the event is prevented. */
  protected inputChanging(_event: InputEvent): void {}

  protected inputChanged(_event: InputEvent): void {}

  protected keyPressed(_event: KeyboardEvent): void {}

  protected keyReleased(_event: KeyboardEvent): void {}

  get label(): string {
    return this.#label?.textContent ?? '';
  }
  set label(label: string | Markup) {
    if (!this.#label) {
      this.#label = document.createElement('label');
      this.#label.className = 'ui-label';
      this.#label.htmlFor = idOf(this.input);
      this.#label.classList.add(...classesIn(this.#labelCls));
      this.element.prepend(this.#label);
    }
    showText(this.#label, label);
  }

  get labelElement(): HTMLElement | undefined {
    return this.#label;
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

  get mark(): Mark | undefined {
    return this.#mark;
  }
  /** Says what is the matter with the value, until it is given none. */
  set mark(mark: Mark | undefined) {
    this.#mark = mark;
    showMark(this.element, mark, this.input);
    this.input.ariaInvalid = String(mark?.kind === 'error');
  }

  override destroy(): void {
    this.settle();
    super.destroy();
  }
}

/** Ends the edits in a form, also in the field where the user still is. */
export function settleFields(form: FormPanel): void {
  const active = componentOf(document.activeElement);
  if (active instanceof Field && formOf(active) === form) active.settle();
  for (const [field, from] of unsettled) if (from === form) field.settle();
}

/** The form that a field stands in, however deep. */
export function formOf(field: Field): FormPanel | undefined {
  let around = field.parent;
  while (around && !around.isType('formpanel')) around = around.parent;
  return around as FormPanel | undefined;
}

const classesIn = (names = '') => names.split(' ').filter(Boolean);
