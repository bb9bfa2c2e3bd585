import { writtenValue } from 'Morlan/common/ModelUtilities';
import type { GroupItem } from 'Morlan/common/model/GroupItem';
import type { FieldName, RulePath } from 'Morlan/common/validation/fieldNames';
import type { RepeatingGroup } from 'Morlan/mobile/common/config/ConfigValues';
import { toItem } from 'Morlan/ux/configured/toItem';
import { keepNumbers } from 'Morlan/ux/keepNumbers';
import { markHostValidated } from 'Morlan/ux/markHostValidated';
import { NestedSelect } from 'Morlan/ux/NestedSelect';
import type { DataRecord } from 'framework/data/DataRecord';
import { Button } from 'framework/ui/Button';
import type { Field } from 'framework/ui/Field';
import { FormPanel, type FormPanelEvents } from 'framework/ui/FormPanel';
import type { Item } from 'framework/ui/factory';
import { componentOf } from 'framework/ui/registry';
import { showItemCounts } from './itemCounts';
import './Detail.css';

export interface DetailConfig {
  group: RepeatingGroup;
  /** The item, as the list below has it. */
  record: GroupItem;
  /** The item's place in that list. */
  index: number;
  /** The record of the form that the group belongs to. Its fields filter pick lists here, too. */
  formRecord: DataRecord;
}

export type DetailEvents<Self> = FormPanelEvents<Self> & {
  /** The item has another value in this field, which is written as messages carry it. */
  fieldchange: [detail: Self, path: RulePath, value: unknown];
  /** The items of a group in this item are to be shown. */
  opengroup: [detail: Self, name: FieldName, path: RulePath | undefined, items: unknown];
};

/** The form of one item of a repeating group. */
export class Detail extends FormPanel {
  declare readonly events: DetailEvents<this>;
  static override readonly xtype: string = 'rgdetail';

  readonly group: RepeatingGroup;
  readonly index: number;

  constructor({ group, record, index, formRecord }: DetailConfig) {
    super({ cls: 'm-rg-detail', items: (group.detail as Item[]).map(toItem), record });
    this.group = group;
    this.index = index;
    keepNumbers(this);
    markHostValidated(this, group.hostValidationFields);
    showItemCounts(this);
    for (const field of this.fields) if (field instanceof NestedSelect) field.inputRecord = formRecord;
    this.on('edit', (_, field) => this.#edited(field));
    this.on('tap', (_, { target }) => this.#tapped(target));
  }

  override recordChanged(record: DataRecord, changed: readonly string[]): void {
    super.recordChanged(record, changed);
    showItemCounts(this);
  }

  #edited({ name, value }: Field): void {
    const record = this.record as GroupItem | undefined;
    const definition = record?.type.fields.find((field) => field.name === name);
    if (!record || !definition) return;
    record.set(definition.name, value);
    this.fire('fieldchange', this, record.pathOf(definition.name)!, writtenValue(definition, value));
  }

  #tapped(target: Element): void {
    const button = componentOf(target);
    if (!(button instanceof Button) || button.disabled || !button.hasCls('md-rg')) return;
    this.settle();
    const { name = '' } = button;
    const record = this.record as GroupItem;
    this.fire('opengroup', this, name, record.pathOf(name), record.get(name));
  }
}
