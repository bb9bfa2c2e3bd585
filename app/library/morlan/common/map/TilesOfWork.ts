import type { MapLayerProvider } from 'Mobile/model/MapPropertiesModel';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Logger } from 'Morlan/mobile/common/Logger';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import type { ActivityJson } from 'Morlan/mobile/logic/task/activities';
import { isHidden, isMultiActivity } from 'Morlan/mobile/logic/task/orders';
import { positionOf } from 'Morlan/mobile/logic/task/place';
import { type Place, regionOf, streetsAround, tilesOf } from './areas';
import type { TileSource } from './MapComponent';
import { TilesManager } from './TilesManager';
import { tileSource } from './tileSource';

const POSITION = ['PositionLatitude', 'PositionLongitude'];

/** Positions that are found one by one are looked at together, after so many milliseconds. */
const DELAY = 1000;

/** Has the map stored that the crew needs for its work: the streets around each place, and the region between them. */
export const TilesOfWork = new (class TilesOfWork {
  readonly #tiles = new TilesManager();
  /** The areas that were asked for since the map has these settings. */
  readonly #asked = new Set<string>();
  #settings: unknown;
  /** Where the device was first in this run. While the crew drives, nothing is fetched for the places that it passes. */
  #device: Place | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  start(): void {
    this.#tiles.start();
    // Orders that came without a position can get one after the refresh.
    getStore('TaskDetailStore').on('update', (_store, _order, names) => {
      if (names.some((name) => POSITION.includes(name))) this.#timer ??= setTimeout(() => this.request(), DELAY);
    });
  }

  async request(): Promise<void> {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const settings = getStore('MapPropertiesStore').first;
    const sources = await cachedSources(settings?.data.providerList ?? []);
    if (settings !== this.#settings) this.#asked.clear();
    this.#settings = settings;
    const work = placesOfWork();
    this.#device ??= placeOfDevice();
    const streets = [...work, ...(this.#device ? [this.#device] : [])].map(streetsAround);
    const areas = [...streets, ...regionOf(work, this.#device)].filter(({ x, y, z }) => {
      const name = `${z}/${x}/${y}`;
      return !this.#asked.has(name) && this.#asked.add(name);
    });
    this.#tiles.cacheTiles(areas.flatMap((area) => sources.map((source) => tilesOf(area, source))));
  }
})();

/** The layers that the settings have stored, but for those that can't be made. */
async function cachedSources(entries: readonly MapLayerProvider[]): Promise<TileSource[]> {
  const sources = entries.filter((entry) => entry?.cache).map(tileSource);
  const outcomes = await Promise.allSettled(sources);
  return outcomes.flatMap((outcome) => {
    if (outcome.status === 'fulfilled') return outcome.value;
    Logger.warn(`A layer of the map can't be stored: ${outcome.reason}`);
    return [];
  });
}

function placesOfWork(): Place[] {
  const orders = getStore('TaskDetailStore').allRecords.filter((order) => !isHidden(order));
  return orders
    .flatMap(positionsIn)
    .map(positionOf)
    .filter((place) => !!place);
}

function placeOfDevice(): Place | undefined {
  const { latitude, longitude } = DevicePosition.getGeo()?.lastFix ?? {};
  return latitude === undefined || longitude === undefined ? undefined : [latitude, longitude];
}

/** Those of the order and, where it has several, of its activities, which are as the server sent them. */
function positionsIn(order: Order) {
  const activities: readonly ActivityJson[] = isMultiActivity(order) ? (order.data.Activities ?? []) : [];
  return [order.data, ...activities.map(({ ActivityData }) => ActivityData?.BusinessRuleData ?? {})];
}
