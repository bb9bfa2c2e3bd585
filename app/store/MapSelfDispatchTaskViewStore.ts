import { type MapSelfDispatchTaskData, MapSelfDispatchTaskModel } from 'Mobile/model/MapSelfDispatchTaskModel';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Store } from 'framework/data/Store';

/** The orders that the crew can take, as far as it searched for them. Each search says where further pages come from. */
export class MapSelfDispatchTaskViewStore extends Store<MapSelfDispatchTaskData> {
  constructor() {
    super({ storeId: 'MapSelfDispatchTaskViewStore', type: MapSelfDispatchTaskModel });
    this.totalCount = 0;
    this.pageSize = Globals.Internal.SEARCH_SUMMARY_RESULT_SIZE;
  }
}
