import type { MapLayerProvider } from 'Mobile/model/MapPropertiesModel';
import type { DataRecord } from 'framework/data/DataRecord';
import { Button } from 'framework/ui/Button';
import { Container, type ContainerConfig, type ContainerEvents } from 'framework/ui/Container';
import { control, type LatLngBounds, type LatLngTuple, Map as LeafletMap, type MapOptions } from 'leaflet';
import type { Fix, LocationFacility, PositionFailure } from 'platform/Location';
import { addLayersControl } from './map/layersControl';
import { MapHud } from './map/MapHud';
import { makeLayers } from './map/makeLayers';
import { OwnPosition } from './map/OwnPosition';
import { roomIn } from './map/sight';
import { steadyDrag } from './map/steadyDrag';
import { hasMiles } from './map/tripText';
import 'leaflet/dist/leaflet.css';
import './TileMap.css';

export interface TileMapConfig extends ContainerConfig {
  /** Tells where the device is. */
  geo: LocationFacility;
  mapOptions?: MapOptions;
  /** What the crew can choose from. */
  mapProvider: readonly MapLayerProvider[];
}

/** Shown where neither the device's position nor anything else is known. */
const DEFAULT_CENTRE: LatLngTuple = [47.36865, 8.539183];

/** So near shows the map where the device is, until somebody zooms. */
const FIRST_ZOOM = 17;

/**
 * A map that knows where the device is. The map itself is made once there is something to show: `maprender` tells of
 * it, and until then `map` is missing.
 */
export class TileMap extends Container {
  declare readonly events: ContainerEvents<this> & {
    maprender: [view: TileMap, map: LeafletMap];
    /** It has begun to follow the device, or ceased to. */
    autocenterchanged: [view: TileMap, isOn: boolean];
    /** The crew hears that the map may not know where the device is. */
    gpsdenied: [view: TileMap];
    /** The map provider's component is missing, and with it some of the map's layers. */
    mapProviderUnavailable: [view: TileMap];
    /** A marker was chosen, by the user or by whoever drives the map. */
    markerselected: [view: TileMap, record: DataRecord<any>];
    /** A tap on a button in a pop-up, with the record that is shown there. */
    buttontap: [view: TileMap, button: HTMLElement, record: DataRecord<any>];
  };
  static override readonly xtype: string = 'tilemap';

  /** What stands over the map at its top. */
  readonly hud = new MapHud();
  readonly geo: LocationFacility;

  readonly #options: MapOptions;
  readonly #mapProvider: readonly MapLayerProvider[];
  readonly #canvas = document.createElement('div');
  readonly #buttons = new Container({ cls: 'm-map-buttons', layout: 'vbox' });
  readonly #ownPosition = new OwnPosition();
  #map: LeafletMap | undefined;
  #autoMapCenter = true;
  /** Nobody has chosen yet what the map shows, so the first position will. */
  #awaitsFix = true;
  /** The map moves by itself, not by the hand of the user. */
  #isMoving = false;
  #isZooming = false;
  #hasPopup = false;
  /** What was fitted into the map, until the map moves. */
  #fitted: LatLngBounds | undefined;
  /** What is to be done once the map no longer zooms. */
  #nextMove: ((map: LeafletMap) => void) | undefined;
  #isDenied = false;
  #hasWarned = false;

