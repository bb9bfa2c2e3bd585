import { DataRecord } from 'framework/data/DataRecord';
import { followRecords } from 'framework/data/followRecords';
import type { RecordGroup, StoreBase } from 'framework/data/StoreBase';
import type { Release } from 'framework/events/Observable';
import { Component, type ComponentConfig, type ComponentEvents } from './Component';
import { idOf } from './idOf';
import { html, type Markup, showText } from './markup';
import { Paging } from './Paging';
import { recognizePulls } from './pulls';
import { RowWindow } from './RowWindow';
import type { Tap } from './taps';
import { slideTime } from './transitions';
import './List.css';

/** A group stands for its header. */
type Entry = DataRecord | RecordGroup;

/** Draws a row from the values of its record. */
export type RowTemplate = (data: any, record: DataRecord) => Markup;

export interface ListConfig extends ComponentConfig {
  store?: StoreBase<any>;
  rowTemplate?: RowTemplate;
  /** What stands in place of the rows while there are none. */
  emptyText?: string;
  /** Shows the groups of the store, each under a header with its size. */
  grouped?: boolean;
  /** The header of the topmost group stays in view, unless this is false. */
  pinHeaders?: boolean;
  /** A tap selects its row, unless this is false. */
  selectable?: boolean;
  /** Ends each row in an arrow with a tap of its own. */
  disclosure?: boolean;
  /** Fires `latestfetched` when the top of the list is pulled down. */
  pullRefresh?: boolean;
  /** Ends the list in a button with this text, for as long as the store has another page. */
  loadMoreText?: string;
  /** Loads the next page when the end is reached, too. */
  autoPaging?: boolean;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    list: typeof List;
  }
}

export type ListEvents<Self, Data extends object = any> = ComponentEvents<Self> & {
  /** A tap on a row, but on none of its buttons, once the row is selected. */
  itemtap: [list: Self, index: number, element: HTMLElement, record: DataRecord<Data>, tap: Tap];
  buttontap: [list: Self, button: HTMLElement, record: DataRecord<Data>, tap: Tap];
  /** A tap on the arrow of a row. It counts as a tap on the row too, unless it is stopped. */
  disclose: [list: Self, record: DataRecord<Data>, element: HTMLElement, tap: Tap];
  select: [list: Self, record: DataRecord<Data>];
  selectionchange: [list: Self, records: readonly DataRecord<Data>[]];
  latestfetched: [list: Self];
};

export type ListRoles = Record<'list' | 'row' | 'cell', string>;

const HEIGHT = { row: 72, header: 36 };
const HIGHLIGHT_TIME = 1000;

const EXITS = {
  fade: { keyframes: { opacity: [1, 0] }, time: () => 1000 },
  slide: { keyframes: { translate: ['0 0', '-100% 0'] }, time: slideTime },
};

/** Which row a key leads to. */
const MOVES: { [key: string]: (index: number, last: number) => number } = {
  ArrowDown: (index, last) => Math.min(index + 1, last),
  ArrowUp: (index) => Math.max(index - 1, 0),
  Home: () => 0,
  End: (_, last) => last,
};

/** What in the row a key taps. */
const PRESSED: { [key: string]: string } = { Enter: '.ui-current', ArrowRight: '.ui-current > .ui-list-arrow' };

let keys = 0;
const keyOfRecord = new WeakMap<DataRecord, number>();

function keyOf(entry: Entry): string | number {
  if (!(entry instanceof DataRecord)) return entry.key;
  let key = keyOfRecord.get(entry);
  if (key === undefined) {
    key = ++keys;
    keyOfRecord.set(entry, key);
  }
  return key;
}

/** Shows the records of a store or view, a row each, and follows it. Only rows in view have elements. */
export class List<Data extends object = any> extends Component {
  declare readonly events: ListEvents<this, Data>;
  static override readonly xtype: string = 'list';

  readonly #config: ListConfig;
  readonly #body = makePart('ui-list-rows');
  readonly #empty = makePart('ui-list-empty');
  readonly #paging: Paging;
  readonly #rows: RowWindow<Entry>;
  /** The markup that each row shows. */
  readonly #markup = new WeakMap<HTMLElement, string>();
  #store: StoreBase<Data> | undefined;
  #releases: Release[] = [];
  #rowTemplate: RowTemplate;
  #grouped: boolean;
  #selected: DataRecord<Data> | undefined;
  /** The row that keys act on. */
  #current: DataRecord | undefined;

