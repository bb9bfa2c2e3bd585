import { app } from 'Mobile/app';
import { USER_STATE } from 'Mobile/model/UserSessionModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { isSuccess } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { type BackgroundEvent, backgroundLocation } from 'platform/BackgroundLocation';
import { device } from 'platform/Device';
import type { Fix } from 'platform/Location';
import { metresBetween } from 'platform/metresBetween';
import { AutoEnrouteOnsite, isSignedIn } from './AutoEnrouteOnsite';
import { Emergency } from './Emergency';
import { Login } from './Login';
import { getSession } from './login/session';
import { positionOf } from './task/place';
import { getActiveOrderRecord } from './task/transitions';

/** A start of the client has more urgent things to do for so many milliseconds. */
const START_DELAY = 5000;

/** Milliseconds for each second between two reports: the device's own heartbeats come first, if they come. */
const HEARTBEAT_DELAY = 1050;

/**
 * Tells the desk where the crew is: as often as the server wants it, and each time that the crew has got far enough. Tells
 * the client when the crew has set out for an order, or has arrived there.
 */
export const Position = new (class Position {
  #last: { fix: Fix; time: number } | undefined;
  #isAsking = false;
  #isHeartbeatDue = false;

  start(): void {
    backgroundLocation.onEvent((event) => this.#onEvent(event));
    device.onReady(() => setTimeout(() => this.startPositionService(), START_DELAY));
    app.on('userSettingsLoaded', () => this.startPositionService());
    // Also with a session that goes on.
    app.on('appActivated', () => this.resetOdometer());
    app.on('UserStateChanged', (state) => {
      if (state === USER_STATE.AVAILABLE) this.resetOdometer();
    });
    Emergency.on('ended', () => this.resetOdometer());
    Login.on('closing', () => this.stopPositionService());
  }

  /** Follows the device if the server wants anything that needs that. */
  startPositionService(): void {
    if (!isCarried()) {
      log('startPositionService', 'Is not iOS or Android, will not start location update service');
      return;
    }
    const { time, distance } = intervals();
    const isNeeded =
      time || distance || AutoEnrouteOnsite.autoEnrouteEnabled() || AutoEnrouteOnsite.autoOnsiteEnabled();
    if (!isNeeded) {
      log('startPositionService', 'Features requiring GPS are disabled, will not start location update service');
      this.stopPositionService();
      return;
    }
    backgroundLocation.start({ ...Globals.POSITION_CONFIG, ...(time && { locationUpdateInterval: time * 1000 }) });
    log('startPosition', `Started location update service, time: ${time}, distance: ${distance}`);
  }

  /** Whoever saves the session next saves that nobody is followed any more, or the next start would go on with it. */
  stopPositionService(): void {
    if (!isCarried()) return;
    getSession()?.set({ GpsDistanceInterval: 0, GpsTimeInterval: 0 });
    const settings = getStore('UserSettingsStore');
    settings.first?.set({ AutoEnroute: false, AutoOnsite: false });
    settings.sync();
    backgroundLocation.stop();
    log('stopPositionService', 'Stopped location update service');
  }

  /** From here on the crew has to travel the whole distance to be on its way. */
  resetOdometer(): void {
    if (AutoEnrouteOnsite.autoEnrouteEnabled()) backgroundLocation.resetOdometer();
  }

  #onEvent({ type, fix, detail }: BackgroundEvent): void {
    const what = fix ? ` lat:${fix.latitude} lng:${fix.longitude} acc:${fix.accuracy}` : JSON.stringify(detail);
    // Fixes can come each second.
    Logger[type === 'Location' ? 'verbose' : 'info'](`[position] [on${type}]: ${what}`);
    this.#decide(type, fix);
    if (type !== 'Location' || !fix || !isSignedIn()) return;
    this.#checkArrival(fix);
    this.#checkDeparture();
  }

  /** Reports the position if that is due. An event without a fix can still say that it is time. */
  #decide(type: string, fix = backgroundLocation.currentFix): void {
    this.#scheduleHeartbeat();
    if (!isSignedIn()) return;
    if (fix) {
      const reason = this.#reasonToReport(fix);
      if (!reason) return;
      log('processEvent', `${reason}, sending a position`);
      this.#send(fix, type);
    } else if (!this.#last) this.#requestFix(type);
  }

  #reasonToReport(fix: Fix): string | undefined {
    if (!this.#last) return 'No previous sent position';
    const { time, distance } = intervals();
    const seconds = Math.trunc((Date.now() - this.#last.time) / 1000);
    if (time && seconds >= time) return `Time difference: ${seconds} seconds`;
    const metres = Math.trunc(metresBetween(this.#last.fix, fix));
    return distance && metres >= distance ? `Distance difference: ${metres} meters` : undefined;
  }

  async #requestFix(type: string): Promise<void> {
    if (this.#isAsking) return;
    this.#isAsking = true;
    const fix = await backgroundLocation.requestFix().finally(() => {
      this.#isAsking = false;
    });
    if (fix) this.#decide(`deferred_${type}`, fix);
  }

  /** A report that gets lost isn't repeated: the next one says more. */
  async #send(fix: Fix, EventType: string): Promise<void> {
    this.#last = { fix, time: Date.now() };
    const { latitude: Latitude, longitude: Longitude } = fix;
    const body = toMessageText({ Latitude, Longitude, EventType, SubmittedAt: getCurrentTimestamp() });
    log('sendPosition', `Type: ${EventType}, sending: ${body}`);
    const response = await Comm.sendPutRequest(resource`users/${getSession()!.data.LoginID}/position`, body);
    if (!isSuccess(response)) Logger.error(`[position] [onHttpFail]: ${response.responseText || response.status}`);
  }

  /** A device may send no heartbeat when a report is due. So this one keeps time with the last report. */
  #scheduleHeartbeat(): void {
    const delay = intervals().time * HEARTBEAT_DELAY;
    if (!delay || this.#isHeartbeatDue) return;
    this.#isHeartbeatDue = true;
    const sinceReport = this.#last ? Date.now() - this.#last.time : 0;
    setTimeout(
      () => {
        this.#isHeartbeatDue = false;
        this.#decide('SecondaryHeartbeat');
      },
      delay - (sinceReport % delay),
    );
  }

  #checkArrival(fix: Fix): void {
    if (fix.accuracy > AutoEnrouteOnsite._distanceInterval) return;
    const order = getActiveOrderRecord();
    const [latitude, longitude] = (order && positionOf(order.data)) ?? [];
    if (latitude === undefined || longitude === undefined || !AutoEnrouteOnsite.autoOnsiteEnabled()) return;
    const metres = metresBetween(fix, { latitude, longitude });
    const isThere = Math.trunc(metres) <= AutoEnrouteOnsite._distanceInterval;
    if (isThere && !AutoEnrouteOnsite.isInProgress()) app.fire('autoOnsite');
  }

  /** A crew that is on its way isn't asked again: its arrival would have to wait for that. */
  async #checkDeparture(): Promise<void> {
    if (!AutoEnrouteOnsite.autoEnrouteEnabled() || !AutoEnrouteOnsite.userCanGoEnroute()) return;
    const metres = await backgroundLocation.readOdometer();
    if (metres < AutoEnrouteOnsite._distanceInterval || AutoEnrouteOnsite.isInProgress()) return;
    backgroundLocation.resetOdometer();
    app.fire('autoEnroute');
  }
})();

const log = (operation: string, message: string) => Logger.info(`[position] [${operation}] ${message}`);

/** Does the device travel with the crew? */
const isCarried = () => device.system === 'iOS' || device.system === 'Android';

/** The seconds and the metres between two reports; 0 is off. Some servers write that as a number below it. */
function intervals() {
  const { GpsTimeInterval = 0, GpsDistanceInterval = 0 } = getSession()?.data ?? {};
  return { time: Math.max(GpsTimeInterval, 0), distance: Math.max(GpsDistanceInterval, 0) };
}
