import { MapUtil } from 'Morlan/common/map/MapUtil';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { Pin } from 'Morlan/ux/map/pins';
import { TapOrder } from 'Morlan/ux/map/TapOrder';
import type { TileMap } from 'Morlan/ux/TileMap';
import type { DataRecord } from 'framework/data/DataRecord';
import { followRecords } from 'framework/data/followRecords';
import type { StoreBase } from 'framework/data/StoreBase';
import type { Release } from 'framework/events/Observable';
import type { Markup } from 'framework/ui/markup';
import {
  divIcon,
  type LatLngBounds,
  type Map as LeafletMap,
  latLngBounds,
  type Marker,
  type MarkerCluster,
  MarkerClusterGroup,
  marker,
  type PopupOptions,
} from 'leaflet';
import 'leaflet.markercluster';
import 'leaflet.markercluster/dist/MarkerCluster.css';
import './ClusterLayer.css';

/** The records of a store, each a marker where it has a position. */
export interface MarkerLayer<Data extends object = any> {
  id: string;
  store: StoreBase<Data>;
  latField: keyof Data & string;
  lngField: keyof Data & string;
  pinOf: (data: Data) => Pin;
  /** What a screen reader says of a marker. */
  nameOf: (data: Data) => string;
  /** What is shown above a marker that was chosen. */
  popupOf?: (data: Data) => Markup;
}

/** A public method that its types don't name. */
type FoldingGroup = MarkerClusterGroup & { unspiderfy(): void };

/** A record on the map. */
interface Place {
  layer: ShownLayer;
  record: DataRecord<any>;
  marker: Marker;
  pin: Pin;
}

interface ShownLayer extends MarkerLayer {
  group: MarkerClusterGroup;
  places: Map<DataRecord, Place>;
  releases: Release[];
}

/** How long it is said, in milliseconds, that what was looked for isn't on the map. */
const NOTE_TIME = 2000;

/** Pixels at the edges of the map where a marker counts as out of sight: the banner and the buttons stand there. */
const EDGE = { top: 60, right: 85, bottom: 90, left: 30 };

/** A pop-up keeps clear of them, too. */
const POPUP: PopupOptions = {
  closeButton: false,
  autoPanPaddingTopLeft: [20, 90],
  autoPanPaddingBottomRight: [75, 20],
};

/**
 * Shows the records of stores as markers, which gather where they stand close. One marker of all layers can be selected:
 * by a tap, or by whoever drives the map. `markerselected` tells of both.
 */
export class ClusterLayer {
  readonly #view: TileMap;
  readonly #layers = new Map<string, MarkerLayer>();
  readonly #shown = new Map<string, ShownLayer>();
  readonly #taps = new TapOrder();
  #selected: Place | undefined;
  /** Looked for while it had no position. */
  #missing: { layerId: string; id: string } | undefined;
  /** The latest wish to select something. What an earlier one still moves to is no longer wanted. */
  #wish = 0;

