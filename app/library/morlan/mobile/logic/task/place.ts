import type { Order, TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { MapUtil } from 'Morlan/common/map/MapUtil';

const ADDRESS = ['SlrAddress', 'SlrAddressSupp', 'SlrCity', 'SlrState', 'SlrZip'] as const;

/** The address of an order as map providers look for it. Empty where the order has none. */
export function addressOf({ data }: Order): string {
  const values: unknown[] = ADDRESS.map((name) => data[name]);
  const parts = values.filter((part) => typeof part === 'string' && part.trim());
  return parts.map((part) => `${part}, `).join('');
}

type Position = Pick<TaskDetailData, 'PositionLatitude' | 'PositionLongitude'>;

/** Latitude and longitude, where there are any. What was never set is 0. Some deployments keep them as texts. */
export function positionOf({ PositionLatitude, PositionLongitude }: Position): [number, number] | undefined {
  const [latitude, longitude] = [Number(PositionLatitude), Number(PositionLongitude)];
  const isKnown = latitude && longitude && MapUtil.checkLatLngIsValid(latitude, longitude);
  return isKnown ? [latitude, longitude] : undefined;
}
