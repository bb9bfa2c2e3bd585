import type { Component } from './Component';
import type { Container } from './Container';
import { type CardTransition, playTransition, stopLeaving } from './cards';
import { visibilityChanged } from './frames';
import { followParents } from './layers';

/** Docked and floating items stand beside the cards. */
export function isCard(item: Component): boolean {
  return !item.docked && !item.layer;
}

/**
 * Which card of a container shows. The others wait behind it, whether or not they are hidden themselves. The page
 * changes at once; `tell` then says so, one change after the other, also those that listeners make meanwhile.
 */
export class CardStack {
  readonly #container: Container;
  readonly #untold: [card: Component | undefined, previous: Component | undefined][] = [];
  #isTelling = false;
  #active: Component | undefined;

  /** Begins with the item at that place, or else with the first card. Nobody is told of it. */
  constructor(container: Container, place?: number) {
    const { items } = container;
    this.#container = container;
    this.#active = place === undefined ? items.find(isCard) : items[place];
    for (const item of items) this.arrange(item);
  }

  get active(): Component | undefined {
    return this.#active;
  }

  holdsBack(item: Component): boolean {
    return item !== this.#active && isCard(item);
  }

  /** Shows or holds back an item that has come, or gone, or was docked. */
  arrange(item: Component): void {
    stopLeaving(item.element);
    item.toggleCls('ui-behind', item.parent === this.#container && this.holdsBack(item));
  }

  activate(card: Component | undefined, transition?: CardTransition): void {
    const previous = this.#active;
    if (card === previous) return;
    this.#active = card;
    for (const one of [previous, card]) if (one) this.arrange(one);
    if (transition && card && previous && this.#container.isVisible) {
      playTransition(card.element, previous.element, transition);
    }
    followParents();
    visibilityChanged();
    this.#untold.push([card, previous]);
  }

  /** The first card to come is the active one, even if it is hidden. */
  take(item: Component): void {
    if (!this.#active && isCard(item)) this.activate(item);
  }

  /** In place of the active card the following one shows, or else the one before it. */
  lose(item: Component, index: number): void {
    this.arrange(item);
    if (item !== this.#active) return;
    const { items } = this.#container;
    const next = items.slice(index).find(isCard) ?? items.findLast(isCard);
    next?.show();
    this.activate(next);
    this.tell();
  }

  tell(): void {
    if (this.#isTelling) return;
    this.#isTelling = true;
    for (const [card, previous] of this.#untold) {
      if (previous?.parent === this.#container && !previous.hidden) previous.fire('hide', previous);
      if (card && !card.hidden) card.fire('show', card);
      previous?.fire('deactivate', previous);
      card?.fire('activate', card);
      this.#container.fire('activeitemchange', this.#container, card, previous);
    }
    this.#untold.length = 0;
    this.#isTelling = false;
  }
}
