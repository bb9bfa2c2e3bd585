import { app } from 'Mobile/app';
import { type MapSelfDispatchTaskData, MapSelfDispatchTaskModel } from 'Mobile/model/MapSelfDispatchTaskModel';
import { Globals } from 'Morlan/mobile/common/Globals';
import type { ApplicationEvents } from 'framework/application/Application';
import { type RecordInput, Store } from 'framework/data/Store';

/** The orders that the crew can take, as far as it searched for them. */
export class MapSelfDispatchTaskViewStore extends Store<MapSelfDispatchTaskData> {
  constructor() {
    super({ storeId: 'MapSelfDispatchTaskViewStore', type: MapSelfDispatchTaskModel });
    this.totalCount = 0;
    this.pageSize = Globals.Internal.SEARCH_SUMMARY_RESULT_SIZE;
  }

  /**
   * Lists get their next page from `search`, which gives its orders or rejects. A page that fails, or during which the
   * application raises the event, is searched for again the next time.
   */
  setSelfDispatchSearchByPageFn(
    search: (page: number) => Promise<readonly RecordInput<MapSelfDispatchTaskData>[]>,
    failureEvent: keyof ApplicationEvents,
  ): void {
    this.pageLoader = (page) =>
      new Promise((resolve, reject) => {
        const release = app.once(failureEvent, () => reject(new Error(failureEvent)));
        search(page).then(resolve, reject).finally(release);
      });
  }
}
