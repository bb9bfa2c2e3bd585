import type { DataRecord, RecordHolder } from 'framework/data/DataRecord';
import { Observable } from 'framework/events/Observable';
import { logFailure } from 'platform/log';
import type { ButtonConfig } from './Button';
import type { Container } from './Container';
import { unwatch, visibilityChanged, WATCHED, watch } from './frames';
import { followParents, type Layer, sink } from './layers';
import { html, type Markup, showText } from './markup';
import { enter, leave } from './registry';
import type { Tap } from './taps';
import { deliver, isWired } from './wiring';
import './Component.css';

/** Pixels as a number, or any CSS length such as `70%`. */
export type Size = number | string;
export type Side = 'top' | 'bottom' | 'left' | 'right';
/** Draws the data of a component, or the members of its record, as markup. */
export type Template<Data = any> = (data: Data) => Markup;

export interface ComponentConfig {
  /** Unique in the whole application. */
  id?: string;
  /** Unique among the items of its container. */
  itemId?: string;
  /** What it shows or opens: the name of a field of its form's record. Selectors find it by `[name=…]`. */
  name?: string;
  /** Style classes, separated by blanks. */
  cls?: string;
  hidden?: boolean;
  disabled?: boolean;
  width?: Size;
  height?: Size;
  minWidth?: Size;
  minHeight?: Size;
  maxWidth?: Size;
  maxHeight?: Size;
  margin?: Size;
  padding?: Size;
  /** The share of what its box has left. */
  flex?: number;
  top?: Size;
  right?: Size;
  bottom?: Size;
  left?: Size;
  /** The side of the container that the component is docked to; its body takes the rest. */
  docked?: Side;
  /** The layer over the screen that the component floats in, whatever container it belongs to. */
  layer?: Layer;
  /** What its tab shows while it is a card of a tab panel. */
  tab?: ButtonConfig;
  template?: Template;
  data?: unknown;
  record?: DataRecord;
}

export type ComponentEvents<Self> = {
  /** Once, when the component first stands in the running application, its whole tree around it. */
  initialize: [component: Self];
  /** Each time it has become really visible, after the frame that shows it. */
  painted: [component: Self];
  /** It is no longer hidden, or became the card that shows. */
  show: [component: Self];
  hide: [component: Self];
  hiddenchange: [component: Self, hidden: boolean];
  /** It became the active item of its container, or ceased to be. */
  activate: [component: Self];
  deactivate: [component: Self];
  resize: [component: Self, width: number, height: number];
  /** A tap on it or on something in it, unless a component further in has stopped it. */
  tap: [component: Self, tap: Tap];
  destroy: [component: Self];
};

const BOX_SETTINGS = [
  'width',
  'height',
  'minWidth',
  'minHeight',
  'maxWidth',
  'maxHeight',
  'margin',
  'padding',
  'top',
  'right',
  'bottom',
  'left',
] as const;

export function toLength(size: Size): string {
  return typeof size === 'number' ? `${size}px` : size;
}

/**
 * Something on the screen that lives long: created once, then found, shown, hidden and moved. It owns one
 * element. What a property says has happened on the page before the next line runs.
 */
export class Component extends Observable implements RecordHolder {
  declare readonly events: ComponentEvents<this>;

  /** The name that items, the factory and selectors know this kind by. */
  static readonly xtype: string = 'component';

  readonly element: HTMLElement;
  readonly id: string | undefined;
  readonly itemId: string | undefined;
  readonly name: string | undefined;
  readonly layer: Layer | undefined;
  readonly tab: ButtonConfig | undefined;
  parent: Container | undefined;
  isDestroyed = false;

  #hidden = false;
  #disabled = false;
  #docked: Side | undefined;
  #initialized = false;
  #template: Template | undefined;
  #data: unknown;
  #record: DataRecord | undefined;

  constructor(config: ComponentConfig = {}) {
    super();
    this.element = this.createElement();
    this.id = config.id;
    this.itemId = config.itemId;
    this.name = config.name;
    this.layer = config.layer;
    this.tab = config.tab;
    if (config.id) this.element.id = config.id;
    if (config.itemId) this.element.dataset.itemId = config.itemId;
    if (config.cls) this.addCls(config.cls);
    for (const name of BOX_SETTINGS) {
      const size = config[name];
      if (size !== undefined) this.element.style[name] = toLength(size);
    }
    if (config.flex !== undefined) this.flex = config.flex;
    if (config.hidden) {
      this.#hidden = true;
      this.element.hidden = true;
    }
    if (config.disabled) this.disabled = true;
    this.#docked = config.docked;
    this.#template = config.template;
    this.#data = config.data;
    if (config.record) this.record = config.record;
    else if (config.template) this.#draw();
    enter(this);
  }

  /** The element of this kind of component. */
  protected createElement(): HTMLElement {
    return document.createElement('div');
  }

  /** Where the template draws. */
  protected get contentElement(): HTMLElement {
    return this.element;
  }

  /** What belongs to the component. */
  get parts(): readonly Component[] {
    return [];
  }

  get xtype(): string {
    return (this.constructor as typeof Component).xtype;
  }

