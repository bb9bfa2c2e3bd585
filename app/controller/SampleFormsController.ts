/*
 * Offers each stored order together with each configured update form, and lets the chosen form be
 * filled in, checked and looked at as the message it would make. When the pane is initialized,
 * #offer fills both selections and calls #open, which also runs on every change of them. #open
 * finds or adds the update record, builds the form on it and validates it. The form that shows
 * last is kept in #shown, which #showRecord and #send work on.
 */
import type { Order } from 'Mobile/model/TaskDetailModel';
import { type TaskUpdateData, TaskUpdateModel } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { getConfigValue, getOpValue } from 'Morlan/mobile/common/config/access';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { Task } from 'Morlan/mobile/logic/Task';
import { Validation, type ValidationRequest } from 'Morlan/mobile/logic/Validation';
import { generateUpdateFormPanelConfig } from 'Morlan/ux/configured/panels';
import type { InputForm } from 'Morlan/ux/InputForm';
import { Controller } from 'framework/application/Controller';
import type { DataRecord } from 'framework/data/DataRecord';
import { showAlert } from 'framework/ui/MessageBox';
import { html } from 'framework/ui/markup';

type Update = DataRecord<TaskUpdateData>;

/** Where the update forms have their sections in the layout of their records. */
const SECTION = /^OrderUpdate\.ActivityUpdateData\.UpdateData\.(\w+)\./;

/** The order and the form that were chosen stand in the page's address, and so outlast a restart. */
const chosenBefore = () => location.hash.slice(1).split('/').map(decodeURIComponent);

/** Lets the forms of the deployment be filled in. Nothing of it is sent. */
export class SampleFormsController extends Controller {
  readonly #pane = this.reference('#sampleFormsPane');
  readonly #order = this.reference('#sampleOrder');
  readonly #form = this.reference('#sampleForm');
  readonly #cards = this.reference('#sampleFormCards');
  readonly #recordPanel = this.reference('#sampleRecord');
  readonly #recordText = this.reference('#sampleRecordText');
  readonly #showButton = this.reference('#showRecordButton');
  readonly #sendButton = this.reference('#sendFormButton');
  readonly #closeButton = this.reference('#closeRecordButton');

  /**
   * One form for each form name. It is handed to the builder again when that name is opened with
   * another record.
   */
  readonly #built = new Map<string, InputForm>();
  #shown: InputForm | undefined;

