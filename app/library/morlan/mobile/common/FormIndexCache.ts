/** Remembers, pane by pane, the forms that exist already: each form's place among the pane's items, or the form itself. */
export const FormIndexCache = new (class FormIndexCache {
  readonly TASK_DETAIL_PANE_CACHE = 'taskdetailPane';
  readonly TASK_UPDATE_PANE_CACHE = 'taskupdatePane';
  readonly HOST_DETAIL_PANE_CACHE = 'hostdetailPane';
  readonly HOST_UPDATE_PANE_CACHE = 'hostupdatePane';
  readonly TIMESHEET_ENTRY_PANE_CACHE = 'timesheetentryPane';
  readonly INLINE_TIMESHEET_ENTRY_PANE_CACHE = 'inlinetimesheetentryPane';
  readonly WORK_HISTORY_DETAIL_CACHE = 'workhistorydetailcontainer';

  readonly #caches = new Map<string, Map<string, unknown>>();

  add(cacheName: string, formName: string, value: unknown): void {
    const cache = this.#caches.get(cacheName) ?? new Map<string, unknown>();
    this.#caches.set(cacheName, cache.set(formName, value));
  }

  get<T>(cacheName: string, formName: string): T | undefined {
    return this.#caches.get(cacheName)?.get(formName) as T | undefined;
  }

  getCount(cacheName: string): number {
    return this.#caches.get(cacheName)?.size ?? 0;
  }
})();
