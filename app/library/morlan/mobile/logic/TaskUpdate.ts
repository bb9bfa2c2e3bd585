import { app } from 'Mobile/app';
import { MESSAGE_TYPE } from 'Mobile/model/MessageQueueLowPriorityModel';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { type AttachmentInfo, AttachmentUtility } from 'Morlan/common/attachment/AttachmentUtility';
import type { FieldName } from 'Morlan/common/validation/fieldNames';
import { recordsOf } from 'Morlan/common/validation/RuleContext';
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { CommResult } from 'Morlan/mobile/comm/Queue';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getHostServer, resource } from 'Morlan/mobile/common/utilities/address';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { Field } from 'framework/ui/Field';
import { showAlert } from 'framework/ui/MessageBox';
import { logFailure } from 'platform/log';
import { NotificationHandler } from './NotificationHandler';
import { completeActivity, completeOrder } from './update/completion';
import { associateAttachmentListToForm, buildOrderUpdate, type MessageAttachment } from './update/message';
import {
  addUpdateRecord,
  getAllUnsubmitted,
  getUnsubmittedUpdateRecord,
  hasTooManyUnsubmitted,
  isUnsubmitted,
  removeAllOrderUpdateRecords,
  removeSubmittedUpdateRecord,
  setRefreshAvailable,
} from './update/records';
import { getRelatedRecords } from './update/relatedRecords';
import { takeBack } from './update/takeBack';
import { Validation, type ValidationRequest } from './Validation';
import { WorkRequest } from './WorkRequest';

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
  completeActivityResponse: ['Activity completed successfully', 'Error completing task: '],
  completeOrderResponse: ['Order completed successfully', 'Error completing task: '],
} as const;

/**
 * The forms by which the crew reports its work. Of each form of an activity there is the record that the crew works on,
 * and beside it the copy that was sent last, until the crew changes something or sends the form again.
 */
