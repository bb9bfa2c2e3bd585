import { app } from 'Mobile/app';
import { TaskDetailController as Shared } from 'Mobile/controller/TaskDetailController';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { ChartContainer } from 'Mobile/view/ChartContainer';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { Features } from 'Morlan/mobile/logic/Features';
import { componentOf } from 'framework/ui/registry';

/** In the configured details of an order: where the charts belong. It is empty each time that the details are drawn. */
const CHART_PLACE = '#m-activitiesprogresscharts:empty';

/** Shows the details of the selected order on a tablet, once they are looked at. */
export class TaskDetailController extends Shared {
  protected readonly taskList = this.reference('#tasklist');
  protected readonly detailsPane = this.reference('#righttaskdetailspane');
  protected readonly workHistoryButton = this.reference('#workhistorybtn');
  protected readonly attachmentsButton = this.reference('#orderattachmentbtn');
  protected readonly rightPane = this.reference('#rightpane');

  #charts: ChartContainer | undefined;
  /** The order or activity whose details are in the pane. */
  #shown: unknown;

  override init(): void {
    super.init();
    this.on('buildTaskDetails', (formName, record, isOrderDetail, showAttachments, hasActivityData) => {
      this.workHistoryButton()!.hidden = !isOrderDetail || !hasActivityData || !Features.enabled.WorkHistory;
      this.attachmentsButton()!.record = (isOrderDetail && showAttachments && record) || undefined;
      this.fill(this.detailsPane()!, formName, record);
      this.#shown = record;
    });
    this.control(this.taskList, 'itemtap', (_list, _index, _row, order) => this.onTaskListItemTap(order));
    this.control(this.workHistoryButton, 'tap', () => this.onWorkHistoryButtonTap());
    this.control(this.detailsPane, 'activate', () => this.onTaskDetailsPaneActivate());
    this.control(this.detailsPane, 'initialize', ({ element }) => {
      new MutationObserver(() => this.#placeCharts()).observe(element, { childList: true, subtree: true });
    });
    for (const event of ['activeStepUpdated', 'orderRemoved', 'taskRefreshComplete', 'activeScreenClosed'] as const) {
      app.on(event, () => this.#followStep(), { last: true });
    }
  }

  protected onTaskListItemTap(order: Order): void {
    Logger.info(`Selected task item: ${order.data.OrderNumber}`);
    if (this.detailsPane()!.isVisible) this.#show();
  }

  /** A screen that has borrowed the pane says itself what is to be seen there. */
  protected onTaskDetailsPaneActivate(): void {
    if (this.detailsPane()!.parent !== this.rightPane()) return;
    if (this.#order) this.#show();
    else Logger.error('Selected record not found to show details');
  }

  protected onWorkHistoryButtonTap(): void {
    if (this.#order) app.fire('getWorkHistory', this.#order.data.OrderNumber);
  }

  /** Of a switching order the step that the crew can do or is at, and else the one of its row. */
  get #order(): Order | undefined {
    const orders = getStore('TaskDetailStore');
    return orders.getSelectedRecord() ?? orders.getSelectedRow();
  }

  /** All orders share the charts, which are filled anew for each. */
  #placeCharts(): void {
    const place = this.detailsPane()!.element.querySelector(CHART_PLACE);
    const page = componentOf(place);
    const order = page?.record as Order | undefined;
    if (!place || !order) return;
    if (order.data.Activities) Activities.buildChartsData(order.data.OrderNumber);
    else Activities.buildNotYetReviewedChartData(order);
    this.#charts ??= new ChartContainer();
    page!.own(this.#charts, place);
  }

  /** While the crew reads, another step of the switching order can take the place of the selected one. */
  #followStep(): void {
    if (!getStore('TaskDetailStore').isWorkOrderSelected()) return;
    const pane = this.detailsPane()!;
    const isInPlace = pane.isVisible && pane.parent === this.rightPane();
    if (isInPlace && this.#order && this.#order !== this.#shown) this.#show();
  }

  #show(): void {
    if (!this.buildTaskDetails(this.#order, true)) this.clearTaskDetails();
  }
}
