import { app } from 'Mobile/app';
import { TaskDetailController as Shared } from 'Mobile/controller/TaskDetailController';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { templateOf } from 'Morlan/ux/configured/templates';

/** Shows one order on a phone. */
export class TaskDetailController extends Shared {
  protected readonly taskPane = this.reference('#taskPane');
  protected readonly detailsPane = this.reference('#taskDetailsPane');
  protected readonly summary = this.reference('#taskDetailsPane #taskSummary');
  protected readonly cards = this.reference('#taskDetailsCardContainer');
  protected readonly orderMap = this.reference('#selectedOrderMap');
  protected readonly formList = this.reference('#taskUpdate');
  protected readonly ordersMap = this.reference('#ordersMap');
  protected readonly mapButton = this.reference('#mapButton');
  protected readonly listButton = this.reference('#listButton');
  protected readonly detailButton = this.reference('#detailButton');
  protected readonly updateFormButton = this.reference('#updateFormButton');

  override init(): void {
    super.init();
    this.on('buildTaskDetails', (...[formName, record]) => this.fill(this.cards()!, formName, record));
    this.control(this.summary, 'initialize', (summary) => {
      summary.template = templateOf(getConfigValue('TaskList', '{OrderNumber}') ?? '');
    });
    this.control(this.mapButton, 'tap', () => this.onMapButtonTap());
    this.control(this.detailButton, 'tap', () => this.onDetailButtonTap());
    this.control(this.updateFormButton, 'tap', () => this.onUpdateFormButtonTap());
    this.control(this.taskPane, 'initialize', () => this.#offerOtherViews());
    for (const pane of [this.taskPane, this.detailsPane]) {
      this.control(pane, 'activeitemchange', () => this.#offerOtherViews());
    }
    app.on('showTaskInfo', (order, isFromMap) => this.showTaskInfo(order, isFromMap));
    // Which order is the active one stands in no field of it, so nothing else draws the summary anew.
    for (const event of ['enrouteOrder', 'onsiteOrder'] as const) {
      app.on(event, (order) => {
        this.summary()!.record = order;
      });
    }
    app.on('enrouteOrder', (order) => this.#showMap(order));
    app.on('onsiteOrder', (order) => this.#showForms(order));
  }

  /**
   * Of an order that is worked on the forms show, of one that the crew is en route to the way there. Any other one shows
   * its details, or stays on the map.
   */
  protected showTaskInfo(order: Order, isFromMap = false): void {
    const { MyOrderState } = order.data;
    this.summary()!.record = order;
    this.taskPane()!.activate(this.detailsPane(), { type: 'slide', direction: 'left' });
    // Large text has the pane scroll, a long description the summary. What isn't shown yet can't be scrolled.
    for (const { element } of [this.detailsPane()!, this.summary()!]) element.scrollTop = 0;
    if (isState(MyOrderState, ORDER_STATE.ONSITE)) this.#showForms(order);
    else if (isFromMap || isState(MyOrderState, ORDER_STATE.ENROUTE)) this.#showMap(order);
    else this.#showDetails(order);
    // An order that opens by itself may find the same view of another one.
    this.#offerOtherViews();
  }

  protected onMapButtonTap(): void {
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (!this.#isOpen) app.fire('showOrdersMap', { type: 'flip' });
    else if (order) this.#showMap(order);
  }

  protected onDetailButtonTap(): void {
    const order = getStore('TaskDetailStore').getSelectedRecord();
    if (order) this.#showDetails(order);
  }

  protected onUpdateFormButtonTap(): void {
    this.detailsPane()!.activeItem = this.formList();
  }

  #showForms(order: Order): void {
    app.getController('TaskUpdateController')!.refreshTaskUpdateList(order);
    this.detailsPane()!.activeItem = this.formList();
  }

  #showMap(order: Order): void {
    this.detailsPane()!.activeItem = this.orderMap();
    app.fire('showOrderOnMap', order);
  }

  #showDetails(order: Order): void {
    if (!this.buildTaskDetails(order, true)) this.clearTaskDetails();
    this.detailsPane()!.activeItem = this.cards();
  }

  get #isOpen(): boolean {
    return this.taskPane()!.activeItem === this.detailsPane();
  }

  /** The lists and the map of all orders lead to each other, and so do the views of an order that is open. */
  #offerOtherViews(): void {
    const isOpen = this.#isOpen;
    const view = isOpen ? this.detailsPane()!.activeItem : this.taskPane()!.activeItem;
    const hasForms = isState(this.summary()?.record?.data.MyOrderState, ORDER_STATE.ONSITE);
    this.mapButton()!.hidden = view === this.ordersMap() || view === this.orderMap();
    this.listButton()!.hidden = view !== this.ordersMap();
    this.detailButton()!.hidden = !isOpen || view === this.cards();
    this.updateFormButton()!.hidden = !isOpen || view === this.formList() || !hasForms;
  }
}
