import { app } from 'Mobile/app';
import { MapController as Shared } from 'Mobile/controller/MapController';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { followRecords } from 'framework/data/followRecords';
import type { CardTransition } from 'framework/ui/transitions';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** All orders are to be seen on the map, the selected one among them. */
    showOrdersMap: [transition: CardTransition];
    /** The order that is open is to be seen on the map. */
    showOrderOnMap: [order: Order];
  }
}

/** Shows on a phone's map all orders, which can be gone through there, or the one that is open and the way to it. */
export class MapController extends Shared {
  protected readonly taskPane = this.reference('#taskPane');
  protected readonly ordersMap = this.reference('#ordersMap');
  protected readonly detailsPane = this.reference('#taskDetailsPane');
  protected readonly selectedOrderMap = this.reference('#selectedOrderMap');
  protected readonly summary = this.reference('#ordersMapSummary');
  protected readonly tabPanel = this.reference('#taskTabPanel');
  protected readonly emergencyTab = this.reference('#emergencyTabPanel');
  protected readonly emergencyList = this.reference('#emergencyTaskList');
  protected readonly regularList = this.reference('#regularTaskList');

  override init(): void {
    super.init();
    this.control(this.mapView, 'initialize', () => this.#placeMap());
    this.control(this.mapView, 'markerselected', (_view, order) => this.onMarkerSelected(order));
    this.control(this.summary, 'activeitemchange', ({ order }) => order && this.#turnTo(order));
    // An order comes into its list later than on the device: once its activity is known.
    for (const list of [this.emergencyList, this.regularList]) {
      this.control(list, 'initialize', ({ store }) => {
        followRecords(store!, () => {
          if (this.#followOrders()) this.#showAll();
        });
      });
    }
    app.on('showOrdersMap', (transition) => this.showOrdersOnMap(transition));
    app.on('showOrderOnMap', (order) => this.showSelectedOrderOnMap(order));
  }

  protected showOrdersOnMap(transition: CardTransition): void {
    this.taskPane()!.activate(this.ordersMap(), transition);
    this.#placeMap();
    getStore('MapTaskDetailViewStore').filters = [];
    this.#followOrders();
    this.#showAll();
  }

  #showAll(): void {
    this.whenReady((view) => {
      view.map!.invalidateSize();
      view.route();
      // Another one may have been chosen meanwhile.
      const order = getStore('TaskDetailStore').getSelectedRecord();
      if (order) view.selectMarker('current-tasks', order, true);
      view.fitAllToBound();
    });
  }

  /** Shows one order alone, and the way to one that the crew is en route to. */
  protected showSelectedOrderOnMap(order: Order): void {
    this.#placeMap();
    getStore('MapTaskDetailViewStore').filters = [({ data }) => data.OrderNumber === order.data.OrderNumber];
    this.whenReady((view) => {
      view.map!.invalidateSize();
      const isEnroute = isState(order.data.MyOrderState, ORDER_STATE.ENROUTE);
      // Whoever comes back to a route finds the map as it was.
      if (!isEnroute || view.selectedRecord !== order) view.panAndSelectMarker('current-tasks', order);
      view.route(isEnroute ? order : undefined);
    });
  }

  protected onMarkerSelected(order: Order): void {
    if (this.#showsAll && order !== this.summary()!.order) this.#select(order);
  }

  get #showsAll(): boolean {
    return this.taskPane()?.activeItem === this.ordersMap();
  }

  /** There is one map, which stands where it is to be seen. */
  #placeMap(): void {
    const view = this.mapView();
    const place = this.taskPane()?.activeItem === this.detailsPane() ? this.selectedOrderMap() : this.ordersMap();
    if (view && view.parent !== place) place?.add(view);
  }

  /**
   * While there are orders, one of them is selected on the map of all: the first, unless it is another. Gives whether it
   * had to be chosen.
   */
  #followOrders(): boolean {
    if (!this.#showsAll) return false;
    const orders = getStore('TaskDetailStore');
    const selected = orders.getSelectedRecord();
    const isInEmergencies = this.tabPanel()!.activeItem === this.emergencyTab();
    const order = selected && orders.indexOf(selected) >= 0 ? selected : this.#lists(isInEmergencies).flat()[0];
    this.summary()!.hidden = !order;
    if (!order) return false;
    this.#select(order);
    return order !== selected;
  }

  #select(order: Order): void {
    getStore('TaskDetailStore').setSelectedOrder(order.data.OrderNumber);
    this.summary()!.showOrder(order, this.#neighbours(order));
  }

  #turnTo(order: Order): void {
    if (order.data.OrderNumber === getStore('TaskDetailStore').getSelectedOrderNumber()) return;
    this.#select(order);
    this.mapView()?.panAndSelectMarker('current-tasks', order);
  }

  /** An end of one list leads on to the other. */
  #neighbours(order: Order) {
    const [own = [], other = []] = this.#lists(order.data.IsEmergency);
    const index = own.indexOf(order);
    return { before: own[index - 1] ?? other.at(-1), after: own[index + 1] ?? other[0] };
  }

  /** The orders as the lists show them, those of one list before the others. */
  #lists(isEmergencyFirst: boolean): (readonly Order[])[] {
    const lists = [this.emergencyList, this.regularList].map((list) => list()!.store!.records);
    return isEmergencyFirst ? lists : lists.reverse();
  }
}
