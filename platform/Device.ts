import { facility } from './facility';
import { log, logFailure } from './log';
import { shortPattern } from './patterns';
import { browserEvent, type Listen, Milestone, Signal } from './Signal';

/** The system that the crew member sees. */
export type System = 'Windows' | 'iOS' | 'Android' | 'MacOS';

export type DeviceType = 'Phone' | 'Tablet' | 'Desktop';

export interface DeviceFacility {
  readonly system: System;
  readonly type: DeviceType;
  /** Stays the same for the life of the installation. */
  readonly id: string;
  /** Known once the device is ready. */
  readonly version: string;
  /** Known once the device is ready. */
  readonly model: string;
  /** What its owner calls the device; a browser doesn't know. */
  readonly name?: string;
  /** Version of the native shell, when the client runs in one. */
  readonly shell?: string;

  /** Language with its region, "tr-TR". */
  readonly language: string;
  /** Short date in letters, "dd.MM.yyyy". */
  readonly datePattern: string;
  /** Short time in letters, "h:mm a". */
  readonly timePattern: string;
  readonly decimalSymbol: string;

  /** Called once by the application, when everybody who waits for the device listens. */
  start(): Promise<void>;
  /** Comes once; who listens later is called at once. */
  readonly onReady: Listen;
  /** The client is back in front. */
  readonly onResume: Listen;
  readonly onHide: Listen;
  /** Comes once everybody has heard that the client is hidden. It may be gone the next moment. */
  readonly onHidden: Listen;
  /** The system's back button. From the first tap after somebody listens, it doesn't leave the client any more. */
  readonly onBackButton: Listen;

  /** Asks for permissions, by the system's own names, before they are needed. False: the device can't be asked so. */
  requestPermissions(names: readonly string[]): Promise<boolean>;
  /** False: it can't be locked here. */
  lockOrientation(orientation: 'portrait' | 'landscape'): Promise<boolean>;
  /** Loads the client anew, without the link it was opened with. */
  restart(): void;
  /** Takes the link out of the address of the client, or loading it anew would act on it again. */
  forgetLink(): void;
}

interface UserAgentFacts {
  platform: string;
  platformVersion: string;
  model: string;
}

declare global {
  interface Navigator {
    readonly userAgentData?: { getHighEntropyValues(names: (keyof UserAgentFacts)[]): Promise<UserAgentFacts> };
  }
}

const PHONE_BELOW = 600;

/** State of the history entry that the client stays at. */
const FRONT = 'front';

class BrowserDevice implements DeviceFacility {
  readonly #ready = new Milestone('Device.onReady');
  readonly #backButton = new Signal('Device.onBackButton', () => this.#watchBackButton());

  readonly onReady = this.#ready.listen;
  readonly onResume = browserEvent('Device.onResume', document, 'visibilitychange', () => !document.hidden);
  readonly onHide = browserEvent('Device.onHide', document, 'visibilitychange', () => document.hidden);
  // The window hears of it after the document, whoever listens there.
  readonly onHidden = browserEvent('Device.onHidden', window, 'visibilitychange', () => document.hidden);
  readonly onBackButton = this.#backButton.listen;

  readonly system = systemOf(navigator.userAgent);
  readonly type = askedType() ?? typeOf(this.system);
  #newId: string | undefined;
  version = /(?:Android|OS|OS X|NT) ([\d._]+)/.exec(navigator.userAgent)?.[1]?.replaceAll('_', '.') ?? '';
  model = /\(([^;)]+)/.exec(navigator.userAgent)?.[1] ?? '';

