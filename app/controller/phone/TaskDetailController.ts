import { app } from 'Mobile/app';
import { TaskDetailController as Shared } from 'Mobile/controller/TaskDetailController';
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { FormIndexCache } from 'Morlan/mobile/common/FormIndexCache';
import { text } from 'Morlan/mobile/common/Localization';
import { isState } from 'Morlan/mobile/logic/task/orders';
import { genDetailPanelConfigWithMsg } from 'Morlan/ux/configured/panels';
import { templateOf } from 'Morlan/ux/configured/templates';
import type { DataRecord } from 'framework/data/DataRecord';

/** Shows one order on a phone. */
export class TaskDetailController extends Shared {
  protected readonly taskPane = this.reference('#taskPane');
  protected readonly detailsPane = this.reference('#taskDetailsPane');
  protected readonly summary = this.reference('#taskDetailsPane #taskSummary');
  protected readonly cards = this.reference('#taskDetailsCardContainer');
  protected readonly formList = this.reference('#taskUpdate');
  protected readonly detailButton = this.reference('#detailButton');
  protected readonly updateFormButton = this.reference('#updateFormButton');

  override init(): void {
    super.init();
    this.on('buildTaskDetails', (...[formName, record]) => this.onBuildTaskDetails(formName, record));
    this.control(this.summary, 'initialize', (summary) => {
      summary.template = templateOf(getConfigValue('TaskList', '{OrderNumber}') ?? '');
    });
    this.control(this.detailButton, 'tap', () => this.onDetailButtonTap());
    this.control(this.updateFormButton, 'tap', () => this.onUpdateFormButtonTap());
    for (const pane of [this.taskPane, this.detailsPane]) {
      this.control(pane, 'activeitemchange', () => this.#offerOtherView());
    }
    app.on('showTaskInfo', (order) => this.showTaskInfo(order));
    // Which order is the active one stands in no field of it, so nothing else draws the summary anew.
    for (const event of ['enrouteOrder', 'onsiteOrder'] as const) {
      app.on(event, (order) => {
        this.summary()!.record = order;
      });
    }
    app.on('onsiteOrder', (order) => this.#showForms(order));
  }

  /** Of an order that is worked on the forms show, of any other one its details. */
  protected showTaskInfo(order: Order): void {
    this.summary()!.record = order;
    if (isState(order.data.MyOrderState, ORDER_STATE.ONSITE)) this.#showForms(order);
    else this.#showDetails(order);
    this.taskPane()!.activate(this.detailsPane(), { type: 'slide', direction: 'left' });
    // An order that opens by itself may find the same view of another one.
    this.#offerOtherView();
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

  #showDetails(order: Order): void {
    if (!this.buildTaskDetails(order, true)) this.clearTaskDetails();
    this.detailsPane()!.activeItem = this.cards();
  }

  /** An order that is worked on has two sides, each of which leads to the other. */
  #offerOtherView(): void {
    const detailsPane = this.detailsPane()!;
    const isOpen = this.taskPane()!.activeItem === detailsPane;
    const state = this.summary()?.record?.data.MyOrderState;
    const showsForms = detailsPane.activeItem === this.formList();
    this.detailButton()!.hidden = !isOpen || !showsForms;
    this.updateFormButton()!.hidden = !isOpen || showsForms || !isState(state, ORDER_STATE.ONSITE);
  }

  protected onBuildTaskDetails(formName: string | null, record: DataRecord | null): void {
    const cards = this.cards()!;
    if (!formName || !record) {
      cards.activeItem = undefined;
      return;
    }
    const form = getConfigValue(formName) ?? genDetailPanelConfigWithMsg(text('NoConfigGuideMsg'));
    FormPanelBuilder.buildDetailContainer(cards, formName, record, form, FormIndexCache.TASK_DETAIL_PANE_CACHE);
  }
}
