import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import type { FieldName } from 'Morlan/common/validation/fieldNames';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { logAnswer } from 'Morlan/mobile/comm/logAnswer';
import { addNamespace, getConfigValue } from 'Morlan/mobile/common/config/access';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { updateRequestRecord } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Values } from 'framework/data/fields';
import type { Container } from 'framework/ui/Container';
import { FormSession, type SessionSubject } from './FormSession';
import { addOrderFill, basisOf } from './forms/basis';
import { emptyForm } from './forms/emptyForm';
import { getRelatedRecords } from './task/activities';

interface OrderReasonSettings {
  /** The form's name in the configuration and in its message. Rules know it by that of its record: `ReferRecord`. */
  name: 'Refer' | 'Suspend';
  /** What log lines call it. */
  title: string;
  /** What the message calls the form. */
  formName: string;
  mandatoryFields: readonly FieldName[];
  callbackEvent: 'taskReferResponse' | 'taskSuspendResponse';
  /** What the form begins with. Without an order the crew has chosen it. */
  valuesFor?(order?: Order | null): Values;
  /** What becomes of the order on the device, in the turn in which the message was queued. */
  carryOut(order: Order, record: DataRecord): void;
}

interface ReasonSubject extends SessionSubject {
  order: Order;
}

/** Takes the crew off an order, for a reason that the server gets to know. */
export class OrderReason {
  /** Of the form by which the crew says why. It is empty each time that it opens. */
  readonly session = new FormSession<DataRecord, ReasonSubject>();
  readonly #settings: OrderReasonSettings;

  constructor(settings: OrderReasonSettings) {
    this.#settings = settings;
  }

  start(): void {
    const { callbackEvent, title } = this.#settings;
    Comm.on(callbackEvent, (_, response) =>
      logAnswer(response, `${title} form submitted successfully`, `Error submitting ${title.toLowerCase()} form`),
    );
  }

  /** Without an order it is for the selected one. */
  async build(container: Container, order?: Order | null): Promise<void> {
    const chosen = order ?? getStore('TaskDetailStore').getSelectedRecord();
    if (chosen) await this.session.open(container, this.#subjectFor(chosen, this.#settings.valuesFor?.(order)));
    else this.session.close();
  }

  /** The message, what becomes of the order and what rules have filled in are stored together. */
  async send(): Promise<void> {
    const { name, formName, carryOut } = this.#settings;
    const stamp = (record: DataRecord) => {
      updateRequestRecord(record);
      record.set({ FormName: formName, ConfigVersion: getConfigValue('ConfigVersion') });
    };
    await this.session.submit(stamp, (record, { order }) => {
      if (!isListed(order)) {
        Logger.warn(`The order has gone before its form ${name} could be sent`);
        return false;
      }
      this.#queue(record, order);
      carryOut(order, record);
      return true;
    });
  }

  #subjectFor(order: Order, values: Values = {}): ReasonSubject {
    const { name, title, mandatoryFields } = this.#settings;
    const { OrderNumber } = order.data;
    return {
      ...emptyForm(name, { ...values, OrderNumber }, title),
      order,
      mandatoryFields,
      relatedRecords: () => Object.fromEntries(getRelatedRecords(OrderNumber)),
      isWanted: () => isListed(order),
    };
  }

  #queue(record: DataRecord, order: Order): void {
    const { name, title, callbackEvent } = this.#settings;
    const { OrderNumber } = order.data;
    record.set({ SubmittedAt: getCurrentTimestamp() });
    const message = ModelUtilities.modelToJsonObject(record);
    const data = `${name}.${name}Data`;
    addNamespace(ModelUtilities.jsonGet(message, `${data}.${name}Data.${name}Record`), `${name}Record`);
    addOrderFill(message, data, { OrderNumber });
    Logger.verbose(`submit ${title.toLowerCase()} form for order ${OrderNumber}`);
    const options = { callbackEvent, basis: basisOf({ OrderNumber }) };
    Comm.queuePutRequest(resource`orders/${OrderNumber}/state`, toMessageText(message), options);
  }
}

/** Is it on the crew's list? One that was removed and has come back is another order, and a completed one is hidden. */
const isListed = (order: Order) => getStore('TaskDetailStore').records.includes(order);
