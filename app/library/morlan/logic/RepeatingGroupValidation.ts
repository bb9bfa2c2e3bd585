import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Engine } from 'Morlan/common/validation/Engine';
import { FieldMaps } from 'Morlan/common/validation/FieldMaps';
import type { FieldName, ItemFieldName, RulePath } from 'Morlan/common/validation/fieldNames';
import type { Messages } from 'Morlan/common/validation/RuleContext';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { Detail } from 'Morlan/ux/repeatinggroup/Detail';
import { Logic } from 'Morlan/ux/repeatinggroup/Logic';
import type { DataRecord } from 'framework/data/DataRecord';
import { elementsOf } from 'framework/data/fields';
import type { Store } from 'framework/data/Store';
import type { Mark } from 'framework/ui/marking';
import { type FieldError, ValidationBase } from './ValidationBase';

/**
 * Writes what is edited in the items of a form's groups into the form's record, has the rules check it, and brings what
 * they have changed and found back to the items on the screen.
 */
export const RepeatingGroupValidation = new (class RepeatingGroupValidation extends ValidationBase {
  declare readonly events: {
    /** The rules of a field in a group have run, after an edit of that field if it is named. */
    fieldvalidated: [form: InputForm, edited?: FieldName | ItemFieldName];
    /** All rules of the form have run, because this group has one more item, or one less. */
    formvalidated: [form: InputForm, group: FieldName | ItemFieldName];
  };

  start(): void {
    Logic.on('activeViewChanged', (form) => {
      if (form?.record) this.#showFindings(form.record);
    });
    Logic.on('fieldchange', (path, value, form) => this.#changeField(path, value, form));
    Logic.on('additem', (path, index, form, groupId) => this.#addItem(path, index, form, groupId));
    Logic.on('deleteitem', (path, index, form) => this.#deleteItem(path, index, form));
  }

  /** Checks what depends on a field in a group: in the items that are open, or in all of them. */
  validateRepeatingGroupRecord(
    form: InputForm,
    path: RulePath,
    validateAll = true,
    edited?: FieldName | ItemFieldName,
  ): void {
    const record = form.record!;
    record.edit(() => Engine.validateRGField(record, path, validateAll, form.relatedRecords));
    this.fire('fieldvalidated', form, edited);
    this.#refresh(record);
  }

  #changeField(path: RulePath, value: unknown, form: InputForm): void {
    const { record } = form;
    const name = record && nameOf(record, path);
    if ((ModelUtilities.getData(record, name) ?? null) === (value ?? null)) return;
    if (!form.change(() => ModelUtilities.setData(record, name, value))) return;
    this.validateRepeatingGroupRecord(form, path, false, name);
  }

  #addItem(path: RulePath, index: number, form: InputForm, groupId: string): void {
    const item = ModelUtilities.getModelIfDefined(`Morlan.model.${groupId}Model`)?.create();
    const value = ModelUtilities.modelToJsonObject(item, ['id']);
    this.#changeGroup(form, path, (record, name) => ModelUtilities.setData(record, `${name}[${index}]`, value));
  }

  #deleteItem(path: RulePath, index: number, form: InputForm): void {
    this.#changeGroup(form, path, (record, name) => {
      ModelUtilities.setData(record, name, itemsAt(record, path).toSpliced(index, 1));
    });
  }

  #changeGroup(form: InputForm, path: RulePath, change: (record: DataRecord, name: string) => void): void {
    const { record } = form;
    const name = record && groupNameOf(record, path);
    if (!name || !form.change(() => change(record, name))) return;
    record.edit(() => Engine.revalidateRecord(record, form.relatedRecords));
    this.fire('formvalidated', form, name);
    this.#refresh(record);
  }

  /** Rules may have written into any item, and so may those who heard of them. */
  #refresh(record: DataRecord): void {
    const pane = Logic.repeatingGroupPane;
    if (pane?.record !== record) return;
    for (const { list, item } of pane.levels) {
      if (!list.path) continue;
      readBack(list.itemStore, itemsAt(record, list.path));
      if (!item || list.itemStore.getAt(item.index)) continue;
      // Whatever was still entered there would bring back a part of the item.
      pane.returnTo(list);
      break;
    }
    this.#showFindings(record);
  }

  /** What is the matter in the list or the item that shows. In a list an item is marked for anything inside it. */
  #showFindings(record: DataRecord): void {
    const { list, item } = Logic.repeatingGroupPane?.levels.at(-1) ?? {};
    if (!list?.path) return;
    const { errors, warnings } = Engine.getValidationErrors(record);
    const group = `${groupNameOf(record, list.path)}[`;
    if (!item) {
      const names = [...errors.keys(), ...warnings.keys()].filter((name) => name.startsWith(group));
      list.faultyItems = new Set(names.map((name) => Number.parseInt(name.slice(group.length), 10)));
      return;
    }
    const start = `${group}${item.index}].`;
    this.setFormErrors(item, [
      ...errorsIn(record, item, start, errors, 'error'),
      ...errorsIn(record, item, start, warnings, 'warning'),
    ]);
  }
})();

/** The messages whose names begin with the place of the item, each with the field of the item's form. */
function errorsIn(
  record: DataRecord,
  item: Detail,
  start: string,
  messages: Messages,
  kind: Mark['kind'],
): FieldError[] {
  const { fields } = item.record!.type;
  return Array.from(messages).flatMap(([fullName, [message = '']]) => {
    if (!fullName.startsWith(start)) return [];
    const place = fullName.slice(start.length);
    for (const { name, mapping = name } of fields) {
      if (place === mapping) return { name, message, kind, isInGroup: false };
      if (!place.startsWith(`${mapping}.`) && !place.startsWith(`${mapping}[`)) continue;
      const inner = fullName.slice(0, fullName.indexOf(']', start.length) + 1);
      return { name, message, kind, isInGroup: !!ModelUtilities.getData(record, inner) };
    }
    Logger.warn(`Unable to set error indicator for: ${fullName}`);
    return [];
  });
}

/** The field at the items that are open. */
function nameOf(record: DataRecord, path: RulePath): FieldName | ItemFieldName | undefined {
  return FieldMaps.getFieldName(record, path.slice(path.indexOf('.') + 1), false);
}

/** The group as a whole, also where one of its own items is open. */
const groupNameOf = (record: DataRecord, path: RulePath) => nameOf(record, path)?.replace(/\[\d+\]$/, '');

const itemsAt = (record: DataRecord, path: RulePath): readonly object[] =>
  elementsOf(ModelUtilities.getData(record, groupNameOf(record, path)));

/** Brings the copies of a group's items up to date. Rules may have added items, or removed some. */
function readBack(copies: Store, items: readonly object[]): void {
  for (const [index, item] of items.entries()) {
    const fresh = copies.type!.read(structuredClone({ ...item }));
    const copy = copies.getAt(index);
    if (copy) update(copy, fresh);
    else copies.add(fresh);
  }
  copies.remove(copies.records.slice(items.length));
}

/** A nested group is another object each time, but seldom another value. */
function update(copy: DataRecord, { data }: DataRecord): void {
  const changed = copy.type.fields.filter(({ name }) => JSON.stringify(copy.data[name]) !== JSON.stringify(data[name]));
  copy.set(Object.fromEntries(changed.map(({ name }) => [name, data[name]])));
}
