import type { Order } from 'Mobile/model/TaskDetailModel';
import { decodeShape } from 'Morlan/common/map/decodeShape';
import { askMapProvider } from 'Morlan/mobile/comm/askMapProvider';
import { isSuccess, type ServerResponse } from 'Morlan/mobile/comm/request';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { positionOf } from 'Morlan/mobile/logic/task/place';
import { distanceText, durationText, hasMiles } from 'Morlan/ux/map/tripText';
import type { TileMap } from 'Morlan/ux/TileMap';
import { settings } from 'data/settings';
import type { RecordHolder } from 'framework/data/DataRecord';
import type { Release } from 'framework/events/Observable';
import { Button } from 'framework/ui/Button';
import { Component } from 'framework/ui/Component';
import { html } from 'framework/ui/markup';
import { hideMask, showMask } from 'framework/ui/masks';
import { divIcon, featureGroup, type LatLngLiteral, type LatLngTuple, marker, polyline } from 'leaflet';
import { otherApps } from 'platform/Apps';
import type { Fix } from 'platform/Location';
import { metresBetween } from 'platform/metresBetween';
import './Route.css';

/** What the provider says of the way. */
interface Directions {
  info: { /** 0: there is one. */ statuscode: number; messages?: string[] };
  route: {
    /** In seconds; `realTime` with the traffic there is, where that is known. */
    time: number;
    realTime: number;
    distance: number;
    options: { unit: string };
    shape: { shapePoints: string };
    locations: { displayLatLng: LatLngLiteral }[];
  };
}

const TIMEOUT = 15_000;

/** So many seconds stand for a road that is closed. */
const CLOSED = 10_000_000;

const MASK = 'route';

/** So many metres from where the way begins, the device needs another one. */
const ASIDE = 500;

/** Lies below whatever else is there. */
const dotAt = (place: LatLngTuple) =>
  marker(place, {
    icon: divIcon({ className: 'm-route-point', iconSize: [12, 12] }),
    interactive: false,
    keyboard: false,
    zIndexOffset: -1000,
  });

/**
 * The way from the device to an order, with time and distance in the map's banner. It follows the order: another position
 * makes another way, and without the order there is none.
 */
export class Route implements RecordHolder {
  readonly className = 'Route';
  readonly #view: TileMap;
  readonly #tellMissing: (order: Order) => Release;
  readonly #way = featureGroup();
  #order: Order | undefined;
  /** As the provider writes places; empty where there is none. */
  #destination = '';
  /** Ends the note that the order has no position. */
  #endNote: Release = () => {};
  /** Ends what is still under way for the latest wish. */
  #end: Release = () => {};

  /** `tellMissing` shows a note that an order has no position, and gives what ends it. */
  constructor(view: TileMap, tellMissing: (order: Order) => Release) {
    this.#view = view;
    this.#tellMissing = tellMissing;
  }

  leadTo(order: Order | undefined): void {
    this.#order?.leave(this);
    this.#order = order;
    order?.join(this);
    this.#endNote();
    const destination = order ? placeOf(order) : '';
    if (destination) this.#view.stopFollowing();
    else if (order) this.#endNote = this.#tellMissing(order);
    if (destination === this.#destination) return;
    this.#destination = destination;
    this.#ask();
  }

  recordChanged(order: Order): void {
    if (placeOf(order) !== this.#destination) this.leadTo(order);
  }

  recordReleased(): void {
    this.leadTo(undefined);
  }

  #ask(): void {
    const { geo, hud } = this.#view;
    this.#end();
    this.#way.remove();
    hud.route = undefined;
    if (!this.#destination) return;
    if (geo.lastFix) {
      this.#request(geo.lastFix);
      return;
    }
    this.#offerRetry();
    this.#end = geo.onFix(() => this.#ask());
    geo.requestFix();
  }

  async #request(start: Fix): Promise<void> {
    const view = this.#view;
    const exchange = new AbortController();
    const { signal } = exchange;
    this.#end = () => {
      exchange.abort();
      hideMask(view, MASK);
    };
    const nextFix = new Promise<Fix>((resolve) => {
      const release = view.geo.onFix((fix) => {
        release();
        resolve(fix);
      });
    });
    showMask(view, { work: MASK, text: '' });
    const response = await this.#askProvider(start, signal);
    if (signal.aborted) return;
    hideMask(view, MASK);
    // Stays where the answer can't be read.
    this.#offerRetry();
    if (!isSuccess(response)) return;
    this.#show(JSON.parse(response.responseText), signal);
    // The last known place can be an old one.
    const fix = await nextFix;
    if (signal.aborted || metresBetween(start, fix) <= ASIDE) return;
    const correction = await this.#askProvider(fix, signal);
    if (signal.aborted || !isSuccess(correction)) return;
    const { info, route }: Directions = JSON.parse(correction.responseText);
    if (info.statuscode === 0) this.#draw(route);
  }

  #askProvider({ latitude, longitude }: Fix, signal: AbortSignal): Promise<ServerResponse> {
    const question = {
      doReverseGeocode: 'false',
      unit: hasMiles() ? 'm' : 'k',
      shapeFormat: 'cmp',
      generalize: '5',
      narrativeType: 'none',
      from: `${latitude},${longitude}`,
      to: this.#destination,
    };
    Logger.info(`Requesting route to destination - ${question.to} from location - ${question.from}`);
    return askMapProvider(settings.directionsUrl, question, { timeout: TIMEOUT, signal });
  }

  #offerRetry(): void {
    const button = new Button({ text: text('Retry'), iconCls: 'kep-icon-spinner', cls: 'm-map-route' });
    button.on('tap', () => {
      this.#view.tellNextRefusal();
      this.#ask();
    });
    this.#view.hud.route = button;
  }

  #show({ info, route }: Directions, signal: AbortSignal): void {
    if (info.statuscode !== 0) {
      Logger.info(`No route to destination. ${info.messages?.[0]}`);
      const note = new Component({ cls: 'm-map-note' });
      note.element.role = 'status';
      note.setContent(text('NoRouteToDst'));
      this.#view.hud.route = note;
      return;
    }
    this.#draw(route);
    const showWhole = () => this.#view.fit(this.#way.getBounds());
    // A map that is away has no size to fit into.
    if (this.#view.isVisible) showWhole();
    else signal.addEventListener('abort', this.#view.once('painted', showWhole));
  }

  #draw(route: Directions['route']): void {
    const points = decodeShape(route.shape.shapePoints);
    const [start, end] = [points[0]!, points.at(-1)!];
    const line = polyline(points, { className: 'm-route-line', interactive: false });
    this.#way.clearLayers().addLayer(line).addLayer(dotAt(start)).addLayer(dotAt(end)).addTo(this.#view.map!);
    this.#showTrip(route, route.locations[1]?.displayLatLng ?? { lat: end[0], lng: end[1] });
  }

  /** The button hands the destination to the app that leads the crew there. */
  #showTrip({ time, realTime, distance, options }: Directions['route'], { lat, lng }: LatLngLiteral): void {
    const duration = durationText(realTime > 0 && realTime < CLOSED ? realTime : time);
    const length = distanceText(distance, options.unit);
    const button = new Button({ iconCls: 'apple-map', ui: 'primary', cls: 'm-map-route' });
    button.text = html`<span class="m-route-time">${duration}</span> <span>( ${length} )</span>`;
    button.on('tap', () => otherApps.showDirections(lat, lng));
    this.#view.hud.route = button;
  }
}

const placeOf = ({ data }: Order) => positionOf(data)?.join() ?? '';
