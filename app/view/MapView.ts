import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import type { MapSelfDispatchTaskData } from 'Mobile/model/MapSelfDispatchTaskModel';
import {
  type ActivityDetailData,
  isSwitchingStep,
  type Order,
  type StepDetailData,
  type TaskDetailData,
} from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { MapUtil } from 'Morlan/common/map/MapUtil';
import { text } from 'Morlan/mobile/common/Localization';
import { isCurrentUser } from 'Morlan/mobile/logic/login/session';
import {
  getTemplateForActivityMap,
  getTemplateForSwitchingStepOnMap,
  getTemplateForTaskMap,
} from 'Morlan/ux/configured/templates';
import { type Pin, picturePin, stylePin } from 'Morlan/ux/map/pins';
import { ClusterLayer } from 'Morlan/ux/plugin/ClusterLayer';
import { Route } from 'Morlan/ux/plugin/mq/Route';
import { Tracker } from 'Morlan/ux/plugin/Tracker';
import { TileMap } from 'Morlan/ux/TileMap';
import type { DataRecord } from 'framework/data/DataRecord';
import { followRecords } from 'framework/data/followRecords';
import type { StoreBase } from 'framework/data/StoreBase';
import { Component } from 'framework/ui/Component';
import { showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';
import type { LatLngBounds } from 'leaflet';
import type { LocationFacility } from 'platform/Location';
import emergency from 'resources/images/map/marker_em.svg';
import emergencySelected from 'resources/images/map/marker_em_selected.svg';
import regular from 'resources/images/map/marker_reg.svg';
import regularSelected from 'resources/images/map/marker_reg_selected.svg';

declare module 'framework/ui/ids' {
  interface Ids {
    tmapview: MapView;
  }
}

/**
 * What can be seen on the map: the crew's orders, the activities of one of them, the steps of a switching order, those of
 * other crews included, or the orders that the crew could take.
 */
export type MapLayer = 'current-tasks' | 'current-activities' | 'switching-steps' | 'self-dispatch';

const LOADING = 'map';

const EMERGENCY = picturePin(emergency, emergencySelected);
const REGULAR = picturePin(regular, regularSelected);

function pinOfOrder(order: TaskDetailData): Pin {
  if (order.IsEmergency) return EMERGENCY;
  return isSwitchingStep(order) ? stylePin('kep-marker-swtask') : REGULAR;
}

function pinOfStep({ CurrentAssignedMobileUserId, PreviousAssignedMobileUserId }: StepDetailData): Pin {
  const isOwn = isCurrentUser(CurrentAssignedMobileUserId || PreviousAssignedMobileUserId);
  return stylePin(isOwn ? 'kep-marker-hl-my-swtask' : 'kep-marker-hl-swtask');
}

const { PENDING, GOOD, ISSUE } = ACTIVITY_REVIEW_STATE;
const ACTIVITY_PINS = {
  [PENDING]: 'kep-marker-activity-todo',
  [GOOD]: 'kep-marker-activity-checked',
  [ISSUE]: 'kep-marker-activity-flagged',
};

const POSITION = { latField: 'PositionLatitude', lngField: 'PositionLongitude' } as const;

/**
 * The one map of the client. It knows no order of its own accord: controllers say what shows. What they ask for while the
 * map can't be seen is dropped.
 */
export class MapView extends TileMap {
  readonly #cluster = new ClusterLayer(this);
  readonly #route = new Route(this, (order) =>
    this.#cluster.tellMissing('current-tasks', order.id, () => this.selectMarker('current-tasks', order)),
  );

  constructor(geo: LocationFacility, { hasPopups }: { hasPopups: boolean }) {
    const mapProvider = getStore('MapPropertiesStore').first?.data.providerList ?? [];
    super({ id: 'tmapview', flex: 1, geo, mapProvider, mapOptions: { ...MapUtil.ZOOMS, zoomControl: false } });
    this.on('painted', () => {
      if (!this.map) showMask(this, { work: LOADING, text: text('LoadingMap'), dim: false });
    });
    this.on('maprender', () => hideMask(this, LOADING));
    this.on('mapProviderUnavailable', () =>
      this.add(new Component({ cls: 'm-map-error' })).setContent(text('MapUnavailableError')),
    );
    this.on('gpsdenied', () => showAlert(text('WarningHeader'), text('GPSDenied')));
    new Tracker(this);
    const orders = getStore('MapTaskDetailViewStore');
    this.#cluster.addLayer<TaskDetailData>({
      id: 'current-tasks' satisfies MapLayer,
      store: orders,
      ...POSITION,
      pinOf: pinOfOrder,
      nameOf: ({ OrderNumber }) => OrderNumber,
      popupOf: hasPopups ? getTemplateForTaskMap : undefined,
      emergencyPin: EMERGENCY,
    });
    this.#cluster.addLayer<StepDetailData>({
      id: 'switching-steps' satisfies MapLayer,
      store: getStore('MapSwitchingOrderStepViewStore'),
      ...POSITION,
      pinOf: pinOfStep,
      nameOf: ({ OrderNumber }) => OrderNumber,
      popupOf: getTemplateForSwitchingStepOnMap,
    });
    this.#cluster.addLayer<MapSelfDispatchTaskData>({
      id: 'self-dispatch' satisfies MapLayer,
      store: getStore('MapSelfDispatchTaskViewStore'),
      ...POSITION,
      pinOf: ({ IsEmergency }) => (IsEmergency ? EMERGENCY : REGULAR),
      nameOf: ({ OrderNumber }) => OrderNumber,
      isClustered: false,
    });
    this.#cluster.showLayer('current-tasks');
    if (!hasPopups) this.on('maprender', () => this.#addWayBack());
    this.keepUntilEnd(
      followRecords(orders, () => this.showOverview()),
      orders.on('update', () => this.showOverview()),
    );
  }

  /** Details beside the map leave it little room, and say all that the buttons and a pop-up would be there for. */
  set isBesideDetails(isBeside: boolean) {
    this.hasButtons = !isBeside;
    this.#cluster.movesForPopup = !isBeside;
  }

  /** The record whose marker is selected. */
  get selectedRecord(): DataRecord<any> | undefined {
    return this.#cluster.selectedRecord;
  }

  /** Brings a record into sight and selects it, or says that it has no position. */
  locateMarker(layer: MapLayer, { id }: DataRecord<any>, isSilent = false): void {
    if (!this.isReady) return;
    this.stopFollowing();
    this.#cluster.locate(layer, id, isSilent);
  }

  /** Moves the map to a record, without coming nearer, and selects it. */
  panAndSelectMarker(layer: MapLayer, { id }: DataRecord<any>): void {
    if (!this.isReady) return;
    this.stopFollowing();
    this.#cluster.panAndSelect(layer, id);
  }

  /** Selects a record where it is. */
  selectMarker(layer: MapLayer, { id }: DataRecord<any>, tellsMissing = false): void {
    this.#cluster.selectMarker(layer, id, tellsMissing);
  }

  deselectMarkers(): void {
    this.#cluster.deselect();
  }

  closeMarkerPopup(): void {
    this.#cluster.closePopup();
  }

  showAllMarkers(layer: MapLayer): void {
    if (this.isReady) this.#cluster.showLayer(layer);
  }

  /** Shows these activities in place of those before. */
  showActivities(store: StoreBase<ActivityDetailData>): void {
    this.#cluster.addLayer<ActivityDetailData>({
      id: 'current-activities' satisfies MapLayer,
      store,
      latField: 'ActivityPositionLatitude',
      lngField: 'ActivityPositionLongitude',
      pinOf: ({ ReviewState }) => stylePin(ACTIVITY_PINS[ReviewState]),
      nameOf: ({ ActivityNumber }) => ActivityNumber ?? '',
      popupOf: getTemplateForActivityMap,
    });
    this.showAllMarkers('current-activities');
  }

  /** Takes a layer off the map, or all of them. */
  hideAllMarkers(layer?: MapLayer): void {
    if (!this.isReady) return;
    if (layer) this.#cluster.hideLayer(layer);
    else this.#cluster.hideLayers();
  }

  /** Shows everything that is on the map, and where the device is. */
  fitAllToBound(): void {
    this.#cluster.fitAll();
  }

  /** Shows where a record is, seen from the device. */
  fitToBound(layer: MapLayer, { id }: DataRecord<any>): void {
    this.#cluster.fitToBound(layer, id);
  }

  /** Shows the way from the device to an order; without one, none. */
  route(order?: Order): void {
    if (!order || this.isReady) this.#route.leadTo(order);
  }

  override destroy(): void {
    this.route();
    super.destroy();
  }

  /** Where no pop-up points at the selected order, a button leads to it. */
  #addWayBack(): void {
    const button = this.addButton('tmap-locate-selected-marker', 'kep-icon-roundbtn_orders', text('ShowSelectedOnMap'));
    button.on('tap', () => this.#cluster.returnToSelected());
  }

  protected override overview(): LatLngBounds {
    return this.#cluster.bounds;
  }
}
