import { Store } from 'framework/data/Store';
import type { StoreBase } from 'framework/data/StoreBase';
import { makeSpinner } from './spinner';

/** How near the end, in pixels, the next page is loaded. */
const END = 5;

/** The end of a list whose store comes page by page. */
export class Paging {
  /** Loads the next page; shown while there is one. */
  readonly button = document.createElement('button');
  #store: Store | undefined;
  /** Set if the next page is loaded when the end of this element is reached, too. */
  #scroller: HTMLElement | undefined;
  /** How many records there were when the last load had ended. */
  #count = 0;

  constructor(text = '') {
    this.button.type = 'button';
    this.button.className = 'ui-button ui-button-plain ui-list-more';
    this.button.append(makeSpinner(), text);
    this.button.addEventListener('click', () => this.#store?.loadNextPage());
  }

  /** Loads the next page whenever the end of the scrolling element is in view, too. */
  loadAtEndOf(scroller: HTMLElement): void {
    this.#scroller = scroller;
    scroller.addEventListener('scroll', () => this.#loadAtEnd());
    new ResizeObserver(() => this.#loadAtEnd()).observe(scroller);
  }

  /** To be called when the list has another store, or the store other records. */
  follow(store: StoreBase<any> | undefined): void {
    this.#store = store instanceof Store ? store : undefined;
    this.button.hidden = !this.#store?.count || !this.#store.hasNextPage || !this.button.textContent;
    this.button.disabled = !!this.#store?.isLoading;
    if (this.#store?.isLoading) return;
    const before = this.#count;
    this.#count = this.#store?.count ?? 0;
    // A page that brought nothing, or failed, is not followed by the next one until the user scrolls.
    if (this.#count > before) this.#loadAtEnd();
  }

  #loadAtEnd(): void {
    if (!this.#scroller || !this.#store?.count || !this.#store.hasNextPage || this.#store.isLoading) return;
    const { scrollTop, scrollHeight, clientHeight } = this.#scroller;
    const isAtEnd = Math.round(scrollTop) + END >= scrollHeight - clientHeight;
    if (isAtEnd && clientHeight > 0) this.#store.loadNextPage();
  }
}
