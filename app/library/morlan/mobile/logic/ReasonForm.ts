import type { FormBaseModel } from 'Mobile/model/FormBaseModel';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import type { FieldName } from 'Morlan/common/validation/fieldNames';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Values } from 'framework/data/fields';
import { RecordType } from 'framework/data/RecordType';
import type { Container } from 'framework/ui/Container';
import { hideMask } from 'framework/ui/masks';
import { Picklist } from './Picklist';
import { getRelatedRecords } from './task/activities';
import { getOrderRecord } from './task/orders';
import { type Outcome, Validation, type ValidationRequest } from './Validation';

export interface ReasonFormSettings {
  /** The form's name in the configuration and in its message. Rules know it by that of its record: `ReferRecord`. */
  name: 'Refer' | 'Suspend' | 'Unavailable';
  /** What log lines call it. */
  title: string;
  mandatoryFields: readonly FieldName[];
}

/** What the panel was opened for. */
interface Opening {
  order: Order | null;
  /** The form is in the panel, and hasn't been sent. */
  isReady: boolean;
}

/**
 * A short form in a panel of its own, by which the crew member says why. It is built once, and empty each time that the
 * panel opens.
 */
export class ReasonForm {
  readonly #settings: ReasonFormSettings;
  #form: InputForm | undefined;
  #opening: Opening | undefined;

  constructor(settings: ReasonFormSettings) {
    this.#settings = settings;
  }

  /** From now on there is no form to be sent. */
  clear(): void {
    this.#opening = undefined;
    this.#form?.hide();
  }

  /**
   * Puts the form into its container, which the caller has masked, and lifts the mask. Gives whether there is a form to
   * be sent then: not when the configuration has none, its order has gone, or the panel was opened once more and the
   * new form isn't there yet.
   */
  async build(container: Container, order: Order | null, values: Values = {}): Promise<boolean> {
    this.clear();
    const opening: Opening = { order, isReady: false };
    this.#opening = opening;
    try {
      await Picklist.loadFormPickLists(this.#settings.name);
      if (this.#opening === opening && isOnDevice(order)) this.#show(container, opening, values);
    } finally {
      if (this.#opening === opening) hideMask(container);
    }
    return this.#isReady;
  }

  /**
   * Has the form checked, once `stamp` has filled in what the user doesn't, and the user asked about warnings. `send`
   * comes in the turn in which that ends, for the record and the order of this form, whatever shows by then. It gives
   * whether the form has gone: one goes only once.
   */
  async submit(
    stamp: (record: DataRecord) => void,
    send: (record: DataRecord, order: Order | null) => boolean,
  ): Promise<void> {
    const opening = this.#opening;
    if (!opening?.isReady || !isOnDevice(opening.order)) return;
    const { order } = opening;
    const { name } = this.#settings;
    const form = this.#form!;
    const record = form.record!;
    let isValid = false;
    opening.isReady = false;
    try {
      stamp(record);
      ({ isValid } = await this.#check(form, order, { event: 'Submit' }));
    } finally {
      opening.isReady = true;
    }
    if (!isValid) return;
    if (isOnDevice(order)) opening.isReady = !send(record, order);
    else Logger.warn(`The order has gone before its form ${name} could be sent`);
  }

  /** Others may have asked for something else since. */
  get #isReady(): boolean {
    return !!this.#opening?.isReady;
  }

  #show(container: Container, opening: Opening, values: Values): void {
    const { name, title } = this.#settings;
    const config = getConfigValue(name);
    const record = RecordType.find(`Mobile.model.${name}Model`)?.create(values) as FormBaseModel | undefined;
    if (!config?.formPanel || !record) {
      Logger.error(`Cannot find form definition for ${title} Form`);
      return;
    }
    record.formObjName = name;
    const { order } = opening;
    const form = FormPanelBuilder.buildInputFormPanel({
      panel: { xtype: 'formpanel', scrollable: 'vertical', items: [config.formPanel].flat() },
      built: this.#form,
      record,
      formName: `${name}Record`,
      repeatingGroup: config.repeatingGroup,
      onEdit: (field, edited, _, owner) => {
        edited.set(field.name!, field.value);
        return this.#check(owner, order, { event: 'Field', changed: field.name });
      },
    })!;
    this.#form = form;
    form.show();
    if (form.parent !== container) container.add(form);
    opening.isReady = true;
    this.#check(form, order, { event: 'FormLoad' });
  }

  /** Gives the promise of the check itself: what its outcome leads to has to come before anything else does. */
  #check(form: InputForm, order: Order | null, request: ValidationRequest): Promise<Outcome> {
    const { mandatoryFields } = this.#settings;
    const relatedRecords = Object.fromEntries(getRelatedRecords(order?.data.OrderNumber));
    return Validation.validateForm(form, { ...request, relatedRecords, mandatoryFields });
  }
}

/** One that was removed and has come back is another order. */
const isOnDevice = (order: Order | null) => !order || getOrderRecord(order.data.OrderNumber) === order;
