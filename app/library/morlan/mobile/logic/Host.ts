import { app } from 'Mobile/app';
import type { HostRequest } from 'Mobile/model/HostRequestModel';
import { MESSAGE_TYPE } from 'Mobile/model/MessageQueueLowPriorityModel';
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { logAnswer } from 'Morlan/mobile/comm/logAnswer';
import type { QueuedMessage } from 'Morlan/mobile/comm/Queue';
import { tellOfRefusedForm } from 'Morlan/mobile/comm/refusalNotice';
import { addNamespace, getConfigValue } from 'Morlan/mobile/common/config/access';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { Field } from 'framework/ui/Field';
import { addOrderFill, basisOf, refusedPostFill } from './forms/basis';
import { associateAttachmentListToForm, takeBackAttachments } from './forms/photoMessages';
import { sendForm } from './forms/sendForm';
import { getUnsent, openRequest } from './host/requests';
import { currentUser } from './login/session';
import { takeBackOrder } from './update/takeBack';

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

const FORM = 'HostRequest.HostRequestData';
const ATTACHMENTS = `${FORM}.Attachments.FormAttachmentInfo`;

/** What of a request concerns the device alone. */
export const LOCAL_FIELDS = ['LocalFileUrls', 'IsDraft', 'IsPostFillDue', 'PostFilled'];

/** Sends what the crew asks the customer's own systems, the host. */
export const Host = new (class Host {
  start(): void {
    Comm.on('sendHostRequestResponse', (_, { responseText }) => {
      Logger.info(`Response callback from SendHostRequest:${responseText}`);
    });
    Comm.on('hostAttachmentResponse', (_, response) =>
      logAnswer(response, 'Host form attachment submitted successfully', 'Error submitting host form attachment'),
    );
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
      UserID: currentUser(),
      ConfigVersion: getConfigValue('ConfigVersion') ?? null,
    };
  }

  /** Has the request that is open checked and sends it. Gives whether it is on its way. */
  sendHostRequest(): Promise<boolean> {
    return sendForm(openRequest, {
      stamp: () => ({ ...this.sender(), ActionName: 'Post' as const }),
      build: buildHostRequest,
      queue: ({ data }, message) =>
        Comm.queuePostRequest(resource`host/request`, message, {
          callbackEvent: 'sendHostRequestResponse',
          messageType: MESSAGE_TYPE.hostRequest,
          basis: basisOf(data),
        }),
      photoEvent: 'hostAttachmentResponse',
      sent(request, SubmittedAt) {
        const { FormName, OrderNumber } = request.data;
        request.set({ SubmittedAt });
        app.fire('hostRequestSubmitted', FormName!);
        if (getUnsent(FormName, OrderNumber).length) tellOfRefusedForm(FormName!, OrderNumber);
      },
    });
  }
})();

function buildHostRequest(request: HostRequest, submittedAt: string) {
  const { FormId, FormName, LocalFileUrls } = request.data;
  const message = ModelUtilities.modelToJsonObject(request, LOCAL_FIELDS);
  message.HostRequest.SubmittedAt = submittedAt;
  const { HostData } = message.HostRequest.HostRequestData;
  ModelUtilities.trimUpdateData(HostData, FormName!);
  addNamespace(HostData?.[FormName!], FormName!);
  const attachments = associateAttachmentListToForm(message, ATTACHMENTS, FormId, LocalFileUrls);
  addOrderFill(message, FORM, request.data);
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
  Field.restAll();
  const { FormId, FormName, OrderNumber } = refused.data;
  const untouched = getUnsent(FormName, OrderNumber).filter(({ data }) => !data.IsDraft);
  const form = JSON.parse(String(message.data.params)).HostRequest.HostRequestData;
  refused.set({ SubmittedAt: null, IsDraft: true, ...refusedPostFill(message, form) });
  takeBackAttachments(FormId);
  getStore('HostRequestStore').remove(untouched);
  takeBackOrder(OrderNumber, message);
  app.fire('hostRequestRefused', refused);
}
