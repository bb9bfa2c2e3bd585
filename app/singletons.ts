import { FileUtil } from 'Morlan/common/FileUtil';
import { Internationalization } from 'Morlan/common/Internationalization';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Version } from 'Morlan/mobile/common/Version';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';

/** What runs from start to end of the client and listens for itself, in the order in which it starts. */
const SINGLETONS: readonly { start(): void }[] = [
  Internationalization,
  Version,
  FileUtil,
  DevicePosition,
  UserPreference,
  TaskPersist,
];

export function startSingletons(): void {
  for (const singleton of SINGLETONS) singleton.start();
}