  override init(): void {
    this.control(this.#pane, 'initialize', () => this.#offer());
    this.control(this.#order, 'change', () => this.#open());
    this.control(this.#form, 'change', () => this.#open());
    this.control(this.#showButton, 'tap', () => this.#showRecord());
    this.control(this.#closeButton, 'tap', () => this.#recordPanel()!.hide());
    this.control(this.#sendButton, 'tap', () => this.#send());
  }

  #offer(): void {
    // An address ending in '#4711/Leak' gives order '4711' and form 'Leak'.
    const [orderNumber, formName] = chosenBefore();
    const orders = getStore('TaskDetailStore').allRecords;
    // Form names are derived from the field mappings:
    // 'OrderUpdate.ActivityUpdateData.UpdateData.Leak.Size' yields 'Leak'. Fields mapped
    // elsewhere, or not at all, yield nothing, and the set drops the repeats from fields of the
    // same section.
    const forms = new Set(TaskUpdateModel.fields.flatMap(({ mapping = '' }) => SECTION.exec(mapping)?.[1] ?? []));
    const [order, form] = [this.#order()!, this.#form()!];
    order.options = orders.map(({ data }) => ({
      text: `${data.OrderNumber} ${(data as any).JobDescription ?? ''}`,
      value: data.OrderNumber,
    }));
    // A section without a configured form panel is left out, as #build couldn't make a form of it.
    // The name itself serves where no title is configured.
    form.options = [...forms]
      .filter((name) => getConfigValue(name)?.formPanel)
      .map((name) => ({ text: getOpValue(name)?.title ?? name, value: name }));
    order.setSilently(orderNumber);
    form.setSilently(formName);
    // What the address named may no longer be among the options. Then the first option is taken.
    if (!order.selection) order.setSilently(order.options[0]?.value);
    if (!form.selection) form.setSilently(form.options[0]?.value);
    this.#open();
  }

  async #open(): Promise<void> {
    const [orderNumber, formName] = [this.#order()!.value, this.#form()!.value] as string[];
    const order = Task.getOrderRecord(orderNumber!);
    if (!order || !formName) return;
    // Each part is encoded by itself, so a slash within one, as in 'A/1', becomes 'A%2F1' and
    // doesn't split wrongly when read back. Replacing the entry keeps choices from piling up in
    // the browser's history.
    history.replaceState(null, '', `#${[orderNumber!, formName].map(encodeURIComponent).join('/')}`);
    await Picklist.loadFormPickLists(formName);
    // Meanwhile something else may have been chosen.
    if (this.#order()!.value !== orderNumber || this.#form()!.value !== formName) return;
    // This has to be looked up before addUpdate runs, because it also decides the event below: a
    // record added just now is checked as 'FormLoad', one found in the store as 'Field'. Nothing
    // is awaited between finding and adding, so two overlapping calls for the same choice share
    // one record.
    const stored = findUpdate(order, formName);
    const form = this.#build(stored ?? addUpdate(order, formName), formName);
    this.#cards()!.activeItem = form;
    this.#shown = form;
    await this.#check(form, { event: stored ? 'Field' : 'FormLoad' });
  }

  #build(record: Update, formName: string): InputForm {
    const { formPanel, repeatingGroup } = getConfigValue(formName)!;
    const form = FormPanelBuilder.buildInputFormPanel({
      panel: generateUpdateFormPanelConfig(formPanel),
      built: this.#built.get(formName),
      record,
      formName,
      repeatingGroup,
      onEdit: (field, edited, _, owner) => {
        // The value goes into the record before the check starts, so that the rules can see the
        // edit that set them off.
        edited.set(field.name!, field.value);
        return this.#check(owner, { event: 'Field', changed: field.name });
      },
    })!;
    this.#built.set(formName, form);
    return form;
  }

  #check(form: InputForm, request: ValidationRequest) {
    const related = Task.getRelatedRecords(form.record!.data.OrderNumber);
    // The related records are gathered anew for every check, by the order number of the form's
    // record, and passed on as an object instead of entries.
    return Validation.validateForm(form, { ...request, relatedRecords: Object.fromEntries(related) });
  }

  #showRecord(): void {
    const form = this.#shown;
    if (!form) return;
    form.settle();
    const message = ModelUtilities.modelToJsonObject(form.record);
    // The result isn't used: the trimming changes the message in place, and so has to come before
    // it is turned into text.
    ModelUtilities.trimUpdateData(message.OrderUpdate.ActivityUpdateData.UpdateData, form.formName);
    this.#recordText()!.text = html`<pre>${JSON.stringify(message, null, 2)}</pre>`;
    this.#recordPanel()!.show();
  }

  async #send(): Promise<void> {
    if (!this.#shown) return;
    // The whole form is checked as if it were submitted. If it isn't valid, no alert comes from
    // here.
    const { isValid } = await this.#check(this.#shown, { event: 'Submit' });
    if (isValid) showAlert('Form', 'Everything is filled in. The form would be sent now.');
  }
}

function findUpdate({ data }: Order, formName: string): Update | undefined {
  const updates = getStore('TaskUpdateStore').allRecords;
  // Both the order and the form name must match, since an order can have one update for each form.
  return updates.find((update) => update.data.OrderNumber === data.OrderNumber && update.data.FormName === formName);
}

/**
 * The last parameter is capitalized like the record's field, so that it can go into the new record
 * by shorthand. ActivityNumber stays undefined for an order that has none.
 */
function addUpdate({ data }: Order, FormName: string): Update {
  const MobileUserId = getStore('CurrentUserStore').getCurrentUserID();
  const { OrderNumber, ActivityNumber } = data as { OrderNumber: string; ActivityNumber?: string };
  return getStore('TaskUpdateStore').add({ MobileUserId, OrderNumber, ActivityNumber, FormName })[0]!;
}