export const TaskUpdate = new (class TaskUpdate {
  /** Fields that need a value in every form that has them. */
  readonly mandatoryFields: readonly FieldName[] = ['WorkRequestType'];

  readonly addUpdateRecord = addUpdateRecord;
  readonly getUnsubmittedUpdateRecord = getUnsubmittedUpdateRecord;
  readonly getAllUnsubmitted = getAllUnsubmitted;
  readonly removeSubmittedUpdateRecord = removeSubmittedUpdateRecord;
  readonly removeAllOrderUpdateRecords = removeAllOrderUpdateRecords;
  readonly hasTooManyUnsubmitted = hasTooManyUnsubmitted;
  readonly setRefreshAvailable = setRefreshAvailable;
  readonly getRelatedRecords = getRelatedRecords;
  readonly associateAttachmentListToForm = associateAttachmentListToForm;

  readonly completeOrder = completeOrder;
  readonly completeActivity = completeActivity;

  /** The forms that have been built for the record that they show: what changes in them now is the user's doing. */
  readonly #built = new Set<string>();
  /** The one form that can be sent. */
  #shown: string | undefined;
  /** A question about them may be open. */
  readonly #beingSent = new Set<Update>();

  start(): void {
    for (const [event, [success, failure]] of Object.entries(ANSWERS)) {
      Comm.on(event as keyof typeof ANSWERS, (_, { status, responseText }) => {
        if (status === NO_CONTENT) Logger.verbose(success);
        if (status === INTERNAL_ERROR) Logger.error(`${failure}${responseText}`);
      });
    }
    Comm.on('messageRefused', (message) => message.data.callbackEvent === 'taskUpdateResponse' && takeBack(message));
  }

  /**
   * A form was asked for, which may still have to load something. From now on none can be sent. What was typed in the
   * one before has to be settled by now.
   */
  beforeFormBuild(formName: string): void {
    this.#shown = undefined;
    this.#built.delete(formName);
  }

  /** The form shows its record, which has been checked. It can be sent from now on. */
  afterFormBuild(formName: string): void {
    this.#shown = formName;
    this.#built.add(formName);
  }

  /** What has a form checked for this record. */
  requestFor(
    { data: { OrderNumber, ActivityNumber } }: Update,
    event: ValidationRequest['event'],
    changed?: FieldName,
  ) {
    const relatedRecords = getRelatedRecords(OrderNumber, ActivityNumber);
    return { event, changed, relatedRecords, mandatoryFields: this.mandatoryFields };
  }

  /** Writes what the user has entered into the record, and has the form checked. One that was sent stays as it is. */
  async onFormFieldChange(field: Field, record: Update, formName: string, form: InputForm): Promise<void> {
    if (!isUnsubmitted(record)) return;
    const request = this.requestFor(record, 'Field', field.name);
    record.set(field.name as keyof Update['data'], field.value);
    WorkRequest.handleWorkRequestFieldChange(record, field);
    const check = Validation.validateForm(form, request);
    const { OrderNumber, ActivityNumber } = record.data;
    if (this.#built.has(formName)) removeSubmittedUpdateRecord(OrderNumber, ActivityNumber, formName);
    await check;
  }

  /** Brings what has changed since the form was opened into it, and asks the server for more. */
  async refresh(form: InputForm): Promise<void> {
    if (!this.#isOpen(form)) return;
    const update: Update = form.record!;
    form.settle();
    update.set({ RefreshAvailable: false });
    await Validation.validateForm(form, this.requestFor(update, 'Refresh'));
    await NotificationHandler.retrieveNotification(true, true);
  }

  /** Has the form checked and sends it. Gives whether it is on its way: not while a question about it is open. */
  async submit(form: InputForm): Promise<boolean> {
    if (!this.#isOpen(form)) return false;
    const update: Update = form.record!;
    this.#beingSent.add(update);
    try {
      form.settle();
      update.set({
        MobileUserId: getStore('CurrentUserStore').getCurrentUserID() ?? null,
        CompleteActivity: 'false',
        ...sentFrom.texts(),
        ConfigVersion: getConfigValue('ConfigVersion'),
      });
      const request = this.requestFor(update, 'Submit');
      const { isValid } = await Validation.validateForm(form, request);
      if (!isValid) return false;
      if (this.#send(update)) return true;
      // The next attempt has to find what the rules fill in as new again.
      for (const record of recordsOf(request.relatedRecords)) if (record !== update) record.reject();
      return false;
    } finally {
      this.#beingSent.delete(update);
    }
  }

  /** Does the form stand before the user with a record that can be sent? */
  #isOpen({ record, formName }: InputForm): boolean {
    return (
      !!record &&
      formName === this.#shown &&
      record.isHeldBy(getStore('TaskUpdateStore')) &&
      isUnsubmitted(record) &&
      !this.#beingSent.has(record)
    );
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
    sendAttachments(update, built.attachments);
    removeSubmittedUpdateRecord(OrderNumber, ActivityNumber, FormName);
    update.set({ SubmittedAt });
    app.fire('updateSubmitted', update);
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

function sendAttachments({ data: { FormId, LocalFileUrls } }: Update, attachments: readonly MessageAttachment[]): void {
  for (const [index, attachment] of attachments.entries()) {
    const FilePath = LocalFileUrls![index]!.Url;
    const params: AttachmentInfo = { ...attachment, FilePath, Sequence: index + 1, FormId };
    Logger.verbose(`submit update form attachment ${params.FileName}`);
    const result = Comm.queuePutRequest(`${getHostServer()}/Vuv/upload`, params, {
      callbackEvent: 'taskUpdateAttachmentResponse',
      headers: AttachmentUtility.prepareApplicationUploadRequestHeader(Comm.getAuthentication(), params),
      messageType: MESSAGE_TYPE.formAttachment,
    });
    isAccepted(result);
  }
}

function isAccepted({ commAccepted, commMsg }: CommResult): boolean {
  if (!commAccepted) showAlert(text('ErrorHeader'), commMsg);
  return commAccepted;
}
