import { FieldMaps } from 'Morlan/common/validation/FieldMaps';
import type { FieldName, ItemFieldName, RulePath } from 'Morlan/common/validation/fieldNames';
import type { RelatedRecords } from 'Morlan/common/validation/RuleContext';
import { getOpValue } from 'Morlan/mobile/common/config/access';
import type { RepeatingGroup } from 'Morlan/mobile/common/config/ConfigValues';
import { ExternalInterface } from 'Morlan/mobile/common/ExternalInterface';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { DataRecord } from 'framework/data/DataRecord';
import { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import type { ContainerConfig } from 'framework/ui/Container';
import { Field } from 'framework/ui/Field';
import { FormPanel, type FormPanelEvents } from 'framework/ui/FormPanel';
import { isFocusReturning } from 'framework/ui/focus';
import { componentOf } from 'framework/ui/registry';
import { scrollInto } from 'framework/ui/scrolling';
import { AppButton } from './AppButton';
import { keepNumbers } from './keepNumbers';
import { markHostValidated } from './markHostValidated';
import { isLocating } from './positions';
import { showItemCounts } from './repeatinggroup/itemCounts';
import { Logic } from './repeatinggroup/Logic';
import './InputForm.css';

/** What is the matter with a field. */
export interface Finding {
  field: FieldName | ItemFieldName;
  message: string;
}

export interface Findings {
  errors: Finding[];
  warnings: Finding[];
  /** These are shown as errors, but don't keep the form from being sent. */
  overlaps: Finding[];
}

/**
 * Why a form is checked: it was opened anew, is brought up to date, is to be sent, has a time entry that was selected, or
 * was edited or shows again. By these names rules tell what to do; an edit is nothing special.
 */
export type FormEvent = 'Open' | 'Refresh' | 'Submit' | 'TsSelect' | 'Edit';

/** What a form is filled in for, and by what the forms of one owner differ from those of others. */
export interface FormSubject {
  /** The name that rules know the form by. */
  readonly formName: string;
  /** The configuration object with the form's settings, where that has another name. */
  readonly configName?: string;
  /** Fields that need a value, whatever the rules say. */
  readonly mandatoryFields?: readonly FieldName[];
  /** What the rules may read and fill in besides the form's own record. */
  relatedRecords?(record: DataRecord): RelatedRecords;
  /** Adds to what the rules have found, and may change the record. */
  check?(findings: Findings, record: DataRecord, event: FormEvent): void;
  /** Can the record still be filled in and sent? */
  isWanted?(record: DataRecord): boolean;
  /** The user has changed the record: in this field of the form, or elsewhere. No rule has run since. */
  edited?(record: DataRecord, field?: Field): void;
}

export interface FormBinding {
  subject: FormSubject;
  record: DataRecord;
  /** The groups of the form, as they are configured. */
  repeatingGroup?: readonly RepeatingGroup[];
  /** The record has what the user has entered. */
  onEdit?(form: InputForm, field: Field): unknown;
}

export type InputFormEvents<Self> = FormPanelEvents<Self> & {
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
  #isLocked = false;
  /** The field has the focus, and the user is in another window. */
  #isAway = false;

  constructor(config: ContainerConfig = {}) {
    super(config);
    this.addCls('m-input-form');
    this.on('focus', (_, field) => this.#entered(field));
    this.on('blur', (_, { input }) => {
      this.#isAway = document.activeElement === input;
      this.#lockPages(false);
    });
    this.on('edit', (_, field) => this.#edited(field));
    this.on('edit', (_, field) => {
      if (field.xtype in KINDS && !field.readOnly && !field.disabled) this.#begun();
    });
    this.on('tap', (_, { target }) => this.#tapped(target));
  }

  get subject(): FormSubject | undefined {
    return this.#binding?.subject;
  }

  /** The name that rules know the form by. */
  get formName(): string {
    return this.subject?.formName ?? '';
  }

  /** The configuration object with the form's settings. */
  get configName(): string {
    return this.subject?.configName ?? this.formName;
  }

  /** What rules may read and fill in besides the record. */
  get relatedRecords(): RelatedRecords {
    return (this.record && this.subject?.relatedRecords?.(this.record)) ?? {};
  }

  get repeatingGroup(): readonly RepeatingGroup[] {
    return this.#binding?.repeatingGroup ?? [];
  }

  /** A position is still being looked for. */
  get isLocating(): boolean {
    return isLocating(this);
  }

  /** Shows a record to be filled in, in place of the one before. A position that is being looked for in it still comes. */
  bind(binding: FormBinding): void {
    this.settle();
    this.#binding = binding;
    if (!this.isLocating || this.record !== binding.record) this.record = binding.record;
    this.#lockPages(false);
    keepNumbers(this);
    markHostValidated(this, getOpValue(this.configName)?.hostValidationFields);
    showItemCounts(this);
  }

  override recordChanged(record: DataRecord, changed: readonly string[]): void {
    super.recordChanged(record, changed);
    showItemCounts(this);
  }

  /** Also in the item of a group that is open: what is typed there changes the same record. */
  override settle(): void {
    Logic.settle(this);
    super.settle();
  }

  /**
   * Leads to the first field that has to be put right, or to the button of its group. It doesn't get the focus: that
   * would open the keyboard, and count as the beginning of an edit.
   */
  showFirstError(): void {
    const [first] = this.faulty;
    if (first) this.leadTo(first);
  }

  /** Turns to the page with this part of the form, and scrolls it into view. */
  leadTo({ element }: Component): void {
    const pages = this.down('carousel');
    const page = pages?.cards.find((card) => card.element.contains(element));
    if (page) pages!.activeItem = page;
    scrollInto(element);
  }

  /** Makes a change of the user in the record. In a form that has gone it is dropped. Gives whether it was made. */
  change(make: (record: DataRecord) => void, field?: Field): boolean {
    if (!this.#isWanted) return false;
    make(this.record!);
    this.subject?.edited?.(this.record!, field);
    return true;
  }

  /**
   * Has the user leave these fields and groups as they are, or all where none are named, and no other app opens that could
   * fill them in. Without the lock each is as it was.
   */
  lock(isLocked: boolean, names: readonly FieldName[] = []): void {
    if (!isLocked && !this.#isLocked) return;
    this.#isLocked = isLocked;
    const buttons = Array.from(this.element.querySelectorAll('.md-rg, .tov-mei'), componentOf) as Component[];
    for (const control of [...this.fields, ...buttons]) {
      const isMeant = !names.length || names.includes(control.name!) || control instanceof AppButton;
      const isBlocked = isLocked && isMeant;
      if (control.blocked === isBlocked) continue;
      control.blocked = isBlocked;
      // What was being found out for the field comes too late.
      if (isBlocked && control instanceof Field) control.setSilently(control.value);
    }
  }

  get #isWanted(): boolean {
    return !!this.record && this.subject?.isWanted?.(this.record) !== false;
  }

  #edited(field: Field): unknown {
    if (!(field.xtype in KINDS)) return undefined;
    const isMade = this.change((record) => record.set(field.name!, field.value), field);
    return isMade && this.#binding?.onEdit?.(this, field);
  }

  /** A form that has just gone can still show. */
  #begun(): void {
    if (this.#isWanted) this.fire('inputFieldTap', this, this.formName);
  }

  #entered(field: Field): void {
    const { isTyped = false, isPicked = false } = KINDS[field.xtype] ?? {};
    this.#lockPages(isTyped || (isPicked && field.readOnly));
    const isBack = this.#isAway || isFocusReturning();
    this.#isAway = false;
    if (isPicked && !field.readOnly && !isBack) this.#begun();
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
