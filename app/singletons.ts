import { Internationalization } from 'Morlan/common/Internationalization';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Version } from 'Morlan/mobile/common/Version';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';

/** What runs from start to end of the client and listens for itself, in the order in which it starts. */
const SINGLETONS: readonly { start(): void }[] = [Internationalization, Version, DevicePosition, UserPreference];

export function startSingletons(): void {
  for (const singleton of SINGLETONS) singleton.start();
}
