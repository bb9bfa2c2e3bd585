import { LoggerUtilities } from 'Morlan/mobile/common/LoggerUtilities';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Values } from 'framework/data/fields';
import { logFailure } from 'platform/log';
import { getCurrentTimestamp } from './timestamps';

type Degrees = number | null | undefined;

/** Notes in a request who sends it and from where. Of a position that is known by half both halves stay empty. */
export function updateRequestRecord<R extends DataRecord>(record: R, latitude: Degrees, longitude: Degrees): R {
  const isKnown = typeof latitude === 'number' && typeof longitude === 'number';
  record.set({
    Latitude: isKnown ? latitude : '',
    Longitude: isKnown ? longitude : '',
    UserID: LoggerUtilities.getCurrentUserID(),
  });
  return record;
}

/** Notes below a member of a message from where and when it is sent; nothing when the message can't take it. */
export function addGeoAndSubmitTimeToJson(nodeName: string, message: Values = {}): Values | undefined {
  try {
    message[nodeName] ??= {};
    const { latitude: Latitude, longitude: Longitude } = DevicePosition.getGeoLatLong();
    Object.assign(message[nodeName], { Latitude, Longitude, SubmittedAt: getCurrentTimestamp() });
    return message;
  } catch (failure) {
    logFailure(`Error adding lat/long and timestamp for ${nodeName} ex`, failure);
    return undefined;
  }
}
