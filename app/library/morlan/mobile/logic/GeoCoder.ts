import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { askMapProvider } from 'Morlan/mobile/comm/askMapProvider';
import { isOutage, isSuccess, type ServerResponse } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import { settings } from 'data/settings';
import { Features } from './Features';
import { TaskRefresh } from './TaskRefresh';
import { addressOf, positionOf } from './task/place';

/** The rest of the browser's connections is left to the map. */
const AT_ONCE = 3;

const TIMEOUT = 10_000;

/**
 * Finds the positions of orders by their addresses where the server has none. Orders come and change with refreshes, so
 * it looks at them after each, and rests while one runs.
 */
export const GeoCoder = new (class GeoCoder {
  /** Still to be looked up in this round. */
  #due: Order[] = [];
  #underWay = 0;
  /** The addresses that nobody has to ask for again. */
  readonly #asked = new WeakMap<Order, string>();

  start(): void {
    app.on('taskRefreshComplete', () => this.#begin());
    app.on('taskDetailStoreSynced', () => this.#begin());
    app.on('connectivityChanged', (isConnected) => isConnected && this.#begin());
  }

  #begin(): void {
    if (Features.enabled.DisableOrderGPSEstimate) return;
    this.#due = getStore('TaskDetailStore').allRecords.filter((order) => this.#isDue(order));
    for (let free = AT_ONCE - this.#underWay; free > 0; free--) this.#goOn();
  }

  #isDue(order: Order): boolean {
    return isWithoutPosition(order) && this.#asked.get(order) !== addressOf(order);
  }

  /** Looks up one address after the other. When the service is away, the rest waits for the next round. */
  async #goOn(): Promise<void> {
    this.#underWay++;
    try {
      while (!TaskRefresh.isRunning && this.#due.length) {
        const order = this.#due.shift()!;
        if (this.#isDue(order) && !(await this.#locate(order))) return;
      }
    } finally {
      this.#underWay--;
    }
  }

  /** Gives whether the service can be asked for more. */
  async #locate(order: Order): Promise<boolean> {
    const address = addressOf(order);
    this.#asked.set(order, address);
    if (!address) {
      Logger.info(`Cannot geocode order ${order.id}: no address`);
      return true;
    }
    const question = { location: address, outFormat: 'json', maxResults: '1' };
    const response = await askMapProvider(settings.geocodingUrl, question, { timeout: TIMEOUT });
    const position = positionIn(response);
    const { status } = response;
    const isAway = isOutage(status) || status === Globals.httpStatus.TOO_MANY_REQUESTS;
    // Should the order need it once more, it may ask.
    if (position || isAway || status >= 500) this.#asked.delete(order);
    if (!position) Logger.info(`Cannot geocode: ${address} - Response: ${status} ${response.statusText}`);
    else if (isWithoutPosition(order) && addressOf(order) === address) {
      const [PositionLatitude, PositionLongitude] = position;
      order.set({ PositionLatitude, PositionLongitude, MyIsPositionEstimated: true });
      order.commit();
    }
    return !isAway;
  }
})();

/** One that has left the device meanwhile needs none. */
const isWithoutPosition = (order: Order) => order.isHeldBy(getStore('TaskDetailStore')) && !positionOf(order.data);

function positionIn(response: ServerResponse): [number, number] | undefined {
  const answer = isSuccess(response) ? JSON.parse(response.responseText) : {};
  const { lat, lng } = answer.results?.[0]?.locations?.[0]?.latLng ?? {};
  return positionOf({ PositionLatitude: lat, PositionLongitude: lng });
}
