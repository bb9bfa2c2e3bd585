import { PickerField, type PickerFieldConfig } from './PickerField';

/** Something to choose: one member is shown, another is its value. */
export type Option = Readonly<Record<string, any>>;

export interface ChoiceFieldConfig extends PickerFieldConfig {
  options?: readonly Option[];
  /** The member of an option that is shown: `text` when left out. */
  displayField?: string;
  /** The member of an option that is its value: `value` when left out. */
  valueField?: string;
}

/** A field whose value is chosen, not typed. How is up to the kinds built on it. */
export abstract class ChoiceField extends PickerField {
  static override readonly xtype: string = 'choicefield';

  readonly displayField: string;
  readonly valueField: string;
  #options: readonly Option[];
  #selection: Option | undefined;

  constructor(config: ChoiceFieldConfig) {
    super(config);
    this.displayField = config.displayField ?? 'text';
    this.valueField = config.valueField ?? 'value';
    this.#options = config.options ?? [];
  }

  protected override createInput(): HTMLButtonElement {
    const button = super.createInput();
    button.ariaHasPopup = 'listbox';
    return button;
  }

  get options(): readonly Option[] {
    return this.#options;
  }
  /** What was chosen stays so if it is there again, or as long as there is nothing to choose. */
  set options(options: readonly Option[]) {
    const { value } = this;
    this.#options = options;
    this.value = value;
  }

  /** The option that is chosen. */
  get selection(): Option | undefined {
    return this.#selection;
  }
  set selection(option: Option | undefined) {
    this.value = option?.[this.valueField];
  }

  /** A value that no option has leaves nothing chosen. Before there are options, it waits for its own. */
  override setSilently(value: unknown): void {
    this.#selection = this.findOption(value);
    super.setSilently(this.hasOptions ? this.#selection?.[this.valueField] : value);
  }

  /** Whether a value that isn't found is none, or may still find its option. */
  protected get hasOptions(): boolean {
    return this.#options.length > 0;
  }

  protected findOption(value: unknown): Option | undefined {
    return this.#options.find((option) => option[this.valueField] === value);
  }

  protected override toValue(value: unknown): unknown {
    return value ?? null;
  }

  protected override showValue(value: unknown): void {
    this.showChoice(this.displayValue(value));
  }

  /** What the field shows, or nothing while nothing is chosen. */
  protected displayValue(_value: unknown): string | undefined {
    return this.#selection && String(this.#selection[this.displayField]);
  }
}
