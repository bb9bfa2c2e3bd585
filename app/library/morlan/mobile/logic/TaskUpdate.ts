import { app } from 'Mobile/app';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { removePhotosOfOrder } from 'Morlan/common/attachment/photoFiles';
import { recordsOf } from 'Morlan/common/validation/RuleContext';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import type { DataRecord } from 'framework/data/DataRecord';
import { showAlert } from 'framework/ui/MessageBox';
import { logFailure } from 'platform/log';
import { NotificationHandler } from './NotificationHandler';
import { SubmittedUpdate } from './SubmittedUpdate';
import { getOrderRecord } from './task/orders';
import { completeActivity, completeOrder } from './update/completion';
import { associateAttachmentListToForm, buildOrderUpdate, isAccepted, queueAttachments } from './update/message';
import { openForm } from './update/openForm';
import {
  addUpdateRecord,
  getAllUnsubmitted,
  getUnsubmittedUpdateRecord,
  hasTooManyUnsubmitted,
  isUnsubmitted,
  removeSubmittedUpdateRecord,
  setRefreshAvailable,
} from './update/records';
import { getRelatedRecords } from './update/relatedRecords';
import { takeBack, tellOfReturn } from './update/takeBack';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** A form is on its way to the server. Its order can be gone: the crew may have been asked a question before. */
    updateSubmitted: [update: Update];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    taskUpdateResponse: AttemptOutcome;
    taskUpdateAttachmentResponse: AttemptOutcome;
  }
}

const { NO_CONTENT, INTERNAL_ERROR } = Globals.httpStatus;

/** What the log says of the server's answers. */
const ANSWERS = {
  taskUpdateResponse: ['Update form submitted successfully', 'Error submitting update form: '],
  taskUpdateAttachmentResponse: [
    'Update form attachment submitted successfully',
    'Error submitting update form attachment: ',
  ],
  sendMarkedAsGoodUpdateFormResponse: [
    'Autofilled update form submitted successfully',
    'Error submitting autofilled update form: ',
  ],
  completeActivityResponse: ['Activity completed successfully', 'Error completing task: '],
  completeOrderResponse: ['Order completed successfully', 'Error completing task: '],
} as const;

/**
 * The forms by which the crew reports its work. Of each form of an activity there is the record that the crew works on,
 * and beside it the copy that was sent last, until the crew changes something or sends the form again.
 */
