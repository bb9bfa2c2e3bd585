import { followArrows } from './arrows';
import { Button, type ButtonConfig } from './Button';
import { isCard } from './CardStack';
import type { Component } from './Component';
import { Container, type ContainerConfig } from './Container';
import type { Item } from './factory';
import './TabPanel.css';

export interface TabPanelConfig extends Omit<ContainerConfig, 'layout'> {
  /** The side that the tabs stand on; the top, unless told otherwise. */
  tabSide?: 'top' | 'bottom';
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    tabpanel: TabPanelConfig;
  }
}

declare module 'framework/ui/Component' {
  interface ComponentConfig {
    /** What the tab of this card of a tab panel shows. */
    tab?: ButtonConfig;
  }
}

/** Cards, each with a tab that brings it to the front. */
export class TabPanel extends Container {
  static override readonly xtype: string = 'tabpanel';

  readonly #bar: Container;
  readonly #tabs = new Map<Component, Button>();

  constructor({ items = [], tabSide = 'top', ...config }: TabPanelConfig = {}) {
    super({ ...config, items, layout: 'card' });
    this.#bar = new Container({ docked: tabSide, cls: 'ui-tabs ui-inverse', layout: 'hbox' });
    this.#bar.element.role = 'tablist';
    followArrows(this.#bar.element);
    for (const [index, card] of this.items.entries()) this.#addTab(card, items[index]!);
    this.add(this.#bar);
    this.on('activeitemchange', () => this.#markActive());
    this.#markActive();
  }

  /** The tab of a card, whose text and badge can change at any time. */
  tabOf(card: Component): Button | undefined {
    return this.#tabs.get(card);
  }

  override insert<C extends Component = Component>(index: number, item: Item): C {
    const card = super.insert<C>(index, item);
    // The constructor gives tabs to the cards that it begins with.
    if (#tabs in this) {
      this.#addTab(card, item);
      this.#markActive();
    }
    return card;
  }

  override remove(item: Component, options?: { destroy?: boolean; moving?: boolean }): void {
    super.remove(item, options);
    this.#tabs.get(item)?.destroy();
    this.#tabs.delete(item);
  }

  #addTab(card: Component, item: Item): void {
    if (!isCard(card)) return;
    const tab = this.#tabs.get(card) ?? this.#createTab(card, 'tab' in item ? item.tab : {});
    this.#bar.insert(this.items.filter(isCard).indexOf(card), tab);
  }

  #createTab(card: Component, config?: ButtonConfig): Button {
    const tab = new Button({ ui: 'plain', ...config });
    tab.element.role = 'tab';
    tab.on('tap', () => {
      this.activeItem = card;
    });
    this.#tabs.set(card, tab);
    return tab;
  }

  #markActive(): void {
    for (const [card, { element }] of this.#tabs) {
      const isActive = card === this.activeItem;
      element.ariaSelected = String(isActive);
      element.tabIndex = isActive ? 0 : -1;
    }
  }
}
