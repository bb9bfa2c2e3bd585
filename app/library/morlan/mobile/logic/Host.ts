import { app } from 'Mobile/app';
import type { HostRequest } from 'Mobile/model/HostRequestModel';
import { getStore } from 'Mobile/store/getStore';
import { removePhotosOfOrder } from 'Morlan/common/attachment/photoFiles';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { recordsOf } from 'Morlan/common/validation/RuleContext';
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { QueuedMessage } from 'Morlan/mobile/comm/Queue';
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
import { getUnsent, openRequest } from './host/requests';
import { getOrderRecord } from './task/orders';
import { associateAttachmentListToForm, isAccepted, queueAttachments } from './update/message';
import { takeBackAttachments } from './update/takeBack';
import { Validation } from './Validation';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** A request is on its way to the host. */
    hostRequestSubmitted: [formName: string];
    /** The server has refused a request. It is the crew's again, in place of a new one that nobody has filled in. */
    hostRequestRefused: [request: HostRequest];
  }
}

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    sendHostRequestResponse: AttemptOutcome;
    hostAttachmentResponse: AttemptOutcome;
  }
}

const { NO_CONTENT, INTERNAL_ERROR } = Globals.httpStatus;

const FORM = 'HostRequest.HostRequestData';
const ORDER_EXTENSION = 'Order.OrderData.ExtendedData.OrderRecord';

/** What of a request concerns the device alone. */
export const LOCAL_FIELDS = ['LocalFileUrls', 'IsDraft', 'IsPostFillDue'];

/** Sends what the crew asks the customer's own systems, the host. */
export const Host = new (class Host {
  start(): void {
    Comm.on('sendHostRequestResponse', (_, { responseText }) => {
      Logger.info(`Response callback from SendHostRequest:${responseText}`);
    });
    Comm.on('hostAttachmentResponse', (_, { status, responseText }) => {
      if (status === NO_CONTENT) Logger.verbose('Host form attachment submitted successfully');
      if (status === INTERNAL_ERROR) Logger.error(`Error submitting host form attachment: ${responseText}`);
    });
    Comm.on('messageAccepted', (message) => {
      const request = requestOf(message);
      if (request) getStore('HostRequestStore').remove(request);
    });
    Comm.on('messageRefused', takeBack);
  }

  /** Who asks, and from where. */
  sender() {
    return {
      ...sentFrom.textsOrEmpty(),
      UserID: getStore('CurrentUserStore').getCurrentUserID() ?? null,
      ConfigVersion: getConfigValue('ConfigVersion') ?? null,
    };
  }

  /** Has the request that is open checked and sends it. Gives whether it is on its way. */
  async sendHostRequest(): Promise<boolean> {
    const orderNumber = openRequest.subject?.owner.data.OrderNumber;
    let others: DataRecord[] = [];
    const stamp = (request: HostRequest) => {
      others = recordsOf(openRequest.form!.relatedRecords);
      request.set({ ...this.sender(), ActionName: 'Post' });
    };
    const hasGone = await openRequest.submit(stamp, (request) => {
      const isSent = send(request);
      // The next attempt has to find what the rules fill in as new again.
      if (!isSent) for (const record of others) record.reject();
      return isSent;
    });
    // While the crew was asked about the request its order can have left, but not yet the photos.
    if (!hasGone && orderNumber) removePhotosOfOrder(orderNumber);
    return hasGone;
  }
})();

/** No `await` is in here: the messages and what says that the request was sent are stored together, or not at all. */
function send(request: HostRequest): boolean {
  const SubmittedAt = getCurrentTimestamp();
  const FormName = request.data.FormName!;
  const built = build(request, SubmittedAt);
  if (!built) return false;
  const result = Comm.queuePostRequest(resource`host/request`, toMessageText(built.message), {
    callbackEvent: 'sendHostRequestResponse',
  });
  if (!isAccepted(result)) return false;
  queueAttachments(request, built.attachments, 'hostAttachmentResponse');
  request.set({ SubmittedAt });
  app.fire('hostRequestSubmitted', FormName);
  return true;
}

function build(request: HostRequest, submittedAt: string) {
  try {
    return buildHostRequest(request, submittedAt);
  } catch (failure) {
    logFailure(`The request ${request.data.FormName} can't be sent`, failure);
    showAlert(text('ErrorHeader'), String(failure));
    return undefined;
  }
}

function buildHostRequest(request: HostRequest, submittedAt: string) {
  const { FormId, FormName, OrderNumber, LocalFileUrls, IsPostFillDue: isDue } = request.data;
  const message = ModelUtilities.modelToJsonObject(request, LOCAL_FIELDS);
  message.HostRequest.SubmittedAt = submittedAt;
  const { HostData } = message.HostRequest.HostRequestData;
  ModelUtilities.trimUpdateData(HostData, FormName!);
  const { [FormName!]: own, OrderRecord: ofOrder } = getConfigValue('recordInfo') ?? {};
  if (HostData?.[FormName!] && own) HostData[FormName!]['@xmlns'] = own.namespace;
  const attachments = associateAttachmentListToForm(
    message,
    `${FORM}.Attachments.FormAttachmentInfo`,
    FormId,
    LocalFileUrls,
  );
  const order = (OrderNumber && getOrderRecord(OrderNumber)) || undefined;
  const namespace = ofOrder?.namespace;
  const target = `${FORM}.ExtendedOrderData.OrderRecord`;
  Validation.addPostFillData(message, order, ORDER_EXTENSION, target, { namespace, isDue });
  return { message, attachments };
}

/** The request that the message has brought, unless its order has left since. */
function requestOf({ data: { callbackEvent, params } }: QueuedMessage): HostRequest | undefined {
  if (callbackEvent !== 'sendHostRequestResponse') return undefined;
  return getStore('HostRequestStore').getById(JSON.parse(String(params)).HostRequest.HostRequestData.FormId);
}

/** No `await` is in here: all of this is stored together with the removal of the message. */
function takeBack(message: QueuedMessage): void {
  const refused = requestOf(message);
  if (!refused) return;
  openRequest.form?.settle();
  const { FormId, FormName, OrderNumber } = refused.data;
  const untouched = getUnsent(FormName, OrderNumber).filter(({ data }) => !data.IsDraft);
  const { ExtendedOrderData } = JSON.parse(String(message.data.params)).HostRequest.HostRequestData;
  refused.set({ SubmittedAt: null, IsDraft: true, IsPostFillDue: !!ExtendedOrderData });
  takeBackAttachments(FormId);
  getStore('HostRequestStore').remove(untouched);
  app.fire('hostRequestRefused', refused);
}
