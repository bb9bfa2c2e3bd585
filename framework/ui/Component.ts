import type { DataRecord, RecordHolder } from 'framework/data/DataRecord';
import { Observable, type Release } from 'framework/events/Observable';
import { logFailure } from 'platform/log';
import type { ButtonConfig } from './Button';
import { unwatch, WATCHED, watch } from './frames';
import type { Selected, Selecting } from './ids';
import { float, type Layer, screenChanged, sink } from './layers';
import { html, type Markup, showText } from './markup';
import { takeOut } from './move';
import { enter, findInside, leave } from './registry';
import type { Tap } from './taps';
import { deliver, isWired } from './wiring';
import './Component.css';

/** Style classes: a list, or a text with blanks between them. */
export type ClassNames = string | readonly string[];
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
  /** What it stands for in its form, such as a field of the record; selectors find it by `[name=…]`. */
  name?: string;
  cls?: ClassNames;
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

function toNames(names: ClassNames): string[] {
  return [names].flat().join(' ').split(' ').filter(Boolean);
}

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
  isDestroyed = false;

  #parent: Component | undefined;
  readonly #parts: Component[] = [];
  #hidden = false;
  #disabled = false;
  #blocked = false;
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
      this.#applyHidden();
    }
    if (config.disabled) this.disabled = true;
    this.#docked = config.docked;
    this.#template = config.template;
    this.#data = config.data;
    if (config.record) this.record = config.record;
    else if (config.template) this.#draw();
    if (config.layer) float(this);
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

  /** What owns it: the container that it is an item of, or the component that made it for itself. */
  get parent(): Component | undefined {
    return this.#parent;
  }

  /** What is found, seen, moved and destroyed with it: the items of a container, and whatever `own` was called for. */
  get parts(): readonly Component[] {
    return this.#parts;
  }

  /**
   * Makes a component a part of this one that is no item: the list of a select field, a button in a field, a chart in
   * what a template has drawn. Unless it floats, it stands at the end of the given element, or where it was put in there.
   */
  own<C extends Component>(part: C, place: Element = this.element): C {
    if (this.isDestroyed) return part;
    this.adopt(part, () => {
      this.#parts.push(part);
      if (!part.layer && !place.contains(part.element)) place.append(part.element);
    });
    return part;
  }

  /** Takes a component over from whoever had it; `place` puts it among the parts, and its element on the page. */
  protected adopt(part: Component, place: () => void): void {
    const wasVisible = part.isVisible;
    const former = part.#parent;
    part.#parent = this;
    former?.lost(part);
    // Whoever heard of that may have taken it elsewhere.
    if (part.#parent !== this) return;
    part.built();
    place();
    this.received(part);
    if (wasVisible || part.isVisible) screenChanged();
    if (this.isRunning) part.initialize();
  }

  /** Lets a part go, which belongs to nobody then. */
  protected dismiss(part: Component): void {
    const wasVisible = part.isVisible;
    part.#parent = undefined;
    if (wasVisible) screenChanged();
    this.lost(part);
  }

  /** A part has gone: to another owner, or to none. */
  protected lost(part: Component): void {
    const index = this.#parts.lastIndexOf(part);
    if (index >= 0) this.#parts.splice(index, 1);
  }

  /** Hears of everything that comes into this component, at any depth. */
  protected received(part: Component): void {
    this.#parent?.received(part);
  }

  contains(component: Component): boolean {
    for (let current: Component | undefined = component; current; current = current.parent) {
      if (current === this) return true;
    }
    return false;
  }

  /** The first component in here, at any depth, that the selector means. */
  down<S extends string>(selector: Selecting<S>): Selected<S> | undefined {
    return findInside(this, selector) as Selected<S> | undefined;
  }

  addCls(names: ClassNames): void {
    this.element.classList.add(...toNames(names));
  }

  removeCls(names: ClassNames): void {
    this.element.classList.remove(...toNames(names));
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
    this.#applyHidden();
    screenChanged();
    this.fire('hiddenchange', this, hidden);
    if (!this.#parent?.holdsBack(this)) this.fire(hidden ? 'hide' : 'show', this);
  }

  /** What floats goes and comes with its plane, and so can be measured until it has gone. */
  #applyHidden(): void {
    if (!this.layer) this.element.hidden = this.#hidden;
  }

  show(): void {
    this.hidden = false;
  }

  hide(): void {
    this.hidden = true;
  }

  /** It stands in the running application, seen or not. */
  get isRunning(): boolean {
    return !!this.#parent?.isRunning;
  }

  /** It stands in the running application, and neither it nor anything around it is hidden or waits behind a card. */
  get isVisible(): boolean {
    return !this.#hidden && !this.isDestroyed && !!this.#parent?.isVisible && !this.#parent.holdsBack(this);
  }

  /** Does another card show in place of this part? */
  holdsBack(_part: Component): boolean {
    return false;
  }

  get disabled(): boolean {
    return this.#disabled || this.#blocked;
  }
  set disabled(disabled: boolean) {
    this.#disabled = disabled;
    this.#applyState();
  }

  /** Disabled for a time. Afterwards it is as it was, or as it has been set meanwhile. */
  get blocked(): boolean {
    return this.#blocked;
  }
  set blocked(blocked: boolean) {
    this.#blocked = blocked;
    this.#applyState();
  }

  #applyState(): void {
    const { disabled } = this;
    this.element.classList.toggle('ui-disabled', disabled);
    this.applyDisabled(disabled);
  }

  /** Makes the element deaf to the user, or hear again. */
  protected applyDisabled(disabled: boolean): void {
    this.element.inert = disabled;
    if (this.isVisible) screenChanged();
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
    this.#parent?.placeItem(this);
  }

  /** For a container: puts an item where its dock says. */
  protected placeItem(_item: Component): void {}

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
    deliver(this, name, payload);
  }

  /** Ends what it has begun elsewhere, such as listening to a store, when the component ends. */
  keepUntilEnd(...releases: Release[]): void {
    for (const release of releases) this.once('destroy', release);
  }

  /** Called once all its constructors have run, and again whenever it comes to another owner. */
  built(): void {}

  /** Called after each frame while somebody waits for the painting of the component. */
  painted(anew: boolean): void {
    if (anew) this.fire('painted', this);
    else this.fireOnce('painted', this);
  }

  /** Called each time that it comes into the running application, alone or with what is around it. */
  initialize(): void {
    for (const part of [...this.parts]) part.initialize();
    if (this.#initialized) return;
    this.#initialized = true;
    for (const name of WATCHED) if (isWired(this, name)) watch(this, name);
    this.fire('initialize', this);
  }

  /** Ends it for good: it leaves its owner, the page and every look-up with all its parts, and nobody hears of it again. */
  destroy(): void {
    if (this.isDestroyed) return;
    const wasVisible = this.isVisible;
    this.isDestroyed = true;
    if (wasVisible) screenChanged();
    for (const part of this.parts.toReversed()) part.destroy();
    this.fire('destroy', this);
    this.clearListeners();
    // The elements of its parts go with its own: while that leaves the screen, its picture stays whole.
    if (!this.#parent?.isDestroyed || !this.#parent.element.contains(this.element)) takeOut(this.element);
    this.#parent?.dismiss(this);
    this.#record?.leave(this);
    this.#record = undefined;
    leave(this);
    sink(this);
    unwatch(this);
  }
}