  constructor(view: TileMap) {
    this.#view = view;
    // A layer shows as soon as there is a map, unless it was hidden again.
    view.on('maprender', () => {
      for (const layer of this.#shown.values()) this.#putOn(layer);
    });
  }

  get selectedRecord(): DataRecord<any> | undefined {
    return this.#selected?.record;
  }

  /** Around all markers that show. */
  get bounds(): LatLngBounds {
    return latLngBounds(this.#places().map(({ marker }) => marker.getLatLng()));
  }

  /** Makes a layer known, in place of an earlier one of that name. */
  addLayer<Data extends object>(layer: MarkerLayer<Data>): void {
    this.hideLayer(layer.id);
    this.#layers.set(layer.id, layer);
  }

  showLayer(id: string): void {
    const layer = this.#layers.get(id);
    if (!layer || this.#shown.has(id)) return;
    const group = new MarkerClusterGroup({
      showCoverageOnHover: false,
      spiderfyDistanceMultiplier: 3,
      iconCreateFunction: drawCluster,
    });
    const shown: ShownLayer = { ...layer, group, places: new Map(), releases: [] };
    group.on('click', ({ propagatedFrom }) => {
      const place = [...shown.places.values()].find(({ marker }) => marker === propagatedFrom);
      if (place) this.#select(place);
    });
    this.#shown.set(id, shown);
    if (this.#view.map) this.#putOn(shown);
  }

  hideLayer(id: string): void {
    const layer = this.#shown.get(id);
    if (!layer) return;
    if (this.#selected?.layer === layer) this.deselect();
    this.#wish++;
    for (const release of layer.releases) release();
    layer.group.remove();
    this.#shown.delete(id);
  }

  hideLayers(): void {
    for (const id of [...this.#shown.keys()]) this.hideLayer(id);
  }

  /** Brings a record into sight and selects it. Where it has no position, a note says so for a moment. */
  async locate(layerId: string, id: string, isSilent = false): Promise<void> {
    const { map } = this.#view;
    if (!map || !this.#shown.has(layerId)) return;
    const place = this.#find(layerId, id);
    if (!place) {
      Logger.info(`${layerId}:${id}: No defined location`);
      setTimeout(this.#tellMissing(layerId, id), NOTE_TIME);
      return;
    }
    this.closePopup();
    this.#view.hud.endNote();
    const wish = ++this.#wish;
    if (place.marker.getElement() && isInSight(place.marker, map)) {
      this.#select(place, isSilent);
      return;
    }
    place.layer.group.zoomToShowLayer(place.marker, () => {
      if (wish === this.#wish) this.#select(place, isSilent);
    });
  }

  /** Moves the map to a record, as near as it is, and selects it. */
  panAndSelect(layerId: string, id: string): void {
    const { map } = this.#view;
    if (!map || !this.#shown.has(layerId)) return;
    const place = this.#find(layerId, id);
    if (!place) {
      const { lastFix } = this.#view.geo;
      if (lastFix) map.panTo([lastFix.latitude, lastFix.longitude]);
      this.#tellMissing(layerId, id);
      return;
    }
    map.panTo(place.marker.getLatLng());
    this.#select(place);
  }

  /** Selects a record without moving the map. */
  selectMarker(layerId: string, id: string, tellsMissing = false): void {
    const place = this.#find(layerId, id);
    if (place) this.#select(place);
    else if (tellsMissing) this.#tellMissing(layerId, id);
  }

  deselect(): void {
    const before = this.#selected;
    this.#selected = undefined;
    this.#wish++;
    if (!before) return;
    before.marker.closePopup();
    this.#drawPin(before);
    this.#taps.clear();
  }

  closePopup(): void {
    this.#selected?.marker.closePopup();
  }

  /** Draws the pop-up anew, after a change that its record doesn't tell of. */
  updatePopup(): void {
    this.#selected?.marker.getPopup()?.update();
  }

  /** Moves the map so that every marker can be seen, and the device. */
  fitAll(): void {
    const { bounds } = this;
    const { lastFix } = this.#view.geo;
    if (lastFix) bounds.extend([lastFix.latitude, lastFix.longitude]);
    this.closePopup();
    for (const { group } of this.#shown.values()) (group as FoldingGroup).unspiderfy();
    this.#view.stopFollowing();
    this.#view.fit(bounds);
  }

  #putOn(layer: ShownLayer): void {
    layer.releases = [
      followRecords(layer.store, () => this.#follow(layer)),
      layer.store.on('update', (_, record) => this.#update(layer, record)),
    ];
    this.#follow(layer);
    layer.group.addTo(this.#view.map!);
  }

  /** Changes only the markers of records that have come or gone. */
  #follow(layer: ShownLayer): void {
    const { store, group, places } = layer;
    const records = new Set(store.records);
    const gone = [...places.values()].filter(({ record }) => !records.has(record));
    for (const { record } of gone) places.delete(record);
    if (gone.some((place) => place === this.#selected)) this.deselect();
    group.removeLayers(gone.map(({ marker }) => marker));
    const added = [...records].filter((record) => !places.has(record)).map((record) => this.#make(layer, record));
    group.addLayers(added.filter((place) => !!place).map(({ marker }) => marker));
    this.#selectFound();
  }

  #update(layer: ShownLayer, record: DataRecord): void {
    const { group, places } = layer;
    const place = places.get(record);
    const position = positionOf(layer, record);
    if (!place) {
      const made = this.#make(layer, record);
      if (made) group.addLayer(made.marker);
      this.#selectFound();
      return;
    }
    if (!position) {
      places.delete(record);
      if (place === this.#selected) this.deselect();
      group.removeLayer(place.marker);
      return;
    }
    const pin = layer.pinOf(record.data);
    if (pin !== place.pin) {
      place.pin = pin;
      this.#drawPin(place);
    }
    const hasMoved = !place.marker.getLatLng().equals(position);
    if (hasMoved) place.marker.setLatLng(position);
    if (place !== this.#selected) return;
    this.updatePopup();
    if (hasMoved) this.locate(layer.id, record.id);
  }

  #make(layer: ShownLayer, record: DataRecord): Place | undefined {
    const position = positionOf(layer, record);
    if (!position) return undefined;
    const { pinOf, nameOf, places } = layer;
    const pin = pinOf(record.data);
    const name = nameOf(record.data);
    const place = { layer, record, pin, marker: marker(position, { icon: pin.plain, title: name, alt: name }) };
    places.set(record, place);
    return place;
  }

  #find(layerId: string, id: string): Place | undefined {
    return this.#places(layerId).find(({ record }) => record.id === id);
  }

  #places(layerId?: string): Place[] {
    const layers = [...this.#shown.values()].filter(({ id }) => !layerId || id === layerId);
    return layers.flatMap(({ places }) => [...places.values()]);
  }

  #select(place: Place, isSilent = false): void {
    if (place !== this.#selected) this.deselect();
    this.#wish++;
    this.#missing = undefined;
    this.#view.hud.endNote();
    this.#selected = place;
    this.#drawPin(place);
    const { popupOf } = place.layer;
    if (popupOf && !place.marker.getPopup()) place.marker.bindPopup(() => popupOf(place.record.data).source, POPUP);
    place.marker.openPopup();
    this.#taps.raise(
      place.marker,
      this.#places().map(({ marker }) => marker),
    );
    if (!isSilent) this.#view.fire('markerselected', this.#view, place.record);
  }

  #drawPin({ marker, pin }: Place): void {
    const icon = marker === this.#selected?.marker ? pin.selected : pin.plain;
    if (marker.getIcon() !== icon) marker.setIcon(icon);
  }

  #tellMissing(layerId: string, id: string): Release {
    this.deselect();
    const missing = { layerId, id };
    this.#missing = missing;
    const endNote = this.#view.hud.showNote(text('TaskHasNoLocation'));
    return () => {
      endNote();
      if (this.#missing === missing) this.#missing = undefined;
    };
  }

  /** What was looked for may have got its position. */
  #selectFound(): void {
    const { layerId, id } = this.#missing ?? {};
    if (layerId && id && this.#find(layerId, id)) this.locate(layerId, id);
  }
}

/** A position that was never set is 0. */
function positionOf({ latField, lngField }: MarkerLayer, { data }: DataRecord<any>): [number, number] | undefined {
  const [latitude, longitude] = [data[latField], data[lngField]];
  return latitude && longitude && MapUtil.checkLatLngIsValid(latitude, longitude) ? [latitude, longitude] : undefined;
}

function isInSight(marker: Marker, map: LeafletMap): boolean {
  const { x, y } = map.latLngToContainerPoint(marker.getLatLng());
  const { x: width, y: height } = map.getSize();
  return x > EDGE.left && x < width - EDGE.right && y > EDGE.top && y < height - EDGE.bottom;
}

/** A circle with the number of markers that are gathered there. */
const drawCluster = (cluster: MarkerCluster) =>
  divIcon({ className: 'm-map-cluster', html: String(cluster.getChildCount()), iconSize: [48, 48] });
