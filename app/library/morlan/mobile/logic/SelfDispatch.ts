import type { MapSelfDispatchTaskData } from 'Mobile/model/MapSelfDispatchTaskModel';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { isSuccess, type ServerResponse } from 'Morlan/mobile/comm/request';
import { SearchServerComm } from 'Morlan/mobile/comm/SearchServerComm';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { readJson } from 'Morlan/mobile/common/utilities/readJson';
import { displayServerMessage } from 'Morlan/mobile/common/utilities/serverMessages';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import type { DataRecord } from 'framework/data/DataRecord';
import { elementsOf } from 'framework/data/fields';
import { showAlert } from 'framework/ui/MessageBox';
import type { LatLngBounds } from 'leaflet';
import { logFailure } from 'platform/log';
import { currentUser } from './login/session';

/** An order that the crew could take. */
export type OpenOrder = DataRecord<MapSelfDispatchTaskData>;

/** What has become of an order that the crew member wanted: it is theirs, or somebody else's, or still open. */
export type DispatchOutcome = 'dispatched' | 'gone' | 'open';

const { SEARCH_SUMMARY_RESULT_SIZE, SELF_DISPATCH_LIST_MAX_THRESHOLD_SIZE } = Globals.Internal;
const { BAD_REQUEST } = Globals.httpStatus;

/** By this state the server says that the order is still open, but not for this crew member. */
const NOT_ALLOWED = 2;

const RULES = 'OrderData.BusinessRuleData';
const STATE = 'OrderData.OrderStateData';

/** What each search asks for, besides the configured fields. */
const BASE_FIELDS = [
  'OrderNumber',
  `${RULES}.JobCode`,
  `${RULES}.IsSingleActivity`,
  `${RULES}.Location`,
  `${RULES}.IsEmergency`,
  `${RULES}.LatestOnSiteAt`,
  `${STATE}.TimeSense`,
];

/** Finds orders that nobody has yet, and has them dispatched to the crew member. Nothing of that is queued. */
export const SelfDispatch = new (class SelfDispatch {
  /**
   * Fills the list with the orders in a part of the map, and has it find further pages there. Gives whether the server has
   * answered; if not, the list stays as it is.
   */
  async search(bounds: LatLngBounds, signal: AbortSignal): Promise<boolean> {
    const store = getStore('MapSelfDispatchTaskViewStore');
    try {
      const { TotalCount, orders } = await find(bounds, 0, signal);
      if (signal.aborted) return false;
      store.batch(() => {
        store.removeAll();
        store.totalCount = Math.min(TotalCount, SELF_DISPATCH_LIST_MAX_THRESHOLD_SIZE);
        store.currentPage = 1;
        store.add(orders);
      });
      // Orders that have left the list since have left the server's as well, and the others have moved up.
      store.pageLoader = async () => (await find(bounds, store.count, signal)).orders;
      return true;
    } catch (failure) {
      logFailure('SelfDispatch.search', failure);
      return false;
    }
  }

  /** Forgets what was found. */
  reset(): void {
    const store = getStore('MapSelfDispatchTaskViewStore');
    store.pageLoader = undefined;
    store.removeAll();
  }

  /** Takes an order for the crew member, who is told if that can't be done. The order itself comes with a notice. */
  async dispatch(orderNumber: string): Promise<DispatchOutcome> {
    Logger.info(`Self dispatch of order ${orderNumber}`);
    const user = currentUser();
    const Dispatch = {
      AssignTo: user,
      DispatchBy: user,
      SubmittedAt: getCurrentTimestamp(),
      ...sentFrom.numbers(),
    };
    const response = await Comm.sendPutRequest(resource`orders/${orderNumber}/state`, JSON.stringify({ Dispatch }));
    if (isSuccess(response)) return 'dispatched';
    displayServerMessage(response);
    return isGone(response) ? 'gone' : 'open';
  }

  /** Gets the details of an order that isn't the crew's. Without them the crew member is told so. */
  async getDetails(orderNumber: string, signal: AbortSignal): Promise<Order | undefined> {
    const response = await Comm.sendGetRequest(resource`orders/${orderNumber}/details`, undefined, signal);
    if (signal.aborted) return undefined;
    try {
      if (isSuccess(response)) return readOrder(response);
      Logger.info(`No details of order ${orderNumber}: ${response.status} ${response.responseText}`);
    } catch (failure) {
      logFailure(`The details of order ${orderNumber} can't be read`, failure);
    }
    showAlert(text('InformationHeader'), text('ServerNotRespondingMsg'));
    return undefined;
  }

  /** Says how many milliseconds ago the orders were found. */
  prepareTimerString(age: number): string {
    const allMinutes = Math.floor(age / 60_000);
    const [hours, minutes] = [Math.floor(allMinutes / 60), allMinutes % 60];
    const parts = [hours && filledText('Hours', hours), minutes && filledText('Minutes', minutes)];
    return filledText('LastUpdatedAgo', parts.filter(Boolean).join(' ') || text('LessThanAMinute'));
  }

  /** Says in which order the server gives them. */
  buildSortedByString(): string {
    return filledText('SortBy', [text('IsEmergencySortLabel'), text('LatestOnSiteAtSortLabel')].join(', '));
  }
})();

