/** Remembers, pane by pane, the cards of details that exist already. */
export const FormIndexCache = new (class FormIndexCache {
  readonly TASK_DETAIL_PANE_CACHE = 'taskdetailPane';
  readonly HOST_DETAIL_PANE_CACHE = 'hostdetailPane';
  readonly WORK_HISTORY_DETAIL_CACHE = 'workhistorydetailcontainer';

  readonly #caches = new Map<string, Map<string, unknown>>();

  /**
   * The pane's map is made on its first card. A second card under the same form name replaces the
   * first, so the count stays as it was.
   */
  add(cacheName: string, formName: string, value: unknown): void {
    const cache = this.#caches.get(cacheName) ?? new Map<string, unknown>();
    this.#caches.set(cacheName, cache.set(formName, value));
  }

  /**
   * The caller vouches for T, as the cast checks nothing at run time.
   */
  get<T>(cacheName: string, formName: string): T | undefined {
    return this.#caches.get(cacheName)?.get(formName) as T | undefined;
  }

  getCount(cacheName: string): number {
    return this.#caches.get(cacheName)?.size ?? 0;
  }
})();
