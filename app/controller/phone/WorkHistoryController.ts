/*
 * Shows the history of an order as a card that slides up over the main pane, with a summary and a
 * detail view inside it. A tapped row is remembered, the inherited code brings its detail, and the
 * way back uses the remembered row to mark it in the list. Closing returns to the task pane and
 * leaves the screen in place for the next time.
 */
import { app } from 'Mobile/app';
import { type SentForm, WorkHistoryController as Shared } from 'Mobile/controller/WorkHistoryController';
import type { WorkHistoryDetailData } from 'Mobile/model/WorkHistoryDetailModel';
import { getStore } from 'Mobile/store/getStore';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Container } from 'framework/ui/Container';

/** On a phone a form takes the place of the list, and leads back to it. */
export class WorkHistoryController extends Shared {
  protected readonly mainPane = this.reference('#mainpane');
  protected readonly taskPane = this.reference('#taskPane');
  protected readonly orderPane = this.reference('#taskDetailsPane');
  protected readonly summary = this.reference('#workhistorysummarycontainer');
  protected readonly closeButton = this.reference('#btnworkhistoryclose');
  protected readonly orderLines = this.reference('#workhistorycontainer #orderLine');
  protected readonly detailTitle = this.reference('#workhistorydetailtitle');
  protected readonly backButton = this.reference('#btnworkhistoryback');

  /**
   * The row tapped last. It is set before a detail can show, which the way back relies on.
   */
  #opened: SentForm | undefined;

  override init(): void {
    super.init();
    this.control(this.closeButton, 'tap', () => this.onPanelSlideDown());
    this.control(this.backButton, 'tap', () => this.onBackBtnTap());
    app.on('showTaskInfo', () => this.giveUp());
    app.on('orderRemoved', (orderNumber) => {
      // The removal of another order changes nothing, and neither does that of this one while its
      // history is out of sight: the crew would be pulled away from another card.
      if (orderNumber === this.orderNumber && this.screen()?.isVisible) this.onPanelSlideDown();
    });
  }

  /**
   * The view's module is imported only when this is called, not together with the controller.
   */
  protected loadView = async () => (await import('Mobile/view/phone/WorkHistoryContainer')).WorkHistoryContainer;
  /** The details or the forms. What leads back to the lists is docked beside them. */
  protected getOrderPart = () => this.orderPane()!.activeItem!;
  protected getDetailPart = () => this.list()!;

  protected openScreen(View: new () => Container): void {
    const screen = this.screen() ?? this.mainPane()!.add(new View());
    const order = getStore('TaskDetailStore').getById(this.orderNumber);
    // More than one order line can match, so all are set. A reused screen would otherwise still
    // name the previous order.
    for (const line of this.orderLines.all()) line.record = order;
    // A reused screen may still have a form in front, so it is put back to the summary before it
    // slides in.
    screen.activeItem = this.summary();
    this.mainPane()!.activate(screen, { type: 'slide', direction: 'up' });
  }

  protected onPanelSlideDown(): void {
    this.mainPane()!.activate(this.taskPane(), { type: 'slide', direction: 'down' });
  }

  protected override onWorkHistoryItemTap(form: SentForm): Promise<void> {
    // Kept before the inherited handling starts, since that is asynchronous and ends at its own
    // time.
    this.#opened = form;
    return super.onWorkHistoryItemTap(form);
  }

  protected override showDetail(detail: DataRecord<WorkHistoryDetailData>): void {
    super.showDetail(detail);
    this.detailTitle()!.title = detail.data.FormName;
    this.screen()!.activate(this.detailContainer(), { type: 'slide', direction: 'left' });
  }

  /** Shows for a moment which row the form was opened from. */
  protected onBackBtnTap(): void {
    this.screen()!.activate(this.summary(), { type: 'slide', direction: 'right' });
    const list = this.list()!;
    // The row may have left the list while its form was open. Then its index is -1 and nothing is
    // highlighted.
    if (list.store!.indexOf(this.#opened!) >= 0) list.highlight(this.#opened!, 'm-highlightlistitem');
  }
}
