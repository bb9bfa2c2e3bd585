import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { positionOf } from 'Morlan/mobile/logic/task/place';
import { nextInPile } from 'Morlan/ux/map/pile';
import type { Pin } from 'Morlan/ux/map/pins';
import { isInSight, zoomApart } from 'Morlan/ux/map/sight';
import type { TileMap } from 'Morlan/ux/TileMap';
import type { DataRecord } from 'framework/data/DataRecord';
import { followRecords } from 'framework/data/followRecords';
import type { StoreBase } from 'framework/data/StoreBase';
import type { Release } from 'framework/events/Observable';
import { Component } from 'framework/ui/Component';
import type { Markup } from 'framework/ui/markup';
import { appeared, vanished } from 'framework/ui/taps';
import {
  type DivIcon,
  divIcon,
  type LatLngBounds,
  type LatLngTuple,
  type LeafletKeyboardEvent,
  type Map as LeafletMap,
  type LeafletMouseEvent,
  latLngBounds,
  type Marker,
  type MarkerCluster,
  MarkerClusterGroup,
  marker,
  popup,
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
  /** Where one of these is gathered with others, the cluster is red, too. */
  emergencyPin?: Pin;
  /** Markers that stand close are gathered, unless this is false. */
  isClustered?: boolean;
}

/** A public method that its types don't name. */
type FoldingGroup = MarkerClusterGroup & { unspiderfy(): void };

/** A record on the map. */
interface Place {
  layer: ShownLayer;
  record: DataRecord<any>;
  /** Where it belongs. A marker that is fanned out stands elsewhere. */
  position: LatLngTuple;
  marker: Marker;
}

interface ShownLayer extends MarkerLayer {
  group: MarkerClusterGroup;
  places: Map<DataRecord, Place>;
  releases: Release[];
}

/** What was looked for while it had no position. */
interface Missing {
  /** Says so. Once it has gone, nobody waits any more. */
  note: Component | undefined;
  layerId: string;
  id: string;
  lookAgain: () => void;
}

/** How long it is said, in milliseconds, that what was looked for isn't on the map. */
const NOTE_TIME = 2000;

/** Markers that stand no further apart, in pixels, are gathered: those that would cover each other. */
const CLUSTER_RADIUS = 44;

/**
 * Shows the records of stores as markers, which gather where they stand close. One marker of all layers can be selected:
 * by a tap, or by whoever drives the map. `markerselected` tells of both.
 */
