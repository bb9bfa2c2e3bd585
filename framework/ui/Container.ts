import { log } from 'platform/log';
import { CardStack, isCard } from './CardStack';
import { Component, type ComponentConfig, type ComponentEvents, type Side } from './Component';
import { type ComponentOf, create, type Description, type Item, type Xtype } from './factory';
import { place, takeOut } from './move';
import { scrollToStart } from './scrolling';
import type { CardTransition } from './transitions';
import './Container.css';

const LAYOUTS = ['flow', 'vbox', 'hbox', 'fit', 'card'] as const;
export type Layout = (typeof LAYOUTS)[number];
/** Where items stand across their box. */
export type Align = 'start' | 'center' | 'end' | 'stretch';
/** Where items stand along their box when they don't fill it. */
export type Pack = 'start' | 'center' | 'end' | 'between';

export interface ContainerConfig extends ComponentConfig {
  layout?: Layout;
  align?: Align;
  pack?: Pack;
  items?: Item[] | Item;
  /** Which way the content scrolls by itself when it is larger than the container. */
  scrollable?: boolean | 'vertical' | 'horizontal';
  /** The card shown at first: its place among the cards. */
  activeItem?: number;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    container: typeof Container;
  }
}

export interface Removal {
  /** It is destroyed, too. */
  destroy?: boolean;
  /** How a card gives way to the next. For the program it has gone at once; its picture goes when the motion ends. */
  transition?: CardTransition;
}

export type ContainerEvents<Self> = ComponentEvents<Self> & {
  activeitemchange: [container: Self, item: Component | undefined, previous: Component | undefined];
  add: [container: Self, item: Component];
  remove: [container: Self, item: Component];
};

/** The sides and the body in the order in which they are read and reached by key. */
const READING_ORDER = ['top', 'left', 'body', 'right', 'bottom'];

/** Items in a layout that a server's form has made up follow one another. */
function layoutOf({ layout = 'flow' }: ContainerConfig): Layout {
  if (LAYOUTS.includes(layout)) return layout;
  log('WARN', `There is no layout ${JSON.stringify(layout)}.`);
  return 'flow';
}

/** The style classes by which a container lays out its items. */
function layoutClassesOf(layout: Layout, { align, pack, scrollable }: ContainerConfig): string[] {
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

  readonly #items: Component[] = [];
  #body = this.element;
  readonly #layoutClasses: readonly string[];
  #stack: CardStack | undefined;

  constructor(config: ContainerConfig = {}) {
    super(config);
    this.layout = layoutOf(config);
    this.#layoutClasses = layoutClassesOf(this.layout, config);
    this.element.classList.add(...this.#layoutClasses);
    if (config.items) this.add(...[config.items].flat());
    if (this.layout === 'card') this.#stack = new CardStack(this, config.activeItem);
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
    return super.parts.length ? [...super.parts, ...this.#items] : this.#items;
  }

  /** The items that can be active: those neither docked nor floating. */
  get cards(): readonly Component[] {
    return this.#items.filter(isCard);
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
    this.#tellAfter(() => {
      const before = this.#items.indexOf(component);
      if (before >= 0) this.#items.splice(before, 1);
      this.adopt(component, () => {
        this.#items.splice(index, 0, component);
        this.placeItem(component);
      });
      this.fire('add', this, component);
    });
    return component;
  }

  /** Puts the item's element where its place among the items and its dock say. */
  override placeItem(item: Component): void {
    this.#tellAfter(() => this.#stack?.arrange(item));
    if (item.layer) return;
    const side = item.docked;
    const parent = side ? this.#dock(side) : this.#body;
    const next = this.#items
      .slice(this.#items.indexOf(item) + 1)
      .find((other) => !other.layer && other.docked === side && other.element.parentElement === parent);
    place(item.element, parent, next?.element ?? null);
    if (side) this.#layColumns();
  }

  /** Lets an item go; it lives on unless `destroy` is asked for. */
  remove(item: Component, { destroy, transition }: Removal = {}): void {
    if (!this.#items.includes(item)) return;
    this.#tellAfter(() => {
      this.#stack?.passOn(item, transition);
      this.dismiss(item);
      takeOut(item.element);
    });
    if (destroy) item.destroy();
  }

  /** Lets all items go. Of cards none shows once more on its way out. */
  removeAll(removal?: Removal): void {
    this.#tellAfter(() => {
      this.#stack?.activate(undefined, removal?.transition);
      for (const item of this.#items.toReversed()) this.remove(item, removal);
    });
  }

  /**
   * Puts these cards in the place of those that are here, the first of them in front. That one alone hears `show` and
   * `activate`, once all are in place, also if it was the active card before.
   */
  replaceCards(items: Item[] | Item, { destroy, transition }: Removal = {}): void {
    const { activeItem } = this;
    this.#tellAfter(() => {
      const cards = [items].flat().map((item) => this.add(item));
      this.#stack?.activate(cards[0], transition, cards[0] === activeItem);
      for (const card of this.cards) if (!cards.includes(card)) this.remove(card, { destroy });
    });
  }

  protected override lost(item: Component): void {
    const index = this.#items.lastIndexOf(item);
    if (index < 0) {
      super.lost(item);
      return;
    }
    // A container that ends says nothing of each item that goes.
    if (this.isDestroyed) {
      this.#items.splice(index, 1);
      return;
    }
    this.#tellAfter(() => {
      this.#stack?.lose(item);
      this.#items.splice(index, 1);
      if (item.docked) this.#layColumns();
      this.fire('remove', this, item);
    });
  }

  /** The card that shows, in a container with the layout `card`. */
  get activeItem(): Component | undefined {
    return this.#stack?.active;
  }
  set activeItem(item: Component | undefined) {
    this.activate(item);
  }

  /**
   * Shows one card in place of another, at once as far as the program can tell: a transition only plays
   * afterwards. A card that isn't an item yet becomes one.
   */
  activate(item: Component | undefined, transition?: CardTransition): void {
    if (this.isDestroyed) return;
    this.#tellAfter(() => {
      if (item && item.parent !== this) this.add(item);
      this.#stack?.activate(item, transition);
      item?.show();
    });
  }

  /** Scrolls its content to the top, also while the container can't be seen. */
  scrollToTop(): void {
    scrollToStart(this.#scroller);
  }

  /** Columns that share the width scroll together. */
  get #scroller(): HTMLElement {
    return this.element.classList.contains('ui-shared') ? this.element : this.#body;
  }

  override holdsBack(item: Component): boolean {
    return !!this.#stack?.holdsBack(item);
  }

  #tellAfter(change: () => void): void {
    if (this.#stack) this.#stack.tellAfter(change);
    else change();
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
    const scrolling = this.#layoutClasses.filter((name) => name.startsWith('ui-scroll'));
    this.#scroller.classList.remove(...scrolling);
    this.element.classList.toggle('ui-shared', isShared);
    this.#scroller.classList.add(...scrolling);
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
