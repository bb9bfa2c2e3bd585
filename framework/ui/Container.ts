import { CardStack } from './CardStack';
import { Component, type ComponentConfig, type ComponentEvents, type Side } from './Component';
import type { CardTransition } from './cards';
import { type ComponentOf, create, type Description, type Item, type Xtype } from './factory';
import { visibilityChanged } from './frames';
import type { Selected, Selecting } from './ids';
import { float, followParents } from './layers';
import { place, takeOut } from './move';
import { findAll } from './registry';
import { scrollToStart } from './scrolling';
import './Container.css';

export type Layout = 'flow' | 'vbox' | 'hbox' | 'fit' | 'card';
/** Where items stand across their box. */
export type Align = 'start' | 'center' | 'end' | 'stretch';
/** Where items stand along their box when they don't fill it. */
export type Pack = 'start' | 'center' | 'end' | 'between';

export interface ContainerConfig extends ComponentConfig {
  layout?: Layout;
  align?: Align;
  pack?: Pack;
  items?: Item[];
  /** Which way the content scrolls by itself when it is larger than the container. */
  scrollable?: boolean | 'vertical' | 'horizontal';
  /** The card shown at first: its place among the items. */
  activeItem?: number;
  /** How one card gives way to the next unless the call says otherwise. */
  transition?: CardTransition;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    container: typeof Container;
  }
}

export type ContainerEvents<Self> = ComponentEvents<Self> & {
  activeitemchange: [container: Self, item: Component | undefined, previous: Component | undefined];
  add: [container: Self, item: Component];
  remove: [container: Self, item: Component];
};

/** A container's parts in the order in which they are read and reached by key. */
const READING_ORDER = ['top', 'left', 'body', 'right', 'bottom'];

/** The style classes by which a container lays out its items. */
function layoutClassesOf({ layout = 'flow', align, pack, scrollable }: ContainerConfig): string[] {
  const names = ['ui-container', `ui-${layout}`];
  if (align) names.push(`ui-align-${align}`);
  if (pack) names.push(`ui-pack-${pack}`);
  if (scrollable) names.push('ui-scroll');
  if (typeof scrollable === 'string') names.push(`ui-scroll-${scrollable}`);
  return names;
}

/**
 * Holds components and lays them out in its body, with docked ones along its sides. An item moves here from
 * another container alive, with its element, its state and its scroll positions.
 */
export class Container extends Component {
  declare readonly events: ContainerEvents<this>;
  static override readonly xtype: string = 'container';

  readonly layout: Layout;
  transition: CardTransition | undefined;

  readonly #items: Component[] = [];
  #body = this.element;
  readonly #layoutClasses: readonly string[];
  #cards: CardStack | undefined;
  /** The container stands in the running application; its items learn it from here. */
  #live = false;