  constructor(config: ListConfig = {}) {
    super(config);
    this.#config = config;
    this.#rowTemplate = config.rowTemplate ?? (() => html``);
    this.#grouped = !!config.grouped;
    this.element.classList.add('ui-list', 'ui-scroll', 'ui-scroll-vertical');
    this.#paging = new Paging(config.loadMoreText);
    this.element.append(this.#body, this.#empty, this.#paging.button);
    this.#body.role = this.roles.list;
    this.#body.tabIndex = 0;
    this.emptyText = config.emptyText ?? '';
    this.#rows = new RowWindow<Entry>(this.element, this.#body, {
      keyOf,
      make: (entry) => this.#makeRow(entry),
      update: (row, entry) => this.#updateRow(row, entry),
      estimate: (entry) => (entry instanceof DataRecord ? HEIGHT.row : HEIGHT.header),
      isPinned: (entry) => config.pinHeaders !== false && !(entry instanceof DataRecord),
    });
    if (config.store) this.store = config.store;
    else this.#follow();

    this.on('tap', (_, tap) => this.#onTap(tap));
    this.#body.addEventListener('keydown', (event) => this.#onKey(event));
    if (config.pullRefresh) recognizePulls(this.element, () => this.fire('latestfetched', this));
    if (config.autoPaging) this.#paging.loadAtEndOf(this.element);
  }