  constructor({ geo, mapOptions = {}, mapProvider, ...config }: TileMapConfig) {
    super(config);
    this.geo = geo;
    this.#options = mapOptions;
    this.#mapProvider = mapProvider;
    this.addCls('m-map');
    this.#canvas.className = 'm-map-canvas';
    this.element.prepend(this.#canvas);
    this.own(this.hud);
    this.own(this.#buttons);
    this.keepUntilEnd(
      geo.onFix((fix) => this.#onFix(fix)),
      geo.onError((failure) => this.#onError(failure)),
    );
    this.on('painted', () => this.#onPainted());
    this.on('resize', () => this.doResize());
  }

  get map(): LeafletMap | undefined {
    return this.#map;
  }

  /** The map is there and can be seen. */
  get isReady(): boolean {
    return !!this.#map && this.isVisible;
  }

  /** Where there is little room for the map, its buttons can be spared. */
  set hasButtons(isOn: boolean) {
    this.#buttons.hidden = !isOn;
  }

  /** The map finds out by itself that its size has changed, but only with the next frame. */
  doResize(): void {
    // Without a size it would take its markers and the pop-up away.
    if (this.width) this.#map?.invalidateSize();
  }

  /** Does the map move with the device? */
  get autoMapCenter(): boolean {
    return this.#autoMapCenter;
  }
  set autoMapCenter(isOn: boolean) {
    if (isOn === this.#autoMapCenter) return;
    this.#autoMapCenter = isOn;
    const { lastFix } = this.geo;
    if (isOn && lastFix) this.move((map) => map.panTo([lastFix.latitude, lastFix.longitude]));
    this.fire('autocenterchanged', this, isOn);
  }

  /** The follow-me button was tapped. Where the device doesn't say where it is, there is nothing to follow. */
  toggleAutoMapCenter(): void {
    if (!this.#isDenied) {
      this.autoMapCenter = !this.autoMapCenter;
      return;
    }
    this.fire('gpsdenied', this);
    // It may have been allowed meanwhile, and then the next tap finds a position.
    this.geo.requestFix();
  }

  /** The crew has tapped what needs the device's position, and is to hear if that is refused again. */
  tellNextRefusal(): void {
    this.#hasWarned = false;
  }

  /** Somebody has chosen what the map shows, and the device's position no longer changes that. */
  stopFollowing(): void {
    this.#awaitsFix = false;
    this.autoMapCenter = false;
  }

  fit(bounds: LatLngBounds): void {
    if (!bounds.isValid()) return;
    this.move((map) => {
      map.fitBounds(bounds, { ...roomIn(map, this.#hasPopup), maxZoom: FIRST_ZOOM, animate: false });
      this.#fitted = bounds;
    });
  }

  /** Moves the map. While it zooms, it would take no notice: the newest move waits for the end of that. */
  move(move: (map: LeafletMap) => void): void {
    this.#nextMove = move;
    this.#goOn();
  }

  /** Adds a button below the others at the map's right edge. */
  addButton(itemId: string, iconCls: string, label: string): Button {
    return this.#buttons.add(new Button({ itemId, iconCls, label, cls: 'm-map-button' }));
  }

  override destroy(): void {
    const map = this.#map;
    this.#map = undefined;
    // Its zooming would go on without it, and fail.
    if (this.#isZooming) map?.once('moveend', () => map.remove());
    else map?.remove();
    super.destroy();
  }

  /** All that there is to see on the map, while nobody knows where the device is. */
  protected overview(): LatLngBounds | undefined {
    return undefined;
  }

  /** To be called when the overview has changed. */
  protected showOverview(): void {
    if (!this.#awaitsFix || this.geo.lastFix || !this.isVisible || !this.overview()?.isValid()) return;
    this.renderMap();
    const bounds = this.overview();
    // Whoever waited for the map may have chosen something else.
    if (this.#awaitsFix && bounds) this.fit(bounds);
  }

  /** Makes the map, once it can be seen. */
  protected renderMap(): void {
    if (this.#map || !this.isVisible) return;
    const { lastFix } = this.geo;
    const map = new LeafletMap(this.#canvas, {
      center: lastFix ? [lastFix.latitude, lastFix.longitude] : DEFAULT_CENTRE,
      zoom: FIRST_ZOOM,
      ...this.#options,
    });
    this.#map = map;
    map.attributionControl.setPrefix(false);
    // At half of this width it still has room for "1000 ft".
    control.scale({ imperial: hasMiles(), metric: !hasMiles(), maxWidth: 140 }).addTo(map);
    steadyDrag(map);
    this.#addLayers(map);
    map.on('dragstart', () => this.stopFollowing());
    map.on('movestart', () => {
      this.#fitted = undefined;
      if (!this.#isMoving) this.#awaitsFix = false;
    });
    map.on('resize', () => {
      if (this.#fitted) this.fit(this.#fitted);
    });
    map.on('popupopen popupclose', ({ type }) => {
      this.#hasPopup = type === 'popupopen';
    });
    map.on('zoomstart zoomend', ({ type }) => {
      this.#isZooming = type === 'zoomstart';
    });
    map.on('moveend', () => this.#goOn());
    this.#ownPosition.addTo(map);
    this.fire('maprender', this, map);
  }

  async #addLayers(map: LeafletMap): Promise<void> {
    const layers = await makeLayers(this.#mapProvider, (first) => first.addTo(map));
    if (map !== this.#map) return;
    addLayersControl(map, layers, this.#buttons.element);
    if (layers.lacksComponent) this.fire('mapProviderUnavailable', this);
  }

  /** What has come while the map couldn't be seen counts as if it came now. */
  #onPainted(): void {
    this.#map?.invalidateSize();
    const { lastFix } = this.geo;
    if (lastFix) {
      this.#onFix(lastFix);
      return;
    }
    if (this.#isDenied) this.#warn();
    this.showOverview();
    // Answers within 15 seconds, if need be with an error.
    this.geo.requestFix();
  }

  #onFix(fix: Fix): void {
    this.#isDenied = false;
    if (!this.isVisible) return;
    this.renderMap();
    const centre: LatLngTuple = [fix.latitude, fix.longitude];
    if (this.#awaitsFix) this.move((map) => map.setView(centre, FIRST_ZOOM, { animate: false }));
    else if (this.#autoMapCenter) this.move((map) => map.panTo(centre));
    this.#awaitsFix = false;
    this.#ownPosition.move(fix);
  }

  #onError({ kind }: PositionFailure): void {
    if (kind === 'denied') {
      this.#isDenied = true;
      this.autoMapCenter = false;
    }
    if (!this.isVisible) return;
    this.renderMap();
    if (this.#isDenied) this.#warn();
  }

  /** The refusal is reported again and again, the crew is told once. */
  #warn(): void {
    if (this.#hasWarned) return;
    this.#hasWarned = true;
    this.fire('gpsdenied', this);
  }

  #goOn(): void {
    const move = this.#nextMove;
    if (!this.#map || !move || this.#isZooming) return;
    this.#nextMove = undefined;
    this.#isMoving = true;
    move(this.#map);
    this.#isMoving = false;
  }
}
