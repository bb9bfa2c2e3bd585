import type { Component } from './Component';
import type { Container } from './Container';
import { focusInside } from './focus';
import { screenChanged } from './layers';
import { vanished } from './taps';
import { type CardTransition, playTransition, stopLeaving } from './transitions';

/** Docked and floating items stand beside the cards. */
export function isCard(item: Component): boolean {
  return !item.docked && !item.layer;
}

interface Change {
  card: Component | undefined;
  previous: Component | undefined;
  /** The card wasn't hidden itself. One that was says so when it is shown. */
  appeared: boolean;
}

/**
 * Which card of a container shows. The others wait behind it, whether or not they are hidden themselves. The page
 * changes at once; listeners hear of it when all that belongs to the change is done, of one change after the other,
 * also of those that they make meanwhile.
 */
export class CardStack {
  readonly #container: Container;
  readonly #untold: Change[] = [];
  #isTelling = false;
  #active: Component | undefined;

  /** Begins with the card at that place. Nobody is told of it. */
  constructor(container: Container, place = 0) {
    const { cards } = container;
    this.#container = container;
    this.#active = cards[place] ?? cards[0];
    for (const card of cards) this.#hold(card);
  }

  get active(): Component | undefined {
    return this.#active;
  }

  holdsBack(item: Component): boolean {
    return item !== this.#active && isCard(item);
  }

  /** Takes an item that has come or was docked. The first card to come is the active one, even if it is hidden. */
  arrange(item: Component): void {
    if (item === this.#active && !isCard(item)) this.passOn(item);
    if (!this.#active && isCard(item)) this.#change(item);
    this.#hold(item);
  }

  /** Shows a card, even one that was hidden. The one that is active already is told so again if it comes anew. */
  activate(card: Component | undefined, transition?: CardTransition, anew = false): void {
    if (card && (card.parent !== this.#container || !isCard(card))) return;
    if (card === this.#active) {
      if (anew) this.#untold.push({ card, previous: card, appeared: !card?.hidden });
      card?.show();
    } else {
      card?.show();
      this.#change(card, transition);
    }
  }

  /** In place of an active card that goes the following one shows, or else the one before it. */
  passOn(item: Component, transition?: CardTransition): void {
    if (item !== this.#active) return;
    const cards = this.#container.items.filter((one) => one === item || isCard(one));
    const index = cards.indexOf(item);
    this.activate(cards[index + 1] ?? cards[index - 1], transition);
  }

  /** An item goes elsewhere, where it waits behind no card of this container. */
  lose(item: Component): void {
    this.passOn(item);
    item.toggleCls('ui-behind', false);
  }

  /** Makes a change, however many steps it has, and tells the listeners afterwards. */
  tellAfter(change: () => void): void {
    if (this.#isTelling) {
      change();
      return;
    }
    this.#isTelling = true;
    try {
      change();
    } finally {
      for (const told of this.#untold) this.#tell(told);
      this.#untold.length = 0;
      this.#isTelling = false;
    }
  }

  #change(card: Component | undefined, transition?: CardTransition): void {
    const previous = this.#active;
    this.#untold.push({ card, previous, appeared: !card?.hidden });
    this.#active = card;
    if (card) stopLeaving(card.element);
    for (const one of [previous, card]) if (one) this.#hold(one);
    if (!this.#container.isVisible) return;
    if (transition && previous) playTransition(card?.element, previous.element, transition);
    // The second of two taps is meant for the card that the first one has led away from.
    if (previous) vanished(previous.element);
    screenChanged();
  }

  #hold(item: Component): void {
    item.toggleCls('ui-behind', this.holdsBack(item));
  }

  #tell({ card, previous, appeared }: Change): void {
    const isOther = card !== previous;
    if (isOther && previous?.parent === this.#container && !previous.hidden) previous.fire('hide', previous);
    if (card && appeared && !card.hidden) card.fire('show', card);
    if (isOther) previous?.fire('deactivate', previous);
    card?.fire('activate', card);
    this.#container.fire('activeitemchange', this.#container, card, previous);
    if (card?.isVisible && isOther && previous?.element.contains(document.activeElement)) focusInside(card.element);
  }
}