export const TaskUpdate = new (class TaskUpdate {
  readonly addUpdateRecord = addUpdateRecord;
  readonly getUnsubmittedUpdateRecord = getUnsubmittedUpdateRecord;
  readonly getAllUnsubmitted = getAllUnsubmitted;
  readonly removeSubmittedUpdateRecord = removeSubmittedUpdateRecord;
  readonly hasTooManyUnsubmitted = hasTooManyUnsubmitted;
  readonly setRefreshAvailable = setRefreshAvailable;
  readonly getRelatedRecords = getRelatedRecords;
  readonly associateAttachmentListToForm = associateAttachmentListToForm;

  readonly completeOrder = completeOrder;
  readonly completeActivity = completeActivity;

  start(): void {
    for (const [event, [success, failure]] of Object.entries(ANSWERS)) {
      Comm.on(event as keyof typeof ANSWERS, (_, { status, responseText }) => {
        if (status === NO_CONTENT) Logger.verbose(success);
        if (status === INTERNAL_ERROR) Logger.error(`${failure}${responseText}`);
      });
    }
    Comm.on('messageRefused', takeBack);
    app.on('taskRefreshComplete', tellOfReturn);
    app.on('configLoaded', () => getStore('TaskUpdateStore').load());
    app.on('taskRefreshComplete', (isFullRefresh, modifiedOrders) => {
      const modified = isFullRefresh ? [] : modifiedOrders;
      setRefreshAvailable(modified.flatMap(({ data }) => getAllUnsubmitted(data.OrderNumber)));
    });
    app.on('hostResponseReceived', (orderNumber, activityNumber) => {
      // One without an activity is about the whole order.
      if (orderNumber) setRefreshAvailable(getAllUnsubmitted(orderNumber, activityNumber || undefined));
    });
    app.on('removeFileFromLocalSystem', (url) => this.#forgetPhoto(url));
  }

  /** Brings what has changed since the form was opened into it, and asks the server for more. */
  async refresh(): Promise<void> {
    const update: Update | undefined = openForm.form?.record;
    if (!(await openForm.refresh())) return;
    update!.set({ RefreshAvailable: false });
    await NotificationHandler.refresh();
  }

  /** Has the form that is open checked and sends it. Gives whether it is on its way. */
  async submit(): Promise<boolean> {
    const update: Update | undefined = openForm.form?.record;
    let others: DataRecord[] = [];
    const stamp = (update: Update) => {
      const { OrderNumber, ActivityNumber } = update.data;
      others = recordsOf(getRelatedRecords(OrderNumber, ActivityNumber)).filter((record) => record !== update);
      update.set({
        MobileUserId: getStore('CurrentUserStore').getCurrentUserID() ?? null,
        CompleteActivity: 'false',
        ...sentFrom.texts(),
        ConfigVersion: getConfigValue('ConfigVersion'),
      });
    };
    const hasGone = await openForm.submit(stamp, (checked) => {
      const isSent = this.#send(checked);
      // The next attempt has to find what the rules fill in as new again.
      if (!isSent) for (const record of others) record.reject();
      return isSent;
    });
    // While the crew was asked about the form its order can have left, but not yet the photos.
    if (!hasGone && update) removePhotosOfOrder(update.data.OrderNumber!);
    return hasGone;
  }

  /** A photo has gone from the device, and with it from the form that is open. */
  #forgetPhoto(url: string): void {
    const update: Update | undefined = openForm.form?.record;
    if (!update || !isUnsubmitted(update)) return;
    const photos = update.data.LocalFileUrls ?? [];
    if (photos.some((photo) => photo.Url === url)) {
      update.set({ LocalFileUrls: photos.filter((photo) => photo.Url !== url) });
    }
  }

  /** No `await` is in here: the messages and what says that the form was sent are stored together, or not at all. */
  #send(update: Update): boolean {
    const { OrderNumber, ActivityNumber, FormName } = update.data;
    const SubmittedAt = getCurrentTimestamp();
    const built = build(update, SubmittedAt);
    if (!built) return false;
    Logger.verbose(`submit update form ${FormName} for order ${OrderNumber}`);
    const result = Comm.queuePutRequest(resource`orders/${OrderNumber!}/update`, toMessageText(built.message), {
      callbackEvent: 'taskUpdateResponse',
    });
    if (!isAccepted(result)) return false;
    queueAttachments(update, built.attachments, 'taskUpdateAttachmentResponse');
    removeSubmittedUpdateRecord(OrderNumber, ActivityNumber, FormName);
    update.set({ SubmittedAt });
    // The crew may have been asked a question before, and the order have gone with all its forms.
    const order = update.isHeldBy(getStore('TaskUpdateStore')) && getOrderRecord(OrderNumber!);
    if (order) {
      const row = [OrderNumber!, ActivityNumber!, FormName!] as const;
      SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', false, ...row);
      SubmittedUpdate.addSubmittedTimestamp(...row, update.data.FormId);
    }
    app.fire('updateSubmitted', update);
    if (order) app.fire('formsChanged', order);
    return true;
  }
})();

function build(update: Update, submittedAt: string) {
  try {
    return buildOrderUpdate(update, submittedAt);
  } catch (failure) {
    logFailure(`The form ${update.data.FormName} can't be sent`, failure);
    showAlert(text('ErrorHeader'), String(failure));
    return undefined;
  }
}
