import { language } from 'framework/language';
import { TypedField, type TypedFieldConfig } from './TypedField';

export interface NumberFieldConfig extends TypedFieldConfig {
  value?: number | null;
  /** What was typed beyond a limit counts as the limit, and is written so once the user leaves the field. */
  min?: number;
  max?: number;
  /** What the arrow keys add and take away: 1 when left out. */
  step?: number;
  /** How many decimals the form keeps of the number. */
  precision?: number;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    numberfield: typeof NumberField;
  }
}

/** What may stand in the field while a number is typed, the decimal symbol as a point. */
const BEGINNING = /^-?\d*\.?\d*$/;

/** Thousands in groups, where the point is the decimal symbol. */
const GROUPED = /^-?[1-9]\d{0,2}(,\d{3})+(,|\.\d*)?$/;

/** All digits of a number and no exponent, which nobody could type on. */
const DIGITS = new Intl.NumberFormat('en', { useGrouping: false, maximumSignificantDigits: 21 });

const DIRECTION: Record<string, number> = { ArrowUp: 1, ArrowDown: -1 };

/** The digit keys of iOS come without a minus sign. */
const DIGIT_KEYS_LACK_MINUS = CSS.supports('-webkit-touch-callout', 'none');

/** A number, or null when nothing or nothing readable stands there. */
export class NumberField extends TypedField<number | null> {
  static override readonly xtype: string = 'numberfield';

  readonly min: number;
  readonly max: number;
  readonly step: number;
  readonly precision: number | undefined;
  /** What counts of a number that the user enters. The typed text stays as it is until the user leaves the field. */
  keep: (value: number) => number | null = (value) => value;
  /** Whether the limits hold for what is typed, too, and not for the arrow keys alone. */
  limitsTyping = true;

  constructor(config: NumberFieldConfig = {}) {
    super(config);
    this.min = config.min ?? Number.NEGATIVE_INFINITY;
    this.max = config.max ?? Number.POSITIVE_INFINITY;
    this.step = config.step ?? 1;
    this.precision = config.precision;
    this.input.inputMode = this.min < 0 && DIGIT_KEYS_LACK_MINUS ? 'text' : 'decimal';
  }

  protected override createInput(): HTMLInputElement {
    return document.createElement('input');
  }

  protected override toValue(value: unknown): number | null {
    return readNumber(String(value ?? ''));
  }

  protected override readText(text: string): number | null {
    const value = readNumber(text);
    return value === null ? null : this.keep(value);
  }

  /** Another way to write the same number stays as the user types it. */
  protected override showValue(value: number | null): void {
    if (value === null || this.readText(this.text) !== value) this.text = writeNumber(value);
  }

  protected override inputChanging(event: InputEvent): void {
    const { value, selectionStart, selectionEnd } = this.input;
    const next = value.slice(0, selectionStart!) + (event.data ?? '') + value.slice(selectionEnd!);
    if (event.data && !this.#mayBecomeNumber(tidy(next, isPasted(event)))) event.preventDefault();
    else super.inputChanging(event);
  }

  protected override inputChanged(event: InputEvent): void {
    this.text = tidy(this.text, isPasted(event));
    super.inputChanged(event);
  }

  protected override rested(): void {
    this.#readTyped();
    super.rested();
  }

  protected override finish(): void {
    this.#readTyped();
    super.finish();
    this.text = writeNumber(this.value);
  }

  protected override keyPressed(event: KeyboardEvent): void {
    const direction = DIRECTION[event.key];
    if (!direction || this.readOnly) return;
    event.preventDefault();
    const value = this.value ?? 0;
    const decimals = Math.max(countDecimals(value), countDecimals(this.step));
    this.value = this.keep(this.#limit(Number((value + direction * this.step).toFixed(decimals))));
  }

  /** Where the point is the decimal sign, a comma before three last digits groups thousands. */
  #readTyped(): void {
    if (!this.isTyped) return;
    const value = this.readText(language.decimalSymbol === '.' ? tidy(this.text, true) : this.text);
    this.take(value === null || !this.limitsTyping ? value : this.#limit(value));
  }

  #mayBecomeNumber(text: string): boolean {
    return BEGINNING.test(withPoint(text)) && !(this.limitsTyping && this.min >= 0 && text.startsWith('-'));
  }

  #limit(value: number): number {
    return Math.min(this.max, Math.max(this.min, value));
  }
}

function isPasted({ inputType }: InputEvent): boolean {
  return inputType === 'insertFromPaste' || inputType === 'insertFromDrop';
}

/**
 * Takes away what groups thousands, and blanks around what was pasted. A typed sign that isn't the device's decimal
 * symbol is taken for it all the same, until a second sign shows that it groups.
 */
function tidy(text: string, pasted: boolean): string {
  const tidied = pasted ? text.trim().replace(/(\d)\s(?=\d{3}\b)/g, '$1') : text;
  const hasComma = language.decimalSymbol === ',';
  const english = hasComma ? tidied.replace(/[.,]/g, (sign) => (sign === ',' ? '.' : ',')) : tidied;
  const isGrouped = GROUPED.test(english) && (pasted || /[.,].*[.,]/.test(english));
  return isGrouped ? tidied.replaceAll(hasComma ? '.' : ',', '') : tidied;
}

function withPoint(text: string): string {
  return text.replace(',', '.');
}

function readNumber(text: string): number | null {
  const value = text.trim() ? Number(withPoint(text)) : Number.NaN;
  return Number.isFinite(value) ? value : null;
}

function writeNumber(value: number | null): string {
  return value === null ? '' : DIGITS.format(value).replace('.', language.decimalSymbol);
}

function countDecimals(value: number): number {
  return DIGITS.format(value).split('.')[1]?.length ?? 0;
}
