import { device } from './Device';
import { facility } from './facility';
import { type Fix, location } from './Location';
import { network } from './Network';
import { Odometer } from './Odometer';
import { type Listen, type Release, Signal } from './Signal';

/** By the names that native services take. A browser needs the seconds between two heartbeats alone. */
export interface BackgroundLocationSettings {
  readonly heartbeatInterval: number;
  readonly [name: string]: unknown;
}

/** Something that can tell where the device is, or that it is time to look. */
export interface BackgroundEvent {
  type:
    | 'Location'
    | 'Error'
    | 'MotionChange'
    /** Comes again and again while the device stands still. */
    | 'Heartbeat'
    | 'ActivityChange'
    | 'ProviderChange'
    | 'Connectivitychange'
    | 'GeoFence'
    | 'GeofencesChange'
    | 'PowerSaveChange';
  fix?: Fix;
  /** What else there is to say, for the log. */
  detail?: unknown;
}

/** Follows the device for as long as it is asked to, in a native shell also when nobody looks at the client. */
export interface BackgroundLocationFacility {
  /** Where the device is. A browser doesn't know that while the client is hidden, nor before the next fix. */
  readonly currentFix: Fix | undefined;
  /** Tells of the current fix, if there is one. Takes other settings when it has started already. */
  start(settings: BackgroundLocationSettings): Promise<void>;
  stop(): Promise<void>;
  /** Asks the device where it is. Gives nothing when it can't tell. */
  requestFix(): Promise<Fix | undefined>;
  /** The metres travelled since the last reset. */
  readOdometer(): Promise<number>;
  resetOdometer(): Promise<void>;
  readonly onEvent: Listen<[event: BackgroundEvent]>;
}

/** Stands on the watch that all others in the client look at, too. Knows no activities, geofences or power saving. */
class BrowserBackgroundLocation implements BackgroundLocationFacility {
  readonly #event = new Signal<[event: BackgroundEvent]>('BackgroundLocation.onEvent', () => {
    // A device that rests needn't tell again where it is.
    location.onFix((fix) => {
      if (!document.hidden) this.currentFix = fix;
    });
    device.onHide(() => {
      this.currentFix = undefined;
    });
  });
  readonly #permission = new Signal<[state: PermissionState]>('BackgroundLocation.permission', async () => {
    // An Android WebView has no permissions to be asked for.
    const status = await navigator.permissions?.query({ name: 'geolocation' });
    if (status) status.onchange = () => this.#permission.fire(status.state);
  });
  readonly #odometer = new Odometer();
  #releases: Release[] = [];
  #isMoving = false;
  /** Since the last heartbeat. */
  #hasMoved = false;

  readonly onEvent = this.#event.listen;

  currentFix: Fix | undefined;

  async start({ heartbeatInterval }: BackgroundLocationSettings): Promise<void> {
    this.#end();
    const tell = (type: BackgroundEvent['type'], detail: unknown) => this.#event.fire({ type, detail });
    const heartbeat = setInterval(() => this.#beat(), heartbeatInterval * 1000);
    this.#releases = [
      () => clearInterval(heartbeat),
      location.onFix((fix) => this.#take(fix)),
      location.onError((failure) => tell('Error', failure)),
      network.onOnline(() => tell('Connectivitychange', { connected: true })),
      network.onOffline(() => tell('Connectivitychange', { connected: false })),
      this.#permission.listen((state) => tell('ProviderChange', { permission: state })),
    ];
    location.follow();
    if (this.currentFix) this.#take(this.currentFix);
  }

  async stop(): Promise<void> {
    this.#end();
  }

  /** The watch asks all the time. */
  async requestFix(): Promise<Fix | undefined> {
    return this.currentFix;
  }

  async readOdometer(): Promise<number> {
    return this.#odometer.metres;
  }

  async resetOdometer(): Promise<void> {
    this.#odometer.reset(this.currentFix);
  }

  #end(): void {
    for (const release of this.#releases) release();
    this.#releases = [];
  }

  #take(fix: Fix): void {
    if (document.hidden) return;
    if (this.#odometer.take(fix)) this.#hasMoved = true;
    this.#event.fire({ type: 'Location', fix });
  }

  #beat(): void {
    const fix = this.currentFix;
    if (!fix) return;
    const hasMoved = this.#hasMoved;
    this.#hasMoved = false;
    if (hasMoved !== this.#isMoving) {
      this.#isMoving = hasMoved;
      this.#event.fire({ type: 'MotionChange', fix });
    } else if (!hasMoved) this.#event.fire({ type: 'Heartbeat', fix });
  }
}

export const backgroundLocation = facility('BackgroundLocation', new BrowserBackgroundLocation());