/** Asks for one page of the orders in a part of the map. What comes too late is empty. */
async function find(bounds: LatLngBounds, from: number, signal: AbortSignal) {
  Logger.info(`Searching for open orders in ${bounds.toBBoxString()}, from place ${from}`);
  const query = JSON.stringify(prepareQuery(bounds, from));
  const response = await SearchServerComm.sendPostRequest('order/userAssignable', query, signal);
  if (signal.aborted) return { TotalCount: 0, orders: [] };
  if (!isSuccess(response)) {
    displayServerMessage(response);
    throw new Error(`Failed to get the list of items to self dispatch: ${response.status} ${response.statusText}`);
  }
  const { TotalCount = 0, CustomOrders } = JSON.parse(response.responseText);
  const { type } = getStore('MapSelfDispatchTaskViewStore');
  return { TotalCount, orders: elementsOf(CustomOrders).map((order) => type!.read(order)) as OpenOrder[] };
}

/** The keys of filters and sorters are whole paths. */
function prepareQuery(bounds: LatLngBounds, from: number) {
  const [topLeft, bottomRight] = [bounds.getNorthWest(), bounds.getSouthEast()].map(({ lat, lng }) => [lng, lat]);
  const { fields = [] } = getConfigValue('SelfDispatchModel') ?? {};
  const configured = fields.map(({ mapping }) => mapping).filter((path) => path && !BASE_FIELDS.includes(path));
  return {
    query: {
      filters: [
        { [`${RULES}.Location`]: { geoBoundingBox: { topLeft, bottomRight } } },
        { [`${STATE}.OrderState`]: ['0'] },
        { [`${STATE}.TimeSense`]: ['1', '3'] },
        { [`${RULES}.IsClearedForDispatch`]: ['true'] },
        { [`${RULES}.IsSingleActivity`]: ['true'] },
      ],
    },
    from,
    size: SEARCH_SUMMARY_RESULT_SIZE,
    sort: [
      { [`${RULES}.IsEmergency`]: { order: 'desc', priority: 1 } },
      { [`${RULES}.LatestOnSiteAt`]: { order: 'asc', priority: 2 } },
    ],
    customInputs: { userAssignable: currentUser() },
    includeFields: [...BASE_FIELDS, ...configured],
  };
}

function isGone({ status, responseText }: ServerResponse): boolean {
  const reply = readJson(responseText);
  return status === BAD_REQUEST && !!reply && reply.Status !== NOT_ALLOWED;
}

/** Reads an order for its details alone. It has no charts of its activities: nobody has reviewed any. */
function readOrder({ responseText }: ServerResponse): Order {
  const reply = JSON.parse(responseText);
  const { Activities } = reply.Order;
  if (Activities) Activities.Activity = elementsOf(Activities.Activity);
  const order = getStore('TaskDetailStore').type!.read(reply);
  if (!order.data.OrderNumber) throw new Error('The order has no number');
  order.set({ Activities: null });
  return order;
}
