import { app } from 'Mobile/app';
import type { WorkHistoryDetailData } from 'Mobile/model/WorkHistoryDetailModel';
import type { WorkHistorySummaryData } from 'Mobile/model/WorkHistorySummaryModel';
import { getStore } from 'Mobile/store/getStore';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { FormIndexCache } from 'Morlan/mobile/common/FormIndexCache';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { WorkHistory } from 'Morlan/mobile/logic/WorkHistory';
import { Controller } from 'framework/application/Controller';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Component } from 'framework/ui/Component';
import type { Container } from 'framework/ui/Container';
import { showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';
import { logFailure } from 'platform/log';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew member wants to know what was done on the order before. */
    getWorkHistory: [orderNumber: string];
  }
}

export type SentForm = DataRecord<WorkHistorySummaryData>;

const MASK = 'work history';

const layoutOf = (formName: string) => `${formName}_WHDetail`;

/** Shows which forms were sent for an order, and what they say. */
export abstract class WorkHistoryController extends Controller {
  protected readonly screen = this.reference('#workhistorycontainer');
  protected readonly list = this.reference('#workhistorylist');
  protected readonly refreshButton = this.reference('#btnworkhistoryrefresh');
  protected readonly detailContainer = this.reference('#workhistorydetailcontainer');
  protected readonly attachmentsButton = this.reference('#workhistoryattachmentbtn');

  protected orderNumber = '';
  #View: (new () => Container) | undefined;
  /** What the crew waits for, and the part of the screen that is masked meanwhile. */
  #wait: { part: Component } | undefined;

  override init(): void {
    app.on('getWorkHistory', (orderNumber) => this.onGetWorkHistory(orderNumber));
    this.control(this.refreshButton, 'tap', (button) => button.busyUntil(this.onWorkHistoryRefreshBtnTap()));
    this.control(this.list, 'itemtap', (_list, _index, _row, form) => this.onWorkHistoryItemTap(form));
  }

  /** Loads the class of the screen. */
  protected abstract loadView(): Promise<new () => Container>;

  /** The order whose history is asked for stands there. */
  protected abstract getOrderPart(): Component;

  /** What a form says is awaited there. */
  protected abstract getDetailPart(): Component;

  /** Brings the screen to the front, which is made if there is none yet. */
  protected abstract openScreen(View: new () => Container): void;

  protected async onGetWorkHistory(orderNumber: string): Promise<void> {
    Logger.verbose('Get work history summary');
    const read = async () => {
      this.#View ??= await this.loadView();
      return WorkHistory.retrieveWorkHistorySummary(orderNumber);
    };
    if (!(await this.#waitFor(read(), this.getOrderPart()))) return;
    const forms = getStore('WorkHistorySummaryViewStore');
    forms.filters = [({ data }) => data.OrderNumber === orderNumber];
    this.orderNumber = orderNumber;
    this.openScreen(this.#View!);
    this.list()!.store = forms;
    this.list()!.scrollToTop();
  }

  protected async onWorkHistoryRefreshBtnTap(): Promise<void> {
    await this.#waitFor(WorkHistory.refreshWorkHistorySummary(this.orderNumber), this.list()!);
  }

  protected async onWorkHistoryItemTap({ data: { FormId, FormName } }: SentForm): Promise<void> {
    Logger.verbose('Get work history detail');
    const read = async () => {
      const [refusal] = await Promise.all([
        WorkHistory.retrieveWorkHistoryDetail(FormId),
        Picklist.loadFormPickLists(layoutOf(FormName)),
      ]);
      return refusal;
    };
    const isThere = await this.#waitFor(read(), this.getDetailPart());
    const detail = isThere && WorkHistory.getDetail(FormId);
    if (detail) this.showDetail(detail);
  }

  /** Shows what a form says, whose pick lists are loaded by now. Without one the crew is asked to choose. */
  protected showDetail(detail?: DataRecord<WorkHistoryDetailData>): void {
    const formName = layoutOf(detail?.data.FormName ?? '');
    const message = detail ? undefined : text('SelectWorkHistory');
    const cache = FormIndexCache.WORK_HISTORY_DETAIL_CACHE;
    FormPanelBuilder.buildDetailContainer(this.detailContainer()!, formName, detail, cache, message);
    this.attachmentsButton()!.record = detail;
  }

  /** The crew has turned to something else: what comes now opens nothing. */
  protected giveUp(): void {
    if (this.#wait) hideMask(this.#wait.part, MASK);
    this.#wait = undefined;
  }

  /** Masks what waits for an answer. Gives whether the crew is still there, and there is something to show. */
  async #waitFor(answer: Promise<string | undefined>, part: Component): Promise<boolean> {
    this.giveUp();
    const wait = { part };
    this.#wait = wait;
    showMask(part, { work: MASK, text: '' });
    const refusal = await answer.catch((failure) => {
      logFailure('The work history cannot be shown', failure);
      return text('ServerNotRespondingMsg');
    });
    if (this.#wait !== wait) return false;
    this.giveUp();
    // A panel may lie over it by now.
    if (!part.isVisible || part.element.closest('[inert]')) return false;
    if (refusal) showAlert(text('InformationHeader'), refusal);
    return !refusal;
  }
}
