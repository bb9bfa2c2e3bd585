import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { displayOf, isCode, type PickListEntry } from 'Morlan/common/PickList';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { FieldMaps } from 'Morlan/common/validation/FieldMaps';
import type { DataRecord } from 'framework/data/DataRecord';
import { ChoiceField, type ChoiceFieldConfig, type Option } from 'framework/ui/ChoiceField';
import { formOf } from 'framework/ui/Field';
import { PickListPanel } from './PickListPanel';

export interface NestedSelectConfig extends Omit<ChoiceFieldConfig, 'options'> {
  /** The name of the list. */
  picklist?: string;
  /** The field whose value chooses among the entries of the top level, by their `FilterKey`. */
  filterBy?: string;
  /** False: `filterBy` is the name of a record and a path in it, else the name of a field. */
  filterByIsBaseline?: boolean;
  /** Has that field, where the form's own record doesn't: the items of a group are forms of their own. */
  inputRecord?: DataRecord;
  hideClearButton?: boolean;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    nestedselectlist: typeof NestedSelect;
  }
}

/** A field for a code from a pick list. Until the list is loaded, it keeps and shows whatever it is given. */
export class NestedSelect extends ChoiceField {
  static override readonly xtype: string = 'nestedselectlist';

  inputRecord: DataRecord | undefined;
  readonly #config: NestedSelectConfig;
  #panel: PickListPanel | undefined;

  constructor(config: NestedSelectConfig) {
    super({ displayField: 'Code', valueField: 'Code', cls: 'm-field-input-picklist', ...config });
    this.#config = config;
    this.inputRecord = config.inputRecord;
    this.input.ariaHasPopup = 'dialog';
  }

  get picklist(): string {
    return this.#config.picklist ?? '';
  }

  override showPicker(): void {
    // What is typed in the filter field has to be in the record by now.
    formOf(this)?.settle();
    this.#panel ??= this.own(this.#makePanel());
    this.#panel.open(this.label, this.#offered());
  }

  /** A choice that was about to be made belonged to the value before, perhaps to another record. */
  override setSilently(value: unknown): void {
    this.#panel?.hide();
    super.setSilently(value);
  }

  protected override get hasOptions(): boolean {
    return PickListUtil.isLoaded(this.picklist);
  }

  /** Takes an entry too: others may have the same code. */
  protected override findOption(value: unknown): Option | undefined {
    if (typeof value === 'object') return value ?? undefined;
    return isCode(value) && this.hasOptions ? PickListUtil.findEntry(this.picklist, this.valueField, value) : undefined;
  }

  protected override displayValue(value: unknown): string | undefined {
    if (this.selection) return displayOf(this.selection as PickListEntry, this.displayField);
    return String(value ?? '') || undefined;
  }

  #makePanel(): PickListPanel {
    const panel = new PickListPanel({
      id: this.id && `${this.id}_NSListPanel`,
      displayField: this.displayField,
      hideClearButton: this.#config.hideClearButton,
    });
    panel.on('pick', (_, entry) => this.#choose(entry));
    panel.on('hiddenchange', (_, hidden) => {
      this.input.ariaExpanded = String(!hidden);
    });
    return panel;
  }

  #choose(entry: PickListEntry | undefined): void {
    const wasEmpty = this.value === null;
    this.value = entry;
    const form = formOf(this);
    // A code that the list no longer has doesn't show. The record still has it, until its owner hears of this.
    if (form && !entry && wasEmpty && isCode(form.record?.data[this.name!])) form.fire('edit', form, this);
  }

  #offered(): readonly PickListEntry[] {
    const entries = PickListUtil.entriesOf(this.picklist);
    const key = this.#filterKey();
    return key ? entries.filter(({ FilterKey }) => FilterKey === key) : entries;
  }

  /** Empty where nothing is filtered. */
  #filterKey(): string {
    const { filterBy, filterByIsBaseline } = this.#config;
    if (!filterBy) return '';
    const record = this.inputRecord ?? formOf(this)?.record;
    const name = record && filterByIsBaseline === false ? fieldNameOf(record, filterBy) : filterBy;
    return String(ModelUtilities.getData(record, name) ?? '');
  }
}

function fieldNameOf(record: DataRecord, layoutPath: string): string | undefined {
  return FieldMaps.getFieldName(record, layoutPath.slice(layoutPath.indexOf('.') + 1), false);
}
