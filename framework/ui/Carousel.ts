import { language } from 'framework/language';
import type { Component } from './Component';
import { Container, type ContainerConfig } from './Container';
import { focusInside } from './focus';
import { recognizeSwipes } from './swipes';
import { type CardTransition, playTransition } from './transitions';
import './Carousel.css';

export interface CarouselConfig extends Omit<ContainerConfig, 'layout'> {
  /** Shows a dot for each page under the pages; on unless told otherwise. */
  indicator?: boolean;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    carousel: typeof Carousel;
  }
}

function createDot(): HTMLElement {
  const dot = document.createElement('button');
  dot.type = 'button';
  return dot;
}

/** Pages side by side, one of them shown: its cards. A swipe, an arrow key or a tap on a dot turns them. */
export class Carousel extends Container {
  static override readonly xtype: string = 'carousel';

  /** While it is set, the pages don't follow the finger. */
  locked = false;

  readonly #indicator = document.createElement('div');
  readonly #dots = new WeakMap<Component, HTMLElement>();
  /** The active page and the one beside it, while a finger draws them, and how far it has come. */
  #drawn: Component[] = [];
  #distance = 0;

  constructor(config: CarouselConfig = {}) {
    super({ ...config, layout: 'card' });
    const { element } = this;
    element.classList.add('ui-carousel');
    element.role = 'group';
    element.tabIndex = 0;
    element.addEventListener('keydown', (event) => this.#turnByKey(event));
    recognizeSwipes(element, {
      begin: () => this.#takeHold(),
      drag: (distance) => this.#drag(distance),
      release: (isFlick) => this.#release(isFlick),
    });
    this.#indicator.className = 'ui-dots';
    this.#indicator.hidden = config.indicator === false;
    element.append(this.#indicator);
    this.#arrangeDots();
    this.on('add', () => this.#arrangeDots());
    this.on('remove', () => this.#arrangeDots());
    this.on('activeitemchange', () => this.#markActive());
    this.on('tap', (_, { target }) => {
      if (target.parentElement !== this.#indicator) return;
      this.activeIndex = [...this.#indicator.children].indexOf(target);
      focusInside(this.activeItem!.element);
    });
  }

  get activeIndex(): number {
    return this.activeItem ? this.cards.indexOf(this.activeItem) : -1;
  }
  /** Turns to the page at this place; where there is none, nothing happens. */
  set activeIndex(index: number) {
    const page = this.cards[index];
    if (page) this.activeItem = page;
  }

  /** Gives the dot of one page a colour of its own, and says what that means, or takes it back. */
  colorDot(index: number, color = '', meaning = ''): void {
    const dot = this.#indicator.children[index] as HTMLElement | undefined;
    if (!dot) return;
    dot.style.color = color;
    dot.dataset.meaning = meaning;
    this.#nameDots();
  }

  override activate(page: Component | undefined, transition?: CardTransition): void {
    const isBefore = !!page && this.cards.indexOf(page) < this.activeIndex;
    super.activate(page, transition ?? { type: 'slide', direction: isBefore ? 'right' : 'left' });
  }

  #arrangeDots(): void {
    const dots = this.cards.map((page) => {
      const dot = this.#dots.get(page) ?? createDot();
      this.#dots.set(page, dot);
      return dot;
    });
    this.#indicator.replaceChildren(...dots);
    this.#nameDots();
    this.#markActive();
  }

  #nameDots(): void {
    const dots = [...this.#indicator.children] as HTMLElement[];
    for (const [index, dot] of dots.entries()) {
      const name = language.pageText(index + 1, dots.length);
      dot.ariaLabel = [name, dot.dataset.meaning].filter(Boolean).join(', ');
    }
  }

  /** Another page may show now: a finger that holds the former one loses it. */
  #markActive(): void {
    this.#letGo();
    for (const page of this.cards) this.#dots.get(page)!.ariaCurrent = String(page === this.activeItem);
  }

  #turnByKey(event: KeyboardEvent): void {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    const isTaken =
      event.defaultPrevented || event.altKey || (event.target as Element).matches('input, textarea, select');
    const page = step && !isTaken && this.cards[this.activeIndex + step];
    if (!page) return;
    event.preventDefault();
    this.element.focus({ preventScroll: true });
    this.activeItem = page;
  }

  /** Pages that still move when a finger comes are at their places at once. */
  #takeHold(): boolean {
    if (this.locked) return false;
    for (const motion of this.cards.flatMap(({ element }) => element.getAnimations())) motion.finish();
    return true;
  }

  #drag(distance: number): void {
    const side = distance < 0 ? 1 : -1;
    const page = this.activeItem;
    const neighbour = this.cards[this.activeIndex + side];
    if (neighbour !== this.#drawn[1]) this.#letGo();
    if (!page || !neighbour) return;
    this.#drawn = [page, neighbour];
    this.#distance = distance;
    page.element.style.translate = `${distance}px`;
    neighbour.element.style.translate = `calc(${distance}px + ${side * 100}%)`;
    neighbour.element.classList.add('ui-leaving');
  }

  #letGo(): void {
    for (const { element } of this.#drawn) element.style.translate = '';
    this.#drawn[1]?.element.classList.remove('ui-leaving');
    this.#drawn = [];
  }

  /** Half the way or a flick turns the page; after less it goes back. */
  #release(isFlick: boolean): void {
    const [page, neighbour] = this.#drawn;
    this.#letGo();
    if (!page || !neighbour) return;
    const gone = Math.abs(this.#distance) / this.element.clientWidth;
    const [on, back] = this.#distance < 0 ? (['left', 'right'] as const) : (['right', 'left'] as const);
    if (isFlick || gone > 0.5) this.activate(neighbour, { type: 'slide', direction: on, gone });
    else playTransition(page.element, neighbour.element, { type: 'slide', direction: back, gone: 1 - gone });
  }
}