  get id(): string {
    const id = localStorage.getItem('deviceID');
    if (id) return id;
    this.#newId ??= crypto.randomUUID();
    try {
      localStorage.setItem('deviceID', this.#newId);
    } catch {
      // Without room for it, it holds until the client ends.
    }
    return this.#newId;
  }

  get language(): string {
    const { language, region } = browserLocale().maximize();
    return `${language}-${region}`;
  }

  get datePattern(): string {
    return shortPattern(this.language, { dateStyle: 'short' });
  }

  get timePattern(): string {
    return shortPattern(this.language, { timeStyle: 'short' });
  }

  get decimalSymbol(): string {
    const format = new Intl.NumberFormat(this.language, { numberingSystem: 'latn' });
    return format.formatToParts(0.5).find(({ type }) => type === 'decimal')!.value;
  }

  async start(): Promise<void> {
    keepStorage().catch((failure) => logFailure('Device.start', failure));
    const facts = await navigator.userAgentData
      ?.getHighEntropyValues(['platformVersion', 'model'])
      .catch(() => undefined);
    if (facts) {
      this.version = facts.platformVersion;
      this.model = facts.model || facts.platform;
    }
    this.#ready.reach();
  }

  /** A browser asks by itself when a permission is first needed. Asked too early too often, it refuses for good. */
  async requestPermissions(): Promise<boolean> {
    return false;
  }

  async lockOrientation(orientation: 'portrait' | 'landscape'): Promise<boolean> {
    try {
      await screen.orientation.lock(orientation);
      return true;
    } catch {
      return false;
    }
  }

  restart(): void {
    location.replace(plainAddress());
  }

  forgetLink(): void {
    history.replaceState(history.state, '', plainAddress());
  }

  /**
   * The button goes one entry back in the page's history, and the client returns to the entry in front. A browser
   * passes over entries from before the first tap.
   */
  #watchBackButton(): void {
    addEventListener('pointerup', addFrontEntry, { capture: true, once: true });
    addEventListener('popstate', () => {
      if (history.state === FRONT) this.#backButton.fire();
      else history.forward();
    });
  }
}

function addFrontEntry(): void {
  // The page may have been loaded anew there.
  if (history.state === FRONT) return;
  const { href } = location;
  // A link that still waits in the address must not come back with the entry behind.
  history.replaceState(null, '', plainAddress());
  history.pushState(FRONT, '', href);
}

/** The client's address without the link that it was opened with. */
function plainAddress(): URL {
  const type = askedType();
  return new URL(type ? `.?deviceType=${type}` : '.', location.href);
}

function systemOf(userAgent: string): System {
  if (/Android/.test(userAgent)) return 'Android';
  if (/iPhone|iPad/.test(userAgent)) return 'iOS';
  // An iPad reports itself as a Mac, but no Mac has a touch screen.
  if (/Macintosh/.test(userAgent)) return navigator.maxTouchPoints || /Mobile/.test(userAgent) ? 'iOS' : 'MacOS';
  // Large Android tablets ask for the pages of desktops, and report themselves as such. Their processor gives them away.
  if (navigator.maxTouchPoints && navigator.platform.startsWith('Linux a')) return 'Android';
  // Other desktops show what crews see on theirs, which run Windows.
  return 'Windows';
}

/** Some systems give their browser a language that none can read, "en-US@posix". */
function browserLocale(): Intl.Locale {
  try {
    return new Intl.Locale(navigator.language);
  } catch {
    return new Intl.Locale(new Intl.DateTimeFormat().resolvedOptions().locale);
  }
}

/** The type that the start address asks for. */
function askedType(): DeviceType | undefined {
  const asked = new URLSearchParams(location.search).get('deviceType');
  return (['Phone', 'Tablet', 'Desktop'] as const).find((type) => type === asked);
}

function typeOf(system: System): DeviceType {
  const hasTouch = navigator.maxTouchPoints > 0 || system === 'iOS';
  // A tablet can share its screen with another app. A window that isn't laid out yet has no width.
  const windowWidth = hasTouch ? Infinity : innerWidth || Infinity;
  if (Math.min(screen.width, screen.height, windowWidth) < PHONE_BELOW) return 'Phone';
  return hasTouch ? 'Tablet' : 'Desktop';
}

/** Asks the browser to keep the client's data when it runs short of space, until it has agreed. */
async function keepStorage(): Promise<void> {
  if (await navigator.storage.persisted()) return;
  log('INFO', `Persistent storage ${(await navigator.storage.persist()) ? 'granted' : 'refused'}`);
}

export const device = facility('Device', new BrowserDevice());
