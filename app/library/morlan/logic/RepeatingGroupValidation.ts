import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Engine } from 'Morlan/common/validation/Engine';
import { FieldMaps } from 'Morlan/common/validation/FieldMaps';
import type { FieldName, ItemFieldName, RulePath } from 'Morlan/common/validation/fieldNames';
import type { Messages } from 'Morlan/common/validation/RuleContext';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { Detail } from 'Morlan/ux/repeatinggroup/Detail';
import { type FormContext, Logic } from 'Morlan/ux/repeatinggroup/Logic';
import type { DataRecord } from 'framework/data/DataRecord';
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
    fieldvalidated: [formName: string, edited?: FieldName | ItemFieldName];
    /** All rules of the form have run, because a group has one more item, or one less. */
    formvalidated: [formName: string];
  };

  start(): void {
    Logic.on('activeViewChanged', (context) => {
      if (context) this.#showFindings(context);
    });
    Logic.on('fieldchange', (path, value, context) => this.#changeField(path, value, context));
    Logic.on('additem', (path, index, context, groupId) => this.#addItem(path, index, context, groupId));
    Logic.on('deleteitem', (path, index, context) => this.#deleteItem(path, index, context));
  }

  /** Checks what depends on a field in a group: in the items that are open, or in all of them. */
  validateRepeatingGroupRecord(
    context: FormContext,
    path: RulePath,
    validateAll = true,
    edited?: FieldName | ItemFieldName,
  ): void {
    const { record, recordName } = context;
    Logic.updateRGNavigator();
    record.edit(() => Engine.validateRGField(recordName, path, validateAll));
    this.fire('fieldvalidated', recordName, edited);
    this.#refresh(context);
  }

  #changeField(path: RulePath, value: unknown, context: FormContext): void {
    const { record } = context;
    Logic.updateRGNavigator();
    const name = nameOf(path);
    if ((ModelUtilities.getData(record, name) ?? null) === (value ?? null)) return;
    ModelUtilities.setData(record, name, value);
    this.validateRepeatingGroupRecord(context, path, false, name);
  }

  #addItem(path: RulePath, index: number, context: FormContext, groupId: string): void {
    Logic.updateRGNavigator();
    const item = ModelUtilities.getModelIfDefined(`Morlan.model.${groupId}Model`)?.create();
    const value = ModelUtilities.modelToJsonObject(item, ['id']);
    ModelUtilities.setData(context.record, `${groupNameOf(path)}[${index}]`, value);
    this.#revalidate(context);
  }

  #deleteItem(path: RulePath, index: number, context: FormContext): void {
    Logic.updateRGNavigator();
    const items = itemsAt(context.record, path);
    ModelUtilities.setData(context.record, groupNameOf(path), items.toSpliced(index, 1));
    this.#revalidate(context);
  }

  #revalidate(context: FormContext): void {
    const { record, recordName } = context;
    record.edit(() => Engine.revalidateRecord(recordName));
    this.fire('formvalidated', recordName);
    this.#refresh(context);
  }

  /** Rules may have written into any item, and so may those who heard of them. */
  #refresh(context: FormContext): void {
    // They have gone on to other items.
    Logic.updateRGNavigator();
    const pane = Logic.repeatingGroupPane;
    for (const { list, item } of pane?.levels ?? []) {
      if (!list.path) continue;
      readBack(list.itemStore, itemsAt(context.record, list.path));
      if (!item || list.itemStore.getAt(item.index)) continue;
      // Whatever was still entered there would bring back a part of the item.
      pane!.returnTo(list);
      break;
    }
    this.#showFindings(context);
  }

  /** What is the matter in the list or the item that shows. In a list an item is marked for anything inside it. */
  #showFindings({ recordName }: FormContext): void {
    const { list, item } = Logic.repeatingGroupPane?.levels.at(-1) ?? {};
    if (!list?.path) return;
    const { errors, warnings } = Engine.getValidationErrors(recordName) ?? { errors: NONE, warnings: NONE };
    const group = `${groupNameOf(list.path)}[`;
    if (!item) {
      const names = [...errors.keys(), ...warnings.keys()].filter((name) => name.startsWith(group));
      list.faultyItems = new Set(names.map((name) => Number.parseInt(name.slice(group.length), 10)));
      return;
    }
    const start = `${group}${item.index}].`;
    this.setFormErrors(item, [
      ...errorsIn(item, start, errors, 'error'),
      ...errorsIn(item, start, warnings, 'warning'),
    ]);
  }
})();

const NONE: Messages = new Map();

/** The messages whose names begin with the place of the item, each with the field of the item's form. */
function errorsIn(item: Detail, start: string, messages: Messages, kind: Mark['kind']): FieldError[] {
  const { fields } = item.record!.type;
  return Array.from(messages).flatMap(([fullName, [message = '']]) => {
    if (!fullName.startsWith(start)) return [];
    const place = fullName.slice(start.length);
    for (const { name, mapping = name } of fields) {
      if (place === mapping) return { name, message, kind, isInGroup: false };
      if (place.startsWith(`${mapping}.`) || place.startsWith(`${mapping}[`))
        return { name, message, kind, isInGroup: true };
    }
    Logger.warn(`Unable to set error indicator for: ${fullName}`);
    return [];
  });
}

/** The field at the items that are open. */
function nameOf(path: RulePath): FieldName | ItemFieldName | undefined {
  const [recordName = ''] = path.split('.', 1);
  return FieldMaps.getFieldName(recordName, path.slice(recordName.length + 1), false);
}

/** The group as a whole, also where one of its own items is open. */
const groupNameOf = (path: RulePath) => nameOf(path)?.replace(/\[\d+\]$/, '');

/** A server sends the only item of a group without a list around it. */
const itemsAt = (record: DataRecord, path: RulePath): readonly object[] =>
  [ModelUtilities.getData(record, groupNameOf(path)) || []].flat();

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
