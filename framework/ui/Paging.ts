import { Store } from 'framework/data/Store';
import type { StoreBase } from 'framework/data/StoreBase';

/** How near the end, in pixels, the next page is loaded. */
const END = 5;

/** The end of a list whose store comes page by page. */
export class Paging {
  /** Loads the next page; shown while there is one. */
  readonly button = document.createElement('button');
  #store: Store | undefined;

  constructor(text = '') {
    this.button.type = 'button';
    this.button.className = 'ui-button ui-button-plain ui-list-more';
    this.button.textContent = text;
    this.button.addEventListener('click', () => this.#store?.loadNextPage());
  }

  /** Loads the next page whenever the scrolling element has reached its end, too. */
  loadAtEndOf(scroller: HTMLElement): void {
    scroller.addEventListener('scroll', () => {
      const { scrollTop, scrollHeight, clientHeight } = scroller;
      const isAtEnd = Math.round(scrollTop) + END >= scrollHeight - clientHeight;
      if (isAtEnd && this.#store?.hasNextPage && !this.#store.isLoading) this.#store.loadNextPage();
    });
  }

  set text(text: string) {
    this.button.textContent = text;
    this.follow(this.#store);
  }

  /** To be called when the list has another store, or the store other records. */
  follow(store: StoreBase<any> | undefined): void {
    this.#store = store instanceof Store ? store : undefined;
    this.button.hidden = !this.#store?.count || !this.#store.hasNextPage || !this.button.textContent;
    this.button.disabled = !!this.#store?.isLoading;
  }
}