  /** Is it of this kind, or of one that is built on it? */
  isType(xtype: string): boolean {
    for (let type = this.constructor as typeof Component; type.xtype; type = Object.getPrototypeOf(type)) {
      if (type.xtype === xtype) return true;
    }
    return false;
  }

  addCls(names: string): void {
    this.element.classList.add(...names.split(' ').filter(Boolean));
  }

  removeCls(names: string): void {
    this.element.classList.remove(...names.split(' ').filter(Boolean));
  }

  hasCls(name: string): boolean {
    return this.element.classList.contains(name);
  }

  toggleCls(name: string, on?: boolean): void {
    this.element.classList.toggle(name, on);
  }

  /** Hidden by itself. A card that only waits behind another isn't; `isVisible` looks at everything. */
  get hidden(): boolean {
    return this.#hidden;
  }
  set hidden(hidden: boolean) {
    if (hidden === this.#hidden || this.isDestroyed) return;
    this.#hidden = hidden;
    this.element.hidden = hidden;
    followParents();
    this.fire('hiddenchange', this, hidden);
    if (!this.parent?.holdsBack(this)) this.fire(hidden ? 'hide' : 'show', this);
    visibilityChanged();
  }

  show(): void {
    this.hidden = false;
  }

  hide(): void {
    this.hidden = true;
  }

  /** It stands in the running application, and neither it nor anything around it is hidden or waits behind a card. */
  get isVisible(): boolean {
    return !this.#hidden && !!this.parent?.isVisible && !this.parent.holdsBack(this);
  }

  get disabled(): boolean {
    return this.#disabled;
  }
  set disabled(disabled: boolean) {
    this.#disabled = disabled;
    this.element.classList.toggle('ui-disabled', disabled);
    this.applyDisabled(disabled);
  }

  /** Makes the element deaf to the user, or hear again. */
  protected applyDisabled(disabled: boolean): void {
    this.element.inert = disabled;
  }

  get width(): number {
    return this.element.offsetWidth;
  }
  set width(width: Size | undefined) {
    this.element.style.width = width === undefined ? '' : toLength(width);
  }

  get height(): number {
    return this.element.offsetHeight;
  }
  set height(height: Size | undefined) {
    this.element.style.height = height === undefined ? '' : toLength(height);
  }

  set flex(share: number | undefined) {
    this.element.style.flex = share === undefined ? '' : `${share} ${share} 0`;
  }

  get docked(): Side | undefined {
    return this.#docked;
  }
  set docked(side: Side | undefined) {
    this.#docked = side;
    this.parent?.placeItem(this);
  }

  get template(): Template | undefined {
    return this.#template;
  }
  set template(template: Template | undefined) {
    this.#template = template;
    this.#draw();
  }

  get data(): unknown {
    return this.#data;
  }
  set data(data: unknown) {
    this.#data = data;
    this.#draw();
  }

  /** The record that the template draws, anew at each change. */
  get record(): DataRecord | undefined {
    return this.#record;
  }
  set record(record: DataRecord | undefined) {
    if (this.isDestroyed) return;
    if (this.#record !== record) {
      this.#record?.leave(this);
      this.#record = record;
      record?.join(this);
    }
    this.#draw();
  }

  recordChanged(_record: DataRecord, _changed: readonly string[]): void {
    this.#draw();
  }

  recordReleased(record: DataRecord): void {
    if (this.#record === record) this.record = undefined;
  }

  /** Shows a text, or markup of our own, as the component's content. */
  setContent(content: string | Markup | undefined): void {
    showText(this.contentElement, content);
  }

  /** Asks a template for its markup. One that fails is logged and draws nothing. */
  protected drawWith(template: () => Markup): Markup {
    try {
      return template();
    } catch (failure) {
      logFailure(`${this.className}.template`, failure);
      return html``;
    }
  }

  #draw(): void {
    const template = this.#template;
    if (!template || this.isDestroyed) return;
    const data = this.#record ? this.#record.data : this.#data;
    this.setContent(data === undefined ? undefined : this.drawWith(() => template(data)));
  }

  protected override afterListen(name: string): void {
    watch(this, name);
  }

  protected override afterDispatch(name: string, payload: readonly unknown[]): void {
    if (!this.isDestroyed || name === 'destroy') deliver(this, name, payload);
  }

  /** Called once all its constructors have run, and again whenever it is put into a container. */
  built(): void {}

  /** Called after each frame while somebody waits for the painting of the component. */
  painted(anew: boolean): void {
    if (anew) this.fire('painted', this);
    else this.fireOnce('painted', this);
  }

  /** Called by the container once the component stands in the running application. */
  initialize(): void {
    if (this.#initialized) return;
    this.#initialized = true;
    for (const name of WATCHED) if (isWired(this, name)) watch(this, name);
    this.fire('initialize', this);
  }

  /** Ends it for good: it leaves its container, the page and every look-up, and nobody hears of it again. */
  destroy(): void {
    if (this.isDestroyed) return;
    this.isDestroyed = true;
    this.fire('destroy', this);
    this.clearListeners();
    this.parent?.remove(this);
    this.parent = undefined;
    this.#record?.leave(this);
    this.#record = undefined;
    this.element.remove();
    leave(this);
    sink(this);
    unwatch(this);
  }
}
