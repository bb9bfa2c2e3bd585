import type { Release } from 'framework/events/Observable';
import { Component } from 'framework/ui/Component';
import { Container } from 'framework/ui/Container';
import type { Markup } from 'framework/ui/markup';

/**
 * The banner at the top of a map. It shows the route, and over that a note. The route stays for as long as there is one;
 * a note goes when something else is shown.
 */
export class MapHud extends Container {
  #route: Component | undefined;
  #note: Component | undefined;

  constructor() {
    super({ cls: 'm-map-hud', hidden: true });
  }

  get route(): Component | undefined {
    return this.#route;
  }
  set route(route: Component | undefined) {
    this.#route?.destroy();
    this.#route = route && this.add(route);
    this.#arrange();
  }

  get note(): Component | undefined {
    return this.#note;
  }

  /** Shows a note in place of the one before. Gives what ends this one and no later one. */
  showNote(content: string | Markup): Release {
    this.#note?.destroy();
    const note = this.add(new Component({ cls: 'm-map-note' }));
    note.element.role = 'status';
    note.setContent(content);
    this.#note = note;
    this.#arrange();
    return () => {
      if (this.#note === note) this.endNote();
    };
  }

  endNote(): void {
    this.#note?.destroy();
    this.#note = undefined;
    this.#arrange();
  }

  #arrange(): void {
    if (this.#route) this.#route.hidden = !!this.#note;
    this.hidden = !this.#route && !this.#note;
  }
}
