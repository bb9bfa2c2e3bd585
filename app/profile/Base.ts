import { getStore } from 'Mobile/store/getStore';
import type { CountdownPanel } from 'Mobile/view/CountdownPanel';
import type { LockScreen } from 'Mobile/view/LockScreen';
import type { EntryPanelConfig } from 'Mobile/view/orderEntries';
import { setDevicePatterns } from 'Morlan/common/devicePatterns';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { clearBadge } from 'Morlan/mobile/common/utilities/clearBadge';
import { Profile } from 'framework/application/Profile';
import type { ComponentConfig } from 'framework/ui/Component';
import type { Container } from 'framework/ui/Container';
import type { Panel } from 'framework/ui/Panel';
import { device } from 'platform/Device';
import { push } from 'platform/Push';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    /** The profile's own main pane. */
    mainPane: typeof Container;
    /** What the profile shows once a user has signed in. */
    taskPane: typeof Container;
    /** Has something filled in and sent. */
    entryPanel: new (
      config: EntryPanelConfig,
    ) => Panel;
    /** Counts down to an emergency of the crew. */
    emergencyPanel: new (
      config: ComponentConfig,
    ) => CountdownPanel;
    /** Keeps the device from everybody during the emergency. */
    lockScreen: new (
      config: ComponentConfig,
    ) => LockScreen;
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

  /** What the server sends is heard later, once the orders are there. */
  #startPush(): void {
    Globals.pushNotification = push;
    push.onError((message) => Logger.error(`Push Notification: An error occurred:${message}`));
    if (device.system === 'Android') return;
    push.onToken((token) => this.#keepToken(token));
    clearBadge('Application badge cleared', 'Unable to clear application badge');
  }

  /** The log-on message carries it. */
  #keepToken(DeviceToken: string): void {
    const store = getStore('ApplicationStore');
    const record = store.first;
    if (record) record.set({ DeviceToken });
    else store.add({ DeviceToken });
    store.sync();
  }
}
