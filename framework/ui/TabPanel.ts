/*
 * Keeps a strip of buttons in step with the cards of a container, in the same order. Adding a card
 * gives it a button, and removing the card destroys that button. A tap only sets the active item;
 * the change event that follows marks the button belonging to it.
 */
import { followArrows } from './arrows';
import { Button } from './Button';
import type { Component } from './Component';
import { Container, type ContainerConfig } from './Container';
import './TabPanel.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    tabpanel: typeof TabPanel;
  }
}

/** Cards, each with a tab that brings it to the front. */
export class TabPanel extends Container {
  static override readonly xtype: string = 'tabpanel';

  readonly #bar: Container;
  readonly #tabs = new Map<Component, Button>();

  constructor(config: Omit<ContainerConfig, 'layout'> = {}) {
    super({ ...config, layout: 'card' });
    this.#bar = new Container({ docked: 'top', cls: 'ui-tabs ui-strip ui-inverse', layout: 'hbox' });
    this.#bar.element.role = 'tablist';
    followArrows(this.#bar.element);
    for (const card of this.items) this.#addTab(card);
    this.add(this.#bar);
    this.on('add', (_, card) => this.#addTab(card));
    this.on('remove', (_, card) => this.#removeTab(card));
    this.on('activeitemchange', () => this.#markActive());
  }

  /** The tab of a card, whose text and badge can change at any time. */
  tabOf(card: Component): Button | undefined {
    return this.#tabs.get(card);
  }

  #addTab(card: Component): void {
    if (!this.cards.includes(card)) return;
    // A card that is added again keeps its tab, which only moves: for a card now third among the
    // cards, the tab is inserted at index 2.
    const tab = this.#tabs.get(card) ?? this.#createTab(card);
    this.#bar.insert(this.cards.indexOf(card), tab);
    this.#markActive();
  }

  #removeTab(card: Component): void {
    this.#tabs.get(card)?.destroy();
    this.#tabs.delete(card);
  }

  #createTab(card: Component): Button {
    const tab = new Button({ ui: 'plain', ...card.tab });
    tab.element.role = 'tab';
    tab.on('tap', () => {
      this.activeItem = card;
    });
    this.#tabs.set(card, tab);
    return tab;
  }

  #markActive(): void {
    for (const [card, tab] of this.#tabs) {
      const isActive = card === this.activeItem;
      tab.element.ariaSelected = String(isActive);
      // The Tab key reaches only the active card's tab; with -1 the others can still be focused by
      // script.
      tab.element.tabIndex = isActive ? 0 : -1;
      if (isActive) tab.reveal();
    }
  }
}
