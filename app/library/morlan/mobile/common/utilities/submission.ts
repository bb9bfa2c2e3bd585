import { LoggerUtilities } from 'Morlan/mobile/common/LoggerUtilities';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Values } from 'framework/data/fields';
import { logFailure } from 'platform/log';
import { getCurrentTimestamp } from './timestamps';

type Position<T> = Record<'Latitude' | 'Longitude', T>;

/**
 * From where a message is sent, in the spellings that the server reads. A new message takes `numbers`, unless its server
 * asks for another one.
 */
export const sentFrom = {
  /** Left out where it isn't known. */
  numbers: () => position((degrees) => degrees),
  /** Empty where it isn't known. */
  numbersOrEmpty: () => position((degrees) => degrees ?? ''),
  /** Null where it isn't known: records leave that out of their messages. */
  texts: () => position((degrees) => degrees?.toString() ?? null),
  /** Empty where it isn't known. */
  textsOrEmpty: () => position((degrees) => degrees?.toString() ?? ''),
};

function position<T>(write: (degrees: number | undefined) => T): Position<T> {
  const { latitude, longitude } = DevicePosition.getGeoLatLong();
  return { Latitude: write(latitude), Longitude: write(longitude) };
}

/** Notes in a request who sends it and from where. */
export function updateRequestRecord<R extends DataRecord>(record: R): R {
  record.set({ ...sentFrom.numbersOrEmpty(), UserID: LoggerUtilities.getCurrentUserID() });
  return record;
}

/** Notes below a member of a message from where and when it is sent; nothing when the message can't take it. */
export function addGeoAndSubmitTimeToJson(nodeName: string, message: Values = {}): Values | undefined {
  try {
    message[nodeName] ??= {};
    Object.assign(message[nodeName], { ...sentFrom.numbers(), SubmittedAt: getCurrentTimestamp() });
    return message;
  } catch (failure) {
    logFailure(`Error adding lat/long and timestamp for ${nodeName} ex`, failure);
    return undefined;
  }
}
