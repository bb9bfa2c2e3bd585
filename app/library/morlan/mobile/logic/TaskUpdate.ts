import { app } from 'Mobile/app';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { logAnswer } from 'Morlan/mobile/comm/logAnswer';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { basisOf, followBasis } from './forms/basis';
import { associateAttachmentListToForm } from './forms/photoMessages';
import { sendForm } from './forms/sendForm';
import { currentUser } from './login/session';
import { NotificationHandler } from './NotificationHandler';
import { SubmittedUpdate } from './SubmittedUpdate';
import { getOrderRecord } from './task/orders';
import { completeActivity, completeOrder } from './update/completion';
import { buildOrderUpdate } from './update/message';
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

/** What the log says of the server's answers. */
const ANSWERS = {
  taskUpdateResponse: ['Update form submitted successfully', 'Error submitting update form'],
  taskUpdateAttachmentResponse: [
    'Update form attachment submitted successfully',
    'Error submitting update form attachment',
  ],
  sendMarkedAsGoodUpdateFormResponse: [
    'Autofilled update form submitted successfully',
    'Error submitting autofilled update form',
  ],
  completeActivityResponse: ['Activity completed successfully', 'Error completing task'],
  completeOrderResponse: ['Order completed successfully', 'Error completing task'],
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
      Comm.on(event as keyof typeof ANSWERS, (_, response) => logAnswer(response, success, failure));
    }
    Comm.on('basisReceived', followBasis);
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
  submit(): Promise<boolean> {
    return sendForm(openForm, {
      stamp: () => ({
        MobileUserId: currentUser(),
        CompleteActivity: 'false',
        ...sentFrom.texts(),
        ConfigVersion: getConfigValue('ConfigVersion'),
      }),
      build: buildOrderUpdate,
      queue({ data }, message) {
        const { OrderNumber, FormName } = data;
        Logger.verbose(`submit update form ${FormName} for order ${OrderNumber}`);
        const options = { callbackEvent: 'taskUpdateResponse', basis: basisOf(data) } as const;
        Comm.queuePutRequest(resource`orders/${OrderNumber!}/update`, message, options);
      },
      photoEvent: 'taskUpdateAttachmentResponse',
      sent: (update, submittedAt) => this.#noteSent(update, submittedAt),
    });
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

  #noteSent(update: Update, SubmittedAt: string): void {
    const { OrderNumber, ActivityNumber, FormName } = update.data;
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
  }
})();
