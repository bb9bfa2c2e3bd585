import type { FormBaseModel } from 'Mobile/model/FormBaseModel';
import { FieldMaps } from 'Morlan/common/validation/FieldMaps';
import type { FieldName, RulePath } from 'Morlan/common/validation/fieldNames';
import { getOpValue } from 'Morlan/mobile/common/config/access';
import type { RepeatingGroup } from 'Morlan/mobile/common/config/ConfigValues';
import { ExternalInterface } from 'Morlan/mobile/common/ExternalInterface';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { DataRecord } from 'framework/data/DataRecord';
import { Button } from 'framework/ui/Button';
import type { ContainerConfig } from 'framework/ui/Container';
import type { Field } from 'framework/ui/Field';
import { FormPanel, type FormPanelEvents } from 'framework/ui/FormPanel';
import { componentOf } from 'framework/ui/registry';
import { AppButton } from './AppButton';
import { keepNumbers } from './keepNumbers';
import { markHostValidated } from './markHostValidated';
import './InputForm.css';

/** What a form is filled in for. */
export interface FormBinding {
  record: DataRecord;
  /** The name that rules know the form by, and the configuration too unless the record says otherwise. */
  formName: string;
  /** The groups of the form, as they are configured. */
  repeatingGroup?: readonly RepeatingGroup[];
  /** Writes what the user has entered into the record, and has the form checked. */
  onEdit(field: Field, record: DataRecord, formName: string, form: InputForm): unknown;
}

export type InputFormEvents<Self> = FormPanelEvents<Self> & {
  /** Another record is about to be filled in. */
  bind: [form: Self];
  /** The user has begun to fill in the form: edited a field, gone to one to choose something, or opened a group. */
  inputFieldTap: [form: Self, formName: string];
  /** The items of a group, which are the value of this field of the record, are to be shown. */
  opengroup: [form: Self, name: FieldName, path: RulePath];
};

declare module 'framework/ui/factory' {
  interface ItemTypes {
    inputform: typeof InputForm;
  }
}

interface Manner {
  /** Its text can be selected by dragging. */
  isTyped?: boolean;
  isPicked?: boolean;
}

const typed: Manner = { isTyped: true };
const picked: Manner = { isPicked: true };

/** The kinds of fields that can be filled in. Any other only shows its value. */
const KINDS: { [xtype: string]: Manner } = {
  textfield: typed,
  textareafield: typed,
  numberfield: typed,
  barcode: typed,
  geofield: { ...typed, ...picked },
  togglefield: {},
  checkboxfield: {},
  datetimepickerfield: picked,
  dateonlypickerfield: picked,
  timeonlypickerfield: picked,
  nestedselectlist: picked,
};

/**
 * A form that the server has configured. It is built once and then filled in for one record after another: what is
 * edited always goes to the record that showed at that time, and to who was to take it.
 */
export class InputForm extends FormPanel {
  declare readonly events: InputFormEvents<this>;
  static override readonly xtype: string = 'inputform';

  #binding: FormBinding | undefined;

  constructor(config: ContainerConfig = {}) {
    super(config);
    this.addCls('m-input-form');
    this.on('focus', (_, field) => this.#entered(field));
    this.on('blur', () => this.#lockPages(false));
    this.on('edit', (_, field) => this.#edited(field));
    this.on('edit', (_, field) => {
      if (field.xtype in KINDS && !field.readOnly && !field.disabled) this.#begun();
    });
    this.on('tap', (_, { target }) => this.#tapped(target));
  }

  get formName(): string {
    return this.#binding?.formName ?? '';
  }

  /** The configuration object with the form's settings. */
  get configName(): string {
    return (this.record as FormBaseModel | undefined)?.formObjName ?? this.formName;
  }

  get repeatingGroup(): readonly RepeatingGroup[] {
    return this.#binding?.repeatingGroup ?? [];
  }

  /** Shows a record to be filled in, in place of the one before. */
  bind(binding: FormBinding): void {
    this.settle();
    this.fire('bind', this);
    this.#binding = binding;
    this.record = binding.record;
    this.#lockPages(false);
    keepNumbers(this);
    markHostValidated(this, getOpValue(this.configName)?.hostValidationFields);
  }

  #edited(field: Field): unknown {
    const { record, formName } = this;
    return record && field.xtype in KINDS && this.#binding?.onEdit(field, record, formName, this);
  }

  #begun(): void {
    this.fire('inputFieldTap', this, this.formName);
  }

  #entered(field: Field): void {
    const { isTyped = false, isPicked = false } = KINDS[field.xtype] ?? {};
    this.#lockPages(isTyped || (isPicked && field.readOnly));
    if (isPicked && !field.readOnly) this.#begun();
  }

  /** A finger that moves in a text doesn't turn the page. */
  #lockPages(locked: boolean): void {
    const pages = this.down('carousel');
    if (pages) pages.locked = locked;
  }

  #tapped(target: Element): unknown {
    const button = componentOf(target);
    if (!(button instanceof Button) || button.disabled) return undefined;
    // Not every device takes the focus out of a field when a button is tapped.
    this.settle();
    if (button instanceof AppButton) return this.#openApp(button);
    if (button.element.classList.contains('md-rg')) this.#openGroup(button.name ?? '');
    return undefined;
  }

  async #openApp({ urlScheme }: AppButton): Promise<void> {
    const { record } = this;
    if (!record) return;
    await ExternalInterface.openExtApp(ExternalInterface.buildAppURL(urlScheme, record.data.OrderNumber, record));
  }

  #openGroup(name: FieldName): void {
    const path = FieldMaps.getFieldPath(name)?.path;
    if (!path) {
      Logger.error(`There is no field for the group ${name}`);
      return;
    }
    this.fire('opengroup', this, name, path);
    this.#begun();
  }
}
