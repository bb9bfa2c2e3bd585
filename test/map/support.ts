import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { MapView } from 'Mobile/view/MapView';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { Container } from 'framework/ui/Container';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import 'resources/styles/configured.css';
import 'resources/icons/icons.css';
import type { Fix, LocationFacility, PositionFailure } from 'platform/Location';
import { Signal } from 'platform/Signal';
import { page } from 'vitest/browser';
import { configure, downloadConfiguration } from '../configuration/sample';
import { touch } from '../support/finger';

/** A device that says where it is when a test wants it. */
export class Device implements LocationFacility {
  readonly #fix = new Signal<[fix: Fix]>('onFix');
  readonly #error = new Signal<[failure: PositionFailure]>('onError');
  readonly onFix = this.#fix.listen;
  readonly onError = this.#error.listen;
  lastFix: Fix | undefined;

  follow(): void {}

  requestFix(): Promise<undefined> {
    return new Promise(() => {});
  }

  moveTo([latitude, longitude]: Position): void {
    this.lastFix = { latitude, longitude, altitude: null, accuracy: 30, altitudeAccuracy: null };
    this.#fix.fire(this.lastFix);
  }

  fail(kind: PositionFailure['kind']): void {
    this.#error.fire({ kind, message: '' });
  }
}

export type Position = readonly [latitude: number, longitude: number];

/** The market place of the sample town, and places so many metres north and east of it. */
export const place = (north = 0, east = 0): Position => [54.4975 + north / 111_200, -2.5905 + east / 64_600];

export const orders = () => getStore('TaskDetailStore');

const values = (OrderNumber: string, [PositionLatitude, PositionLongitude]: Position): object => ({
  OrderNumber,
  JobDescription: `Job ${OrderNumber}`,
  PositionLatitude,
  PositionLongitude,
});

/** Gives the crew orders at these places, those with a number for a name first. */
export function bring(places: Record<string, Position>): Order[] {
  return orders().add(Object.entries(places).map(([number, position]) => values(number, position)));
}

let root: Root | undefined;

/** For so many milliseconds a finger does nothing where a pop-up has vanished. */
const SURPRISE = 400;

/**
 * Makes the stores of the sample deployment, without an order, and a map of them that waits behind a card. Only tablets have
 * pop-ups, and the room for them.
 */
export async function startMap({ hasPopups = true } = {}) {
  await (hasPopups ? page.viewport(1180, 820) : page.viewport(390, 844));
  configure(await downloadConfiguration());
  loadConfigs();
  loadLocalizedStrings();
  root ??= new Root();
  const hadPopup = !!document.querySelector('.leaflet-popup');
  root.removeAll({ destroy: true });
  if (hadPopup) await new Promise((done) => setTimeout(done, SURPRISE));
  const device = new Device();
  const view = new MapView(device, { hasPopups });
  const cards = root.add(new Container({ layout: 'card', flex: 1, items: [new Container()] }));
  const mapCard = cards.add(new Container({ layout: 'vbox', items: [view] }));
  const selected: string[] = [];
  view.on('markerselected', (_, { data }) => selected.push(data.OrderNumber));
  return {
    view,
    device,
    /** How far the middle of the map is from a place, in metres. */
    distanceTo: (position: Position) => view.map!.getCenter().distanceTo([...position]),
    /** Whose markers were selected, in their order. */
    selected,
    show: () => {
      cards.activeItem = mapCard;
    },
    hide: () => {
      cards.activeItem = cards.items[0];
    },
  };
}

/** The markers that can be seen, by name, and the clusters by their numbers. */
export const markers = () =>
  [...document.querySelectorAll<HTMLElement>('.leaflet-marker-icon[role=button]')]
    .map((marker) => marker.title || marker.textContent)
    .sort();

export const marker = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('.leaflet-marker-icon[role=button]')].find(
    (one) => (one.title || one.textContent) === name,
  )!;

/** The one marker that looks selected. */
export const selectedMarkers = () =>
  [...document.querySelectorAll<HTMLElement>('.m-selected')].map(({ title }) => title);

export const popupText = () => document.querySelector('.leaflet-popup .m-map-card')?.textContent?.trim();

/** For so many milliseconds a second tap brings the map nearer, and the map may move for a pop-up. */
const RESTLESS = 300;

/** A finger on the middle of something. What it has set in motion comes to rest. */
export async function tap(element: Element, spot = { x: 0, y: 0 }): Promise<void> {
  await touch(element, 'Start', spot);
  await touch(element, 'End');
  await new Promise((done) => setTimeout(done, RESTLESS));
  await new Promise((done) => requestAnimationFrame(done));
}
