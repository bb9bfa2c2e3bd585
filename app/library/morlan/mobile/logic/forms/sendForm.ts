import type { FormAttachment } from 'Mobile/model/formFields';
import { removePhotosOfOrder } from 'Morlan/common/attachment/photoFiles';
import { recordsOf } from 'Morlan/common/validation/RuleContext';
import type { QueueOptions } from 'Morlan/mobile/comm/Comm';
import { text } from 'Morlan/mobile/common/Localization';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import type { FormSession, SessionSubject } from 'Morlan/mobile/logic/FormSession';
import type { DataRecord } from 'framework/data/DataRecord';
import { showAlert } from 'framework/ui/MessageBox';
import { logFailure } from 'platform/log';
import { type MessageAttachment, queueAttachments } from './photoMessages';

interface FormValues {
  FormId: string;
  FormName: string | null;
  OrderNumber: string | null;
  LocalFileUrls: FormAttachment[] | null;
}

/** By what the messages of one kind of forms differ from those of others. */
interface Mailing<Data extends FormValues> {
  /** What the crew doesn't fill in. */
  stamp(): Partial<Data>;
  build(form: DataRecord<Data>, submittedAt: string): { message: object; attachments: readonly MessageAttachment[] };
  queue(form: DataRecord<Data>, message: string): void;
  /** Raised with the answer for each photo. */
  photoEvent: QueueOptions['callbackEvent'];
  /** Notes that the form was sent, in the turn in which it was queued. */
  sent(form: DataRecord<Data>, submittedAt: string): void;
}

/** Has the form that is open checked and sends it, its photos behind it. Gives whether it is on its way. */
export async function sendForm<Data extends FormValues>(
  session: FormSession<DataRecord<Data>, SessionSubject<DataRecord<Data>>>,
  mailing: Mailing<Data>,
): Promise<boolean> {
  const orderNumber = session.form?.record?.data.OrderNumber;
  let others: DataRecord[] = [];
  const stamp = (form: DataRecord<Data>) => {
    others = recordsOf(session.form!.relatedRecords).filter((record) => record !== form);
    form.set(mailing.stamp());
  };
  const hasGone = await session.submit(stamp, (form) => {
    const isSent = send(form, mailing);
    // The next attempt has to find what the rules fill in as new again.
    if (!isSent) for (const record of others) record.reject();
    return isSent;
  });
  // While the crew was asked about the form its order can have left, but not yet the photos.
  if (!hasGone && orderNumber) removePhotosOfOrder(orderNumber);
  return hasGone;
}

/** No `await` is in here: the messages and what says that the form was sent are stored together, or not at all. */
function send<Data extends FormValues>(form: DataRecord<Data>, mailing: Mailing<Data>): boolean {
  const submittedAt = getCurrentTimestamp();
  const built = build(form, () => mailing.build(form, submittedAt));
  if (!built) return false;
  mailing.queue(form, toMessageText(built.message));
  queueAttachments(form, built.attachments, mailing.photoEvent);
  mailing.sent(form, submittedAt);
  return true;
}

function build<Built>({ data }: { data: FormValues }, make: () => Built): Built | undefined {
  try {
    return make();
  } catch (failure) {
    logFailure(`The form ${data.FormName} can't be sent`, failure);
    showAlert(text('ErrorHeader'), String(failure));
    return undefined;
  }
}
