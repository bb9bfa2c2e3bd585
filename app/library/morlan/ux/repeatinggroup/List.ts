import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { type GroupItem, NO_KEY } from 'Morlan/common/model/GroupItem';
import type { RulePath } from 'Morlan/common/validation/fieldNames';
import type { RepeatingGroup } from 'Morlan/mobile/common/config/ConfigValues';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { templateOf } from 'Morlan/ux/configured/templates';
import type { DataRecord } from 'framework/data/DataRecord';
import { elementsOf, unwrap } from 'framework/data/fields';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import type { Template } from 'framework/ui/Component';
import { type ListEvents as RowEvents, List as Rows } from 'framework/ui/List';
import { html, type Markup } from 'framework/ui/markup';
import type { Tap } from 'framework/ui/taps';
import { isStillNew, rememberNew } from './newItems';
import './List.css';

export interface ListConfig {
  group: RepeatingGroup;
  /** The items, or the only one. */
  data: unknown;
  /** Where rules find the group, in a form that is filled in. */
  path?: RulePath;
  /** Nothing can be filled in, neither here nor in the items. */
  readOnly?: boolean;
}

export type ListEvents<Self> = RowEvents<Self> & {
  additem: [list: Self, index: number];
  deleteitem: [list: Self, index: number];
};

/** Items that nobody fills in have no layout, and are shown as they came. */
const shownItem = new RecordType({ name: 'Morlan.model.ShownItem', idField: NO_KEY });

const unwrapAll = (item: object) =>
  Object.fromEntries(Object.entries(item).map(([name, value]) => [name, unwrap(value)]));

/** The items of a repeating group. It has copies of them: what the form's record holds goes to the server as it is. */
export class List extends Rows {
  declare readonly events: ListEvents<this>;
  static override readonly xtype: string = 'rglist';

  /** The copies. */
  readonly itemStore: Store;
  readonly group: RepeatingGroup;
  readonly path: RulePath | undefined;
  readonly readOnly: boolean;
  /** Items can be added and deleted. */
  readonly isOpenEnded: boolean;

  readonly #drawHeader: Template;
  readonly #markedForDelete = new WeakSet<DataRecord>();
  #faulty: readonly DataRecord[] = [];

  constructor({ group, data, path, readOnly = true }: ListConfig) {
    const type = readOnly ? shownItem : itemTypeOf(group.name);
    const isOpenEnded = !readOnly && !group.readOnly && !!type;
    super({
      itemId: 'rgList',
      cls: 'm-rg-list',
      selectable: false,
      disclosure: isOpenEnded,
      emptyText: text('NothingEntered'),
    });
    this.group = group;
    this.path = path;
    this.readOnly = readOnly;
    this.isOpenEnded = isOpenEnded;
    this.#drawHeader = templateOf(group.header);
    this.rowTemplate = (item, record) => this.#drawRow(item, record);
    const store = new Store({ type });
    this.itemStore = store;
    if (type)
      store.add(elementsOf(data).map((item) => type.read(structuredClone(readOnly ? unwrapAll(item) : { ...item }))));
    this.store = store;
    this.on('disclose', (_, record, _row, tap) => this.#toggleMark(record, tap));
    this.on('buttontap', (_, button, record, _tap) => {
      if (button.matches('.m-rg-delete')) this.deleteRepeatingGroupItem(record);
    });
  }

  /** The group has as many items as it may have. An empty one always takes the first. */
  get isFull(): boolean {
    const { records } = this.itemStore;
    const limit = Number.parseInt(String((records[0] as GroupItem | undefined)?.maxCount), 10);
    return limit >= 0 && records.length >= limit;
  }

  /** The items in which something has to be put right, by their places. */
  set faultyItems(indexes: Iterable<number>) {
    const before = this.#faulty;
    this.#faulty = [...indexes].map((index) => this.itemStore.getAt(index)).filter((record) => !!record);
    for (const record of new Set([...before, ...this.#faulty])) this.redraw(record);
  }

  addRepeatingGroupItem(): void {
    const [item] = this.itemStore.add({});
    this.fire('additem', this, this.itemStore.records.length - 1);
    rememberNew(item!);
    this.redraw(item);
  }

  deleteRepeatingGroupItem(record: DataRecord): void {
    const index = this.itemStore.indexOf(record);
    if (index < 0) return;
    this.itemStore.remove(record);
    this.fire('deleteitem', this, index);
  }

  /** An item that is marked can be deleted with a second tap. */
  #toggleMark(record: DataRecord, tap: Tap): void {
    tap.stop();
    if (!this.#markedForDelete.delete(record)) this.#markedForDelete.add(record);
    this.redraw(record);
  }

  #drawRow(item: unknown, record: DataRecord): Markup {
    const isFaulty = this.#faulty.includes(record);
    const isMarked = this.#markedForDelete.has(record);
    const header = this.isOpenEnded && isStillNew(record) ? text('TapToFillIn') : this.#drawHeader(item);
    return html`<div class="m-rg-row${isFaulty && ' m-val-error'}${isMarked && ' m-rg-marked'}"><div
      class="m-val-rg-error-indicator"></div><div class="m-rg-header">${header}</div>${
        isMarked &&
        html`<button type="button" class="ui-button ui-button-usual m-rg-delete">${text('ButtonDelete')}</button>`
      }</div>`;
  }
}

function itemTypeOf(groupName: string): RecordType | undefined {
  const name = `Morlan.model.${groupName}Model`;
  const type = ModelUtilities.getModelIfDefined(name);
  if (!type) Logger.error(`Unable to get model: ${name}`);
  return type;
}
