import type { AppsFacility } from './Apps';
import type { BackgroundLocationFacility } from './BackgroundLocation';
import type { CameraFacility } from './Camera';
import type { DeviceFacility } from './Device';
import type { FilesFacility } from './Files';
import type { LocationFacility } from './Location';
import type { NetworkFacility } from './Network';
import type { PushFacility } from './Push';
import type { SandboxFacility } from './Sandbox';
import type { ScannerFacility } from './Scanner';

export interface Facilities {
  Apps: AppsFacility;
  BackgroundLocation: BackgroundLocationFacility;
  Camera: CameraFacility;
  Device: DeviceFacility;
  Files: FilesFacility;
  Location: LocationFacility;
  Network: NetworkFacility;
  Push: PushFacility;
  Scanner: ScannerFacility | undefined;
  Sandbox: SandboxFacility;
}

declare global {
  /** Set by a native shell, before the client's script runs, to the facilities that it serves itself. */
  var nativeShell: Partial<Facilities> | undefined;
}

/** The facility in use: the native shell's where it has one, otherwise the browser's. */
export function facility<Name extends keyof Facilities>(name: Name, browser: Facilities[Name]): Facilities[Name] {
  return globalThis.nativeShell?.[name] ?? browser;
}
