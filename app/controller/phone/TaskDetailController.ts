import { app } from 'Mobile/app';
import { TaskDetailController as Shared } from 'Mobile/controller/TaskDetailController';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { FormIndexCache } from 'Morlan/mobile/common/FormIndexCache';
import { text } from 'Morlan/mobile/common/Localization';
import { genDetailPanelConfigWithMsg } from 'Morlan/ux/configured/panels';
import { templateOf } from 'Morlan/ux/configured/templates';
import type { DataRecord } from 'framework/data/DataRecord';

/** Shows one order on a phone. */
export class TaskDetailController extends Shared {
  protected readonly taskPane = this.reference('#taskPane');
  protected readonly detailsPane = this.reference('#taskDetailsPane');
  protected readonly summary = this.reference('#taskDetailsPane #taskSummary');
  protected readonly cards = this.reference('#taskDetailsCardContainer');

  override init(): void {
    super.init();
    this.on('buildTaskDetails', (...[formName, record]) => this.onBuildTaskDetails(formName, record));
    this.control(this.summary, 'initialize', (summary) => {
      summary.template = templateOf(getConfigValue('TaskList', '{OrderNumber}') ?? '');
    });
    app.on('showTaskInfo', (order) => this.showTaskInfo(order));
    // Which order is the active one stands in no field of it, so nothing else draws the summary anew.
    for (const event of ['enrouteOrder', 'onsiteOrder'] as const) {
      app.on(event, (order) => {
        this.summary()!.record = order;
      });
    }
  }

  protected showTaskInfo(order: Order): void {
    this.summary()!.record = order;
    if (!this.buildTaskDetails(order, true)) this.clearTaskDetails();
    this.taskPane()!.activate(this.detailsPane(), { type: 'slide', direction: 'left' });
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
