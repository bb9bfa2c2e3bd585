import type { Order, TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { MapUtil } from 'Morlan/common/map/MapUtil';

const ADDRESS = ['SlrAddress', 'SlrAddressSupp', 'SlrCity', 'SlrState', 'SlrZip'] as const;

/** What a text field holds where the server sent an element that says of itself that it has no value. */
const NO_VALUE = String({});

/** The address of an order as map providers look for it. Empty where the order has none. */
export function addressOf({ data }: Order): string {
  const parts = ADDRESS.map((name) => data[name] ?? '').filter((part) => part.trim() && part !== NO_VALUE);
  return parts.map((part) => `${part}, `).join('');
}

type Position = Pick<TaskDetailData, 'PositionLatitude' | 'PositionLongitude'>;

/** Latitude and longitude, where there are any. What was never set is 0. */
export function positionOf({ PositionLatitude, PositionLongitude }: Position): [number, number] | undefined {
  const isKnown =
    PositionLatitude && PositionLongitude && MapUtil.checkLatLngIsValid(PositionLatitude, PositionLongitude);
  return isKnown ? [PositionLatitude, PositionLongitude] : undefined;
}
