import { getStore } from 'Mobile/store/getStore';
import { setDevicePatterns } from 'Morlan/common/devicePatterns';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Profile } from 'framework/application/Profile';
import type { Container } from 'framework/ui/Container';
import { device } from 'platform/Device';
import { push } from 'platform/Push';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    /** The profile's own main pane. */
    mainPane: typeof Container;
  }
}

/** What the phone and the tablet profile do alike when they start. */
export abstract class Base extends Profile {
  abstract getProfileScreenOrientation(): 'portrait' | 'landscape';

  override launch(): void {
    this.#startPush();
    setDevicePatterns();
    if (device.system === 'Android') device.onBackButton(() => Logger.info('Ignoring back button'));
    this.setScreenOrientation();
  }

  async setScreenOrientation(): Promise<void> {
    const orientation = this.getProfileScreenOrientation();
    if (!(await device.lockOrientation(orientation))) {
      Logger.warn(`Screen orientation not set: ${orientation}`);
    }
  }

  /** Android's notifications come through the socket that the sign-in opens. */
  #startPush(): void {
    Globals.pushNotification = push;
    if (device.system === 'Android') return;
    push.onToken((token) => this.#keepToken(token));
    push.onError((message) => Logger.error(`Push Notification: An error occurred:${message}`));
    if (device.system === 'iOS') this.#clearBadge();
  }

  /** The log-on message carries it. */
  #keepToken(DeviceToken: string): void {
    const store = getStore('ApplicationStore');
    const record = store.first;
    if (record) record.set({ DeviceToken });
    else store.add({ DeviceToken });
    store.sync();
  }

  async #clearBadge(): Promise<void> {
    if (await push.setBadge(0)) Logger.info('Application badge cleared');
    else Logger.warn('Unable to clear application badge');
  }
}