  get store(): StoreBase<Data> | undefined {
    return this.#store;
  }
  set store(store: StoreBase<Data> | undefined) {
    if (store === this.#store || this.isDestroyed) return;
    for (const release of this.#releases) release();
    this.#store = store;
    this.#current = undefined;
    this.#releases = store
      ? [
          followRecords(store, () => this.#follow()),
          store.on('update', (_, record) => this.#rows.update(record)),
          store.on('beforeload', () => this.#paging.follow(store)),
          store.on('load', () => this.#paging.follow(store)),
        ]
      : [];
    this.#rows.scrollToTop();
    this.#follow();
  }

  get rowTemplate(): RowTemplate {
    return this.#rowTemplate;
  }
  set rowTemplate(template: RowTemplate) {
    this.#rowTemplate = template;
    this.redraw();
  }

  get grouped(): boolean {
    return this.#grouped;
  }
  set grouped(grouped: boolean) {
    this.#grouped = grouped;
    this.#follow();
  }

  set emptyText(text: string) {
    showText(this.#empty, text);
  }

  /** Draws one row anew, or all, after a change of something that only their template looks at. */
  redraw(record?: DataRecord): void {
    this.#rows.update(record);
  }

  /** The element of a row, which exists while the row is in view or near it. */
  rowOf(record: DataRecord): HTMLElement | undefined {
    return this.#rows.elementOf(record);
  }

  get selected(): DataRecord<Data> | undefined {
    return this.#selected;
  }
  /** A record without a row changes nothing. */
  set selected(record: DataRecord<Data> | undefined) {
    const previous = this.#selected;
    this.selectSilently(record);
    if (this.#selected === previous) return;
    if (record) this.fire('select', this, record);
    // A listener that has selected something else, or removed the record, has had that told already.
    if (this.#selected === record) this.fire('selectionchange', this, record ? [record] : []);
  }

  /** Selects a row, or none, and tells nobody. */
  selectSilently(record: DataRecord<Data> | undefined): void {
    if (record && !this.#isSelectable(record)) return;
    const previous = this.#selected;
    this.#selected = record;
    if (previous) this.#rows.update(previous);
    if (record) this.#rows.update(record);
  }

  /** The height of the header over the record's row: the offset at which `scrollToSelected` leaves it in view. */
  getGroupOffset(record: DataRecord): number {
    const group = this.#groups.find(({ records }) => records.includes(record));
    return group ? (this.#rows.elementOf(group)?.offsetHeight ?? HEIGHT.header) : 0;
  }

  /** Also while the list can't be seen. */
  scrollToTop(): void {
    this.#rows.scrollToTop();
  }

  /** Scrolls no further than it takes to see the whole row. */
  bringIntoView(record: DataRecord): void {
    this.#rows.scrollTo(record, { margin: this.#coveredOver(record), onlyIntoView: true });
  }

  /** Scrolls a row to the top, or as far below it as the offset says. */
  scrollToSelected(record: DataRecord, offset = this.#coveredOver(record)): void {
    this.#rows.scrollTo(record, { margin: offset });
  }

  /** Brings a row into view and gives it a style class for a second. */
  highlight(record: DataRecord, cls: string): void {
    this.bringIntoView(record);
    const row = this.rowOf(record);
    row?.classList.add(cls);
    setTimeout(() => row?.classList.remove(cls), HIGHLIGHT_TIME);
  }

  /** Lets a row go out of sight. Fulfilled when it is gone; its record is then the caller's to remove. */
  async playExit(record: DataRecord, exit: keyof typeof EXITS): Promise<void> {
    const row = this.rowOf(record);
    if (!row) return;
    const { keyframes, time } = EXITS[exit];
    const duration = time();
    const animation = row.animate(keyframes, { duration, fill: 'forwards' });
    await new Promise((done) => setTimeout(done, duration));
    animation.cancel();
  }

  override initialize(): void {
    super.initialize();
    this.#rows.resume();
  }

  override destroy(): void {
    for (const release of this.#releases) release();
    this.#rows.destroy();
    super.destroy();
  }

  /** Gives it the keys. */
  focus(): void {
    this.#body.focus();
  }

  /** What its parts are to a screen reader. */
  protected get roles(): ListRoles {
    return { list: 'grid', row: 'row', cell: 'gridcell' };
  }

  get #records(): readonly DataRecord[] {
    return this.#store?.records ?? [];
  }

  get #groups(): readonly RecordGroup[] {
    return (this.#grouped && this.#store?.groups) || [];
  }

  #follow(): void {
    if (this.isDestroyed) return;
    const records = this.#records;
    const groups = this.#groups;
    this.#rows.entries = groups.length ? groups.flatMap((group) => [group, ...group.records]) : records;
    this.#empty.hidden = records.length > 0;
    this.#paging.follow(this.#store);
    if (this.#selected && !records.includes(this.#selected)) this.selected = undefined;
  }

  #makeRow(entry: Entry): HTMLElement {
    const isRow = entry instanceof DataRecord;
    const row = makePart(isRow ? 'ui-list-row' : 'ui-list-header', this.roles.row);
    row.append(makePart('ui-list-cell', isRow ? this.roles.cell : 'rowheader'));
    if (isRow && this.#config.disclosure) row.append(makePart('ui-list-arrow'));
    return row;
  }

  #updateRow(row: HTMLElement, entry: Entry): void {
    const isRow = entry instanceof DataRecord;
    const { source } = isRow ? this.drawWith(() => this.#rowTemplate(entry.data, entry)) : drawHeader(entry);
    // A tap that has begun in a row must find the same elements when it ends.
    if (source !== this.#markup.get(row)) {
      row.firstElementChild!.innerHTML = source;
      this.#markup.set(row, source);
    }
    if (isRow && this.#config.selectable !== false) row.ariaSelected = String(entry === this.#selected);
    row.classList.toggle('ui-current', entry === this.#current);
    if (entry === this.#current) this.#body.setAttribute('aria-activedescendant', idOf(row));
  }

  #isSelectable(record: DataRecord): boolean {
    return this.#config.selectable !== false && this.#records.includes(record);
  }

  #onTap(tap: Tap): void {
    const row = tap.target.closest<HTMLElement>('.ui-list-row');
    const button = tap.target.closest('button');
    if (!row) return;
    const record = this.#rows.entryOf(row) as DataRecord;
    this.#setCurrent(record);
    this.selected = record;
    if (button) {
      this.fire('buttontap', this, button, record, tap);
      return;
    }
    if (tap.target.matches('.ui-list-arrow')) this.fire('disclose', this, record, row, tap);
    const index = this.#records.indexOf(record);
    if (!tap.stopped && index >= 0) this.fire('itemtap', this, index, row, record, tap);
  }

  #onKey(event: KeyboardEvent): void {
    const records = this.#records;
    const from = this.#current ?? this.#selected;
    const move = MOVES[event.key];
    const pressed = PRESSED[event.key];
    if (event.target !== this.#body || !records.length || !(move || (from && pressed))) return;
    event.preventDefault();
    const record = move ? records[move(from ? records.indexOf(from) : -1, records.length - 1)]! : from!;
    this.#setCurrent(record);
    this.bringIntoView(record);
    if (pressed) this.#body.querySelector<HTMLElement>(pressed)?.click();
  }

  #setCurrent(record: DataRecord): void {
    const previous = this.#current;
    this.#current = record;
    if (previous) this.#rows.update(previous);
    this.#rows.update(record);
  }

  /** How much of the top a pinned header covers when the row stands there. */
  #coveredOver(record: DataRecord): number {
    return this.#config.pinHeaders === false ? 0 : this.getGroupOffset(record);
  }
}

function drawHeader({ key, records }: RecordGroup): Markup {
  return html`${key}<span class="ui-list-count">${records.length}</span>`;
}

function makePart(cls: string, role?: string): HTMLElement {
  const part = document.createElement('div');
  part.className = cls;
  if (role) part.role = role;
  return part;
}
