import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Comm } from 'Morlan/mobile/comm/Comm';
import type { CommResult } from 'Morlan/mobile/comm/Queue';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { updateRequestRecord } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Values } from 'framework/data/fields';
import type { Container } from 'framework/ui/Container';
import { showAlert } from 'framework/ui/MessageBox';
import { hideMask } from 'framework/ui/masks';
import { ReasonForm, type ReasonFormSettings } from './ReasonForm';
import { Validation } from './Validation';

interface OrderReasonSettings extends ReasonFormSettings {
  name: 'Refer' | 'Suspend';
  /** What the message calls the form. */
  formName: string;
  callbackEvent: 'taskReferResponse' | 'taskSuspendResponse';
  /** What becomes of the order on the device, in the turn in which the message was queued. */
  carryOut(order: Order, record: DataRecord): void;
}

const { NO_CONTENT, INTERNAL_ERROR } = Globals.httpStatus;

/** Takes the crew off an order, for a reason that the server gets to know. */
export class OrderReason {
  readonly #settings: OrderReasonSettings;
  readonly #form: ReasonForm;

  constructor(settings: OrderReasonSettings) {
    this.#settings = settings;
    this.#form = new ReasonForm(settings);
  }

  start(): void {
    const { callbackEvent, title } = this.#settings;
    Comm.on(callbackEvent, (_, { status, responseText }) => {
      if (status === NO_CONTENT) Logger.verbose(`${title} form submitted successfully`);
      if (status === INTERNAL_ERROR) Logger.error(`Error submitting ${title.toLowerCase()} form: ${responseText}`);
    });
  }

  /** Without an order it is for the selected one. */
  protected async build(container: Container, order?: Order | null, values: Values = {}): Promise<boolean> {
    const chosen = order ?? getStore('TaskDetailStore').getSelectedRecord();
    if (chosen) return this.#form.build(container, chosen, { ...values, OrderNumber: chosen.data.OrderNumber });
    this.#form.clear();
    hideMask(container);
    return false;
  }

  /** The message, what becomes of the order and what rules have filled in are stored together. */
  protected send(): Promise<void> {
    const { formName, carryOut } = this.#settings;
    const stamp = (record: DataRecord) => {
      updateRequestRecord(record);
      record.set({ FormName: formName, ConfigVersion: getConfigValue('ConfigVersion') });
    };
    return this.#form.submit(stamp, (record, order) => {
      const { commAccepted, commMsg } = this.#queue(record, order!);
      if (commAccepted) carryOut(order!, record);
      else showAlert(text('ErrorHeader'), commMsg);
      return commAccepted;
    });
  }

  #queue(record: DataRecord, order: Order): CommResult {
    const { name, title, callbackEvent } = this.#settings;
    const { OrderNumber } = order.data;
    record.set({ SubmittedAt: getCurrentTimestamp() });
    const message = ModelUtilities.modelToJsonObject(record);
    const { [`${name}Record`]: own, OrderRecord: ofOrder } = getConfigValue('recordInfo') ?? {};
    const data = `${name}.${name}Data`;
    const ownPath = `${data}.${name}Data.${name}Record`;
    if (own && ModelUtilities.jsonGet(message, ownPath)) {
      ModelUtilities.jsonSet(message, `${ownPath}.@xmlns`, own.namespace);
    }
    const source = 'Order.OrderData.ExtendedData.OrderRecord';
    Validation.addPostFillData(message, order, source, `${data}.ExtendedOrderData.OrderRecord`, ofOrder);
    Logger.verbose(`submit ${title.toLowerCase()} form for order ${OrderNumber}`);
    return Comm.queuePutRequest(resource`orders/${OrderNumber}/state`, toMessageText(message), { callbackEvent });
  }
}