  constructor(config: ContainerConfig = {}) {
    super(config);
    this.layout = config.layout ?? 'flow';
    this.transition = config.transition;
    this.#layoutClasses = layoutClassesOf(config);
    this.element.classList.add(...this.#layoutClasses);
    if (config.items) this.add(...config.items);
    if (config.layout === 'card') this.#cards = new CardStack(this, config.activeItem);
  }

  protected override get contentElement(): HTMLElement {
    const present = this.element.querySelector<HTMLElement>(
      ':scope > .ui-content, :scope > .ui-dock-body > .ui-content',
    );
    if (present) return present;
    const content = document.createElement('div');
    content.className = 'ui-content';
    this.element.prepend(content);
    return content;
  }

  /** The element that the items stand in, docked ones excepted. */
  get body(): HTMLElement {
    return this.#body;
  }

  get items(): readonly Component[] {
    return this.#items;
  }

  override get parts(): readonly Component[] {
    return this.#items;
  }

  /** Adds items at the end and gives back the last of them. */
  add<X extends Xtype>(...items: [...Item[], Description<X>]): ComponentOf<X>;
  add<C extends Component>(...items: [...Item[], C]): C;
  add(...items: Item[]): Component | undefined;
  add(...items: Item[]): Component | undefined {
    let last: Component | undefined;
    for (const item of items) last = this.insert(this.#items.length, item);
    return last;
  }

  /** Adds an item at a place among the others; one that lives in another container leaves it. */
  insert<X extends Xtype>(index: number, item: Description<X>): ComponentOf<X>;
  insert<C extends Component>(index: number, component: C): C;
  insert(index: number, item: Item): Component;
  insert(index: number, item: Item): Component {
    const component = create(item);
    // What lives elsewhere stays there, and what was made for this container ends like it.
    if (this.isDestroyed) {
      if (component !== item) component.destroy();
      return component;
    }
    const from = component.parent;
    if (from === this) this.#items.splice(this.#items.indexOf(component), 1);
    else from?.remove(component, { moving: true });
    this.#items.splice(index, 0, component);
    component.parent = this;
    this.#cards?.take(component);
    this.placeItem(component);
    this.received(component);
    if (this.#live) component.initialize();
    this.fire('add', this, component);
    this.#cards?.tell();
    visibilityChanged();
    return component;
  }

  /** Puts the item's element where its place among the items and its dock say. */
  placeItem(item: Component): void {
    this.#cards?.arrange(item);
    if (item.layer) {
      if (this.#live) float(item);
      return;
    }
    const side = item.docked;
    const parent = side ? this.#dock(side) : this.#body;
    const next = this.#items
      .slice(this.#items.indexOf(item) + 1)
      .find((other) => !other.layer && other.docked === side && other.element.parentElement === parent);
    place(item.element, parent, next?.element ?? null);
    if (side) this.#layColumns();
  }

  /** Hears of everything that comes into this container, at any depth. */
  protected received(item: Component): void {
    this.parent?.received(item);
  }

  /** Lets an item go; it lives on unless `destroy` is asked for. */
  remove(item: Component, { destroy = false, moving = false } = {}): void {
    const index = this.#items.indexOf(item);
    if (index < 0) return;
    this.#items.splice(index, 1);
    item.parent = undefined;
    if (!moving) {
      takeOut(item.element);
      followParents();
    }
    if (item.docked) this.#layColumns();
    this.#cards?.lose(item, index);
    this.fire('remove', this, item);
    if (destroy) item.destroy();
    visibilityChanged();
  }

  removeAll(options?: { destroy?: boolean }): void {
    for (const item of this.#items.toReversed()) this.remove(item, options);
  }

  /** The first component in here, at any depth, that the selector means. */
  down<S extends string>(selector: Selecting<S>): Selected<S> | undefined {
    return findAll(selector).find((component) => !!component.parent && this.contains(component.parent));
  }

  contains(component: Component): boolean {
    for (let current: Component | undefined = component; current; current = current.parent) {
      if (current === this) return true;
    }
    return false;
  }

  /** The card that shows, in a container with the layout `card`. */
  get activeItem(): Component | undefined {
    return this.#cards?.active;
  }
  set activeItem(item: Component | undefined) {
    this.activate(item);
  }

  /**
   * Shows one card in place of another, at once as far as the program can tell: a transition only plays
   * afterwards. A card that isn't an item yet becomes one.
   */
  activate(item: Component | undefined, transition = this.transition): void {
    if (this.isDestroyed) return;
    if (item && item.parent !== this) this.add(item);
    item?.show();
    this.#cards?.activate(item, transition);
    this.#cards?.tell();
  }

  /** Scrolls its content to the top, also while the container can't be seen. */
  scrollToTop(): void {
    scrollToStart(this.#body);
  }

  /** Does another card show in place of this item? */
  holdsBack(item: Component): boolean {
    return !!this.#cards?.holdsBack(item);
  }

  /** Says that the container stands in the running application now. */
  override initialize(): void {
    this.#live = true;
    for (const item of [...this.#items]) {
      if (item.layer) float(item);
      item.initialize();
    }
    super.initialize();
  }

  override destroy(): void {
    // They are items no more, so the container says nothing of each that goes.
    for (const item of this.#items.splice(0).reverse()) item.destroy();
    super.destroy();
  }

  /** The element for the items docked to a side. The first of them gives the container a body of its own. */
  #dock(side: Side): HTMLElement {
    if (this.#body === this.element) this.#separateBody();
    const present = this.element.querySelector<HTMLElement>(`:scope > .ui-dock-${side}`);
    if (present) return present;
    const dock = document.createElement('div');
    dock.className = `ui-dock-${side}`;
    const later = READING_ORDER.slice(READING_ORDER.indexOf(side) + 1);
    const next = [...this.element.children].find((child) =>
      later.some((other) => child.classList.contains(`ui-dock-${other}`)),
    );
    this.element.insertBefore(dock, next ?? null);
    return dock;
  }

  /** What items docked left or right ask for in per cent is a share of the container, not of their dock. */
  #layColumns(): void {
    const [left, right] = ['left', 'right'].map((side) => {
      const widths = this.#items.filter(({ docked }) => docked === side).map(({ element }) => element.style.width);
      return widths.some((width) => width.endsWith('%')) ? `calc(${widths.filter(Boolean).join(' + ')})` : 'auto';
    });
    const isShared = left !== 'auto' || right !== 'auto';
    this.element.classList.toggle('ui-shared', isShared);
    this.element.style.gridTemplateColumns = isShared ? `${left} minmax(0, 1fr) ${right}` : '';
  }

  #separateBody(): void {
    const body = document.createElement('div');
    body.classList.add('ui-dock-body', ...this.#layoutClasses);
    this.element.classList.remove(...this.#layoutClasses);
    this.element.classList.add('ui-docked');
    const children = [...this.element.children] as HTMLElement[];
    this.element.append(body);
    for (const child of children) place(child, body);
    this.#body = body;
  }
}
