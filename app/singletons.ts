import { FileUtil } from 'Morlan/common/FileUtil';
import { Internationalization } from 'Morlan/common/Internationalization';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Version } from 'Morlan/mobile/common/Version';
import { AndroidPermissions } from 'Morlan/mobile/logic/AndroidPermissions';
import { ExtendedLogOnOff } from 'Morlan/mobile/logic/ExtendedLogOnOff';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';
import { attempt } from 'platform/log';

/** What runs from start to end of the client and listens for itself, in the order in which it starts. */
const SINGLETONS: { [name: string]: { start(): void } } = {
  Internationalization,
  Version,
  FileUtil,
  DevicePosition,
  UserPreference,
  Comm,
  TaskPersist,
  ExtendedLogOnOff,
  AndroidPermissions,
};

export function startSingletons(): void {
  for (const [name, singleton] of Object.entries(SINGLETONS)) attempt(`${name}.start`, () => singleton.start());
}
