import { device, type System } from 'platform/Device';
import { Logger } from './Logger';

/** What the client tells the server of itself. The build's own part is there once the device is ready. */
interface AppInfo {
  clientType: number;
  platformType: number;
  version?: string;
  internalVersion?: string;
  /** Product name and version, for people. */
  about?: string;
  gitCommitId?: string;
}

/** The numbers that the server knows the systems by. */
const PLATFORM_TYPES: Record<System, number> = { Windows: 2, iOS: 3, Android: 4, MacOS: 0 };

export const Version = new (class Version {
  readonly appInfo: AppInfo = { clientType: 14, platformType: this.getPlatformType() };

  start(): void {
    device.onReady(() => this.loadAppInfoFromDisk());
  }

  getPlatformType(): number {
    return PLATFORM_TYPES[device.system];
  }

  async loadAppInfoFromDisk(): Promise<void> {
    const response = await fetch('/data/AppInfo.json').catch(() => Response.error());
    const build = response.ok && (await response.json().catch(() => undefined));
    if (build) Object.assign(this.appInfo, build.data);
    else Logger.error(`Could not get app build info ${response.status}`);
  }
})();