export class ClusterLayer {
  readonly #view: TileMap;
  readonly #layers = new Map<string, MarkerLayer>();
  readonly #shown = new Map<string, ShownLayer>();
  /** Stands in the one pop-up, and follows the record that was chosen. */
  readonly #card = new Component({ cls: 'm-map-card' });
  readonly #popup = popup({
    closeButton: false,
    minWidth: 280,
    maxWidth: 280,
    autoPanPaddingTopLeft: [20, 90],
    autoPanPaddingBottomRight: [75, 20],
  }).setContent(this.#card.element);
  #selected: Place | undefined;
  #missing: Missing | undefined;

  constructor(view: TileMap) {
    this.#view = view;
    view.own(this.#card, this.#card.element);
    this.#card.on('tap', (_, { target, event }) => {
      const button = target.closest('button');
      if (!button || !this.#card.record) return;
      // If the button has gone by then, the library takes this for a tap on the map, which closes the pop-up.
      event.stopPropagation();
      view.fire('buttontap', view, button, this.#card.record);
    });
    // The buttons of one record come where those of another were.
    const { element } = this.#card;
    this.#popup.on('add', () => appeared(element));
    this.#popup.on('remove', () => vanished(element, element.getBoundingClientRect()));
    view.on('maprender', () => {
      view.addButton('tmap-cluster', 'kep-icon-eye-01', text('ShowAllOnMap')).on('tap', () => {
        view.hud.endNote();
        this.fitAll();
      });
      for (const layer of this.#shown.values()) this.#putOn(layer);
    });
    view.once('destroy', () => this.hideLayers());
  }

  /** Does the map move so that all of the pop-up can be seen? In a narrow one, its marker would end at the edge. */
  set movesForPopup(isOn: boolean) {
    this.#popup.options.autoPan = isOn;
  }

  get selectedRecord(): DataRecord<any> | undefined {
    return this.#selected?.record;
  }

  /** Around all that has a position in the layers that show, also before there is a map. */
  get bounds(): LatLngBounds {
    const layers = [...this.#shown.values()];
    return latLngBounds(
      layers.flatMap((layer) => layer.store.records.map((record) => placeOf(layer, record)).filter((one) => !!one)),
    );
  }

  /** Makes a layer known, in place of an earlier one of that name. */
  addLayer<Data extends object>(layer: MarkerLayer<Data>): void {
    this.hideLayer(layer.id);
    this.#layers.set(layer.id, layer);
  }

  /** Shows a layer as soon as there is a map. */
  showLayer(id: string): void {
    const layer = this.#layers.get(id);
    if (!layer || this.#shown.has(id)) return;
    this.#view.hud.endNote();
    const shown: ShownLayer = { ...layer, group: this.#makeGroup(layer), places: new Map(), releases: [] };
    this.#shown.set(id, shown);
    if (this.#view.map) this.#putOn(shown);
  }

  hideLayer(id: string): void {
    const layer = this.#shown.get(id);
    if (!layer) return;
    this.#view.hud.endNote();
    if (this.#selected?.layer === layer) this.deselect();
    for (const release of layer.releases) release();
    layer.group.remove();
    this.#shown.delete(id);
  }

  hideLayers(): void {
    for (const id of [...this.#shown.keys()]) this.hideLayer(id);
  }

  /** Selects a record and brings it into sight. Where it has no position, a note says so for a moment. */
  locate(layerId: string, id: string, isSilent = false): void {
    if (!this.#isOnMap(layerId)) return;
    const place = this.#find(layerId, id);
    if (!place) {
      Logger.info(`${layerId}:${id}: No defined location`);
      setTimeout(
        this.tellMissing(layerId, id, () => this.locate(layerId, id, isSilent)),
        NOTE_TIME,
      );
      return;
    }
    this.#select(place);
    this.#view.move((map) => this.#reveal(place, map));
    if (!isSilent) this.#tellSelected(place);
  }

  /** Selects a record and moves the map there, as near as it is. */
  panAndSelect(layerId: string, id: string): void {
    if (!this.#isOnMap(layerId)) return;
    const place = this.#find(layerId, id);
    const { lastFix } = this.#view.geo;
    const centre: LatLngTuple | undefined = place?.position ?? (lastFix && [lastFix.latitude, lastFix.longitude]);
    if (centre) this.#view.move((map) => map.panTo(centre));
    if (place) this.#choose(place);
    else this.tellMissing(layerId, id, () => this.panAndSelect(layerId, id));
  }

  /** Selects a record without moving the map. */
  selectMarker(layerId: string, id: string, tellsMissing = false): void {
    if (!this.#isOnMap(layerId)) return;
    const place = this.#find(layerId, id);
    if (place) this.#choose(place);
    else if (tellsMissing) this.tellMissing(layerId, id, () => this.selectMarker(layerId, id));
  }

  /** Says that a record has no position. If it gets one while the note stands, looks again. Gives what ends the note. */
  tellMissing(layerId: string, id: string, lookAgain: () => void): Release {
    const { hud } = this.#view;
    this.deselect();
    this.#fold();
    const endNote = hud.showNote(text('TaskHasNoLocation'));
    this.#missing = { note: hud.note, layerId, id, lookAgain };
    return endNote;
  }

  /** Moves the map back to the marker that is selected. */
  returnToSelected(): void {
    if (this.#selected) this.panAndSelect(this.#selected.layer.id, this.#selected.record.id);
  }

  deselect(): void {
    const before = this.#selected;
    if (!before) return;
    this.#selected = undefined;
    before.marker.closePopup().unbindPopup();
    this.#drawPin(before);
  }

  closePopup(): void {
    this.#selected?.marker.closePopup();
  }

  /** Moves the map so that every marker can be seen, and the device. */
  fitAll(): void {
    const { bounds } = this;
    const { lastFix } = this.#view.geo;
    if (lastFix) bounds.extend([lastFix.latitude, lastFix.longitude]);
    // The first position, or the first order, is still to be shown.
    if (!bounds.isValid()) return;
    this.#view.stopFollowing();
    if (!this.#shown.size) return;
    this.closePopup();
    this.#fold();
    this.#view.fit(bounds);
  }

  /** Moves the map so that a record and the device can be seen. */
  fitToBound(layerId: string, id: string): void {
    const place = this.#find(layerId, id);
    const { lastFix } = this.#view.geo;
    if (!place || !lastFix) return;
    this.#view.stopFollowing();
    this.#view.fit(latLngBounds([place.position, [lastFix.latitude, lastFix.longitude]]));
  }

  #makeGroup({ isClustered = true, emergencyPin }: MarkerLayer): MarkerClusterGroup {
    const group = new MarkerClusterGroup({
      animate: false,
      showCoverageOnHover: false,
      maxClusterRadius: CLUSTER_RADIUS,
      ...(!isClustered && { disableClusteringAtZoom: 1 }),
      spiderfyOnMaxZoom: false,
      spiderfyDistanceMultiplier: 3,
      iconCreateFunction: (cluster) => this.#drawCluster(cluster, emergencyPin),
    });
    group.on('click keypress', (event) => this.#onTap(event as LeafletMouseEvent | LeafletKeyboardEvent));
    group.on('clusterclick clusterkeypress', ({ propagatedFrom: cluster }) => {
      const { map } = this.#view;
      this.#view.stopFollowing();
      if (map?.getZoom() === map?.getMaxZoom()) cluster.spiderfy();
    });
    return group;
  }

  #onTap({ propagatedFrom: tapped, originalEvent }: LeafletMouseEvent | LeafletKeyboardEvent): void {
    if ('key' in originalEvent && originalEvent.key !== 'Enter') return;
    const places = this.#places();
    const isSelected = tapped === this.#selected?.marker;
    const markers = places.map(({ marker }) => marker);
    const chosen = isSelected ? nextInPile(this.#view.map!, tapped, markers) : tapped;
    const place = places.find(({ marker }) => marker === chosen)!;
    this.#select(place);
    chosen.openPopup();
    this.#tellSelected(place);
  }

  #putOn(layer: ShownLayer): void {
    const { store, group } = layer;
    layer.releases = [
      followRecords(store, () => this.#follow(layer)),
      store.on('update', (_, record) => {
        if (!store.isBatching) this.#follow(layer, record);
      }),
    ];
    // In one go and on the map: anything else takes the library ten times as long.
    group.addTo(this.#view.map!);
    this.#follow(layer);
  }

  /** Brings the markers of a layer into line with its records, or with the one that has changed. */
  #follow(layer: ShownLayer, changed?: DataRecord): void {
    const { store, places } = layer;
    const records = changed ? [changed] : store.records;
    const known = changed ? [places.get(changed)].filter((place) => !!place) : [...places.values()];
    const present = new Set(records);
    const gone = known.filter((place) => !present.has(place.record) || hasMoved(place));
    for (const { record } of gone) places.delete(record);
    for (const place of known) this.#drawPin(place);
    const unknown = records.filter((record) => !places.has(record));
    const come = unknown.map((record) => makePlace(layer, record)).filter((place) => !!place);
    if (gone.length || come.length) this.#exchange(layer, gone, come);
    const missing = this.#missing;
    if (missing && missing.note === this.#view.hud.note && this.#find(missing.layerId, missing.id)) missing.lookAgain();
  }

  /** Whatever comes or goes folds the library's clusters. The selected marker stays in sight all the same. */
  #exchange({ group, places, id }: ShownLayer, gone: readonly Place[], come: readonly Place[]): void {
    const selected = this.#selected;
    const wasShown = !!selected?.marker.getElement();
    const hadPopup = !!selected?.marker.isPopupOpen();
    const isGone = !!selected && gone.includes(selected);
    if (isGone) this.deselect();
    if (gone.length) group.removeLayers(gone.map(({ marker }) => marker));
    for (const place of come) places.set(place.record, place);
    if (come.length) group.addLayers(come.map(({ marker }) => marker));
    if (isGone) {
      if (places.has(selected.record)) this.locate(id, selected.record.id);
      return;
    }
    if (selected && wasShown) uncover(selected);
    if (hadPopup && !selected?.marker.isPopupOpen()) selected?.marker.openPopup();
  }

  #isOnMap(layerId: string): boolean {
    return !!this.#view.map && this.#shown.has(layerId);
  }

  #find(layerId: string, id: string): Place | undefined {
    return this.#places().find(({ layer, record }) => layer.id === layerId && record.id === id);
  }

  #places(): Place[] {
    return [...this.#shown.values()].flatMap(({ places }) => [...places.values()]);
  }

  #choose(place: Place): void {
    this.#select(place);
    this.#tellSelected(place);
  }

  #select(place: Place): void {
    this.#view.stopFollowing();
    this.#view.hud.endNote();
    const { popupOf } = place.layer;
    if (place === this.#selected) {
      // Not all that the pop-up shows stands in the record.
      if (popupOf) this.#card.record = place.record;
      return;
    }
    this.deselect();
    this.#selected = place;
    this.#drawPin(place);
    if (!popupOf) return;
    // The template of one layer can't draw the records of another.
    this.#card.record = undefined;
    this.#card.template = popupOf;
    this.#card.record = place.record;
    place.marker.bindPopup(this.#popup);
  }

  /** Out of sight, a marker comes back in another place, while the crew may have turned to another record. */
  #tellSelected({ record }: Place): void {
    if (this.#view.isVisible) this.#view.fire('markerselected', this.#view, record);
  }

  /** Brings a marker into sight, unless another one has been selected since. */
  #reveal(place: Place, map: LeafletMap): void {
    if (place !== this.#selected) return;
    const { marker, position, layer } = place;
    if (!isInSight(marker, map)) {
      // Of those that are never gathered, each can be seen from afar.
      const places = layer.isClustered === false ? [] : [...layer.places.values()];
      const others = places.filter((other) => other !== place).map((other) => other.position);
      const zoom = Math.max(map.getZoom(), zoomApart(map, position, others, CLUSTER_RADIUS));
      map.setView(position, zoom, { animate: false });
    }
    uncover(place);
    marker.openPopup();
  }

  #drawPin(place: Place): void {
    const { layer, record, marker } = place;
    const { plain, selected } = layer.pinOf(record.data);
    const icon = place === this.#selected ? selected : plain;
    if (marker.getIcon() === icon) return;
    marker.setIcon(icon);
    layer.group.refreshClusters(marker);
  }

  /** A circle with the number of markers that are gathered there. */
  #drawCluster(cluster: MarkerCluster, emergencyPin?: Pin): DivIcon {
    const markers = cluster.getAllChildMarkers();
    const hasSelected = !!this.#selected && markers.includes(this.#selected.marker);
    const emergencies = Object.values(emergencyPin ?? {});
    const hasEmergency = markers.some((marker) => emergencies.includes(marker.getIcon()));
    return divIcon({
      className: `m-map-cluster ${hasSelected ? 'm-holds-selected' : ''} ${hasEmergency ? 'm-holds-emergency' : ''}`,
      html: String(cluster.getChildCount()),
      iconSize: [48, 48],
    });
  }

  #fold(): void {
    for (const { group } of this.#shown.values()) (group as FoldingGroup).unspiderfy();
  }
}

function makePlace(layer: ShownLayer, record: DataRecord<any>): Place | undefined {
  const position = placeOf(layer, record);
  if (!position) return undefined;
  const name = layer.nameOf(record.data);
  const icon = layer.pinOf(record.data).plain;
  return { layer, record, position, marker: marker(position, { icon, title: name, alt: name }) };
}

function placeOf({ latField, lngField }: MarkerLayer, { data }: DataRecord<any>): LatLngTuple | undefined {
  return positionOf({ PositionLatitude: data[latField], PositionLongitude: data[lngField] });
}

function hasMoved({ layer, record, position }: Place): boolean {
  const [latitude, longitude] = placeOf(layer, record) ?? [];
  return latitude !== position[0] || longitude !== position[1];
}

/** Fans out the cluster that hides a marker. */
function uncover({ marker, layer }: Place): void {
  const shown = layer.group.getVisibleParent(marker);
  if (shown && shown !== marker) (shown as MarkerCluster).spiderfy();
}
