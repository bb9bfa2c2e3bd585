import { facility } from './facility';
import { attempt } from './log';
import { type Listen, Signal } from './Signal';

/** Where the device is: degrees, and metres above the sea; the accuracies are radii in metres. */
export interface Fix {
  latitude: number;
  longitude: number;
  altitude: number | null;
  accuracy: number;
  altitudeAccuracy: number | null;
}

/** Why there is no fix. */
export interface PositionFailure {
  kind: 'denied' | 'unavailable' | 'timeout';
  message: string;
}

export interface LocationFacility {
  /** The last fix there was, without asking the device again. */
  readonly lastFix: Fix | undefined;
  /** Asks the device for a fresh fix. Answers within 15 seconds, with nothing when there is none. */
  requestFix(): Promise<Fix | undefined>;
  /** From now on the device tells every new fix by itself, for as long as the client can be seen. */
  follow(): void;
  readonly onFix: Listen<[fix: Fix]>;
  readonly onError: Listen<[failure: PositionFailure]>;
}

const TIMEOUT = 15_000;

/** By the browser's numbers. */
const KINDS = [undefined, 'denied', 'unavailable', 'timeout'] as const;

class BrowserLocation implements LocationFacility {
  readonly #fix = new Signal<[fix: Fix]>('Location.onFix');
  readonly #error = new Signal<[failure: PositionFailure]>('Location.onError');

  readonly onFix = this.#fix.listen;
  readonly onError = this.#error.listen;

  lastFix: Fix | undefined;
  #isFollowing = false;
  #watch: number | undefined;

  follow(): void {
    if (this.#isFollowing) return;
    this.#isFollowing = true;
    document.addEventListener('visibilitychange', () => this.#followWhileSeen());
    attempt('Location.follow', () => this.#followWhenAllowed());
    this.#followWhileSeen();
  }

  /** A refusal ends the watch. */
  async #followWhenAllowed(): Promise<void> {
    // An Android WebView has no permissions to be asked for.
    const status = await navigator.permissions?.query({ name: 'geolocation' });
    status?.addEventListener('change', () => {
      if (status.state === 'granted') this.#followWhileSeen();
    });
  }

  #followWhileSeen(): void {
    this.#endWatch();
    if (document.hidden) return;
    const fail = (failure: GeolocationPositionError) => this.#error.fire(toFailure(failure));
    const options = { enableHighAccuracy: true };
    this.#watch = navigator.geolocation.watchPosition((position) => this.#keep(position), fail, options);
  }

  #endWatch(): void {
    if (this.#watch !== undefined) navigator.geolocation.clearWatch(this.#watch);
    this.#watch = undefined;
  }

  async requestFix(): Promise<Fix | undefined> {
    try {
      return await Promise.race([this.#ask(), timeOut()]);
    } catch (failure) {
      this.#error.fire(toFailure(failure as GeolocationPositionError));
      return undefined;
    }
  }

  /** A fix that comes after the time-out still counts as the last one. */
  #ask(): Promise<Fix> {
    return new Promise((resolve, reject) => {
      const keep = (position: GeolocationPosition) => resolve(this.#keep(position));
      // While a watch runs, Chromium doesn't answer before the device has moved.
      this.#endWatch();
      navigator.geolocation.getCurrentPosition(keep, reject, { enableHighAccuracy: true, timeout: TIMEOUT });
      if (this.#isFollowing) this.#followWhileSeen();
    });
  }

  #keep({ coords }: GeolocationPosition): Fix {
    const { latitude, longitude, altitude, accuracy, altitudeAccuracy } = coords;
    const fix = { latitude, longitude, altitude, accuracy, altitudeAccuracy };
    this.lastFix = fix;
    this.#fix.fire(fix);
    return fix;
  }
}

function toFailure({ code, message }: Pick<GeolocationPositionError, 'code' | 'message'>): PositionFailure {
  return { kind: KINDS[code] ?? 'unavailable', message };
}

/** The browser's own time-out stands still while it asks for permission. */
function timeOut(): Promise<never> {
  return new Promise((_, reject) =>
    setTimeout(() => reject({ code: 3, message: 'No position within 15 seconds' }), TIMEOUT),
  );
}

export const location = facility('Location', new BrowserLocation());
