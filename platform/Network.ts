import { facility } from './facility';
import { browserEvent, type Listen } from './Signal';

export interface NetworkFacility {
  readonly online: boolean;
  /** "none" without a network, else the kind of connection, "unknown" when the device doesn't tell it. */
  readonly type: string;
  readonly onOnline: Listen;
  readonly onOffline: Listen;
}

declare global {
  interface Navigator {
    readonly connection?: { readonly type?: string };
  }
}

class BrowserNetwork implements NetworkFacility {
  readonly onOnline = browserEvent('Network.onOnline', window, 'online');
  readonly onOffline = browserEvent('Network.onOffline', window, 'offline');

  get online(): boolean {
    return navigator.onLine;
  }

  get type(): string {
    return this.online ? (navigator.connection?.type ?? 'unknown') : 'none';
  }
}

export const network = facility('Network', new BrowserNetwork());
