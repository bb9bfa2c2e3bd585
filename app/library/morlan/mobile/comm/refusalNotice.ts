import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import type { AttachmentInfo } from 'Morlan/common/attachment/AttachmentUtility';
import { getOpValue } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { valueBehind } from 'Morlan/mobile/common/utilities/address';
import { readJson } from 'Morlan/mobile/common/utilities/readJson';
import type { Values } from 'framework/data/fields';
import { attempt } from 'platform/log';
import type { QueuedMessage } from './Queue';
import type { ServerResponse } from './request';

/** What the crew calls what it did, by the kind of message, what a request is to do, or a form that has no title. */
const DEEDS: { [kind: string]: string } = {
  Acknowledgement: 'ButtonACK',
  Enroute: 'Enroute',
  Onsite: 'OnSite',
  Complete: 'ButtonComplete',
  Refer: 'Reject',
  Suspend: 'Suspend',
  UpdateEtc: 'ETC',
  Available: 'Available',
  Unavailable: 'Unavailable',
  Emergency: 'Emergency',
  ClearEmergency: 'EmergencyEnded',
  Timesheet: 'Timesheet',
  SendUserDetails: 'UserDetails',
  Validate: 'HostValidateButton',
  [Globals.Internal.MARK_ACTIVITY_AS_GOOD_UPDATE_FORM]: 'ActivityMarkedGood',
};

/** Some servers only repeat the status, which says nothing to a crew. */
const STATUS_TEXT =
  /^(bad request|forbidden|not found|not acceptable|conflict|internal server error|not implemented|bad gateway)$/i;

/** Tells the crew that something it did will not reach the server. A message that says nothing of use harms nobody. */
export function tellOfRefusal({ data }: QueuedMessage, { responseText }: ServerResponse): void {
  if (data.method === 'GET' || data.method === 'DELETE') return;
  attempt('tellOfRefusal', () => {
    const { Message } = readJson(responseText) ?? {};
    const reason = !STATUS_TEXT.test(Message) && Message;
    const notice = filledText('MessageRefused', deedOf(data));
    app.fire('onReceiveNotification', reason ? `${notice}. ${reason}` : notice, 'refusal');
  });
}

/** Tells the crew once more that a form was refused, now that it is the one to go on with. */
export function tellOfRefusedForm(formName: string, orderNumber: string | null): void {
  const deed = withOrder(getOpValue(formName)?.title || formName, orderNumber);
  app.fire('onReceiveNotification', filledText('MessageRefused', deed), 'refusal');
}

/** What was done, and to which order. */
function deedOf({ url, params }: QueuedMessage['data']): string {
  if (typeof params === 'object') {
    const form = getStore('TaskUpdateStore').getById((params as AttachmentInfo | null)?.FormId);
    return withOrder(text('Photo'), form?.data.OrderNumber);
  }
  const [kind = '', content] = Object.entries<Values>(readJson(params) ?? {})[0] ?? [];
  const { FormName, OrderNumber } = content?.ActivityUpdateData ?? content?.HostRequestData ?? {};
  const title = FormName && getOpValue(String(FormName))?.title;
  const key = DEEDS[FormName] ?? DEEDS[content?.ActionName] ?? DEEDS[kind];
  const deed = title || (key ? text(key) : (FormName ?? kind));
  return withOrder(deed, valueBehind('orders', url) || OrderNumber);
}

const withOrder = (deed: string, orderNumber?: string | null) => (orderNumber ? `${deed} (${orderNumber})` : deed);
