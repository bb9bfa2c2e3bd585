import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { ActiveRecordTracker } from 'Morlan/common/validation/ActiveRecordTracker';
import { Engine } from 'Morlan/common/validation/Engine';
import type { FieldName, ItemFieldName } from 'Morlan/common/validation/fieldNames';
import { type Messages, type RelatedRecords, recordsOf } from 'Morlan/common/validation/RuleContext';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { type FieldError, ValidationBase } from 'Morlan/logic/ValidationBase';
import { text } from 'Morlan/mobile/common/Localization';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { DataRecord } from 'framework/data/DataRecord';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import type { Mark } from 'framework/ui/marking';
import { TaskPersist } from './TaskPersist';
import { PostFill } from './validation/PostFill';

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

export interface ValidationRequest {
  /** The form was opened anew, is brought up to date, was edited or shows again, or is to be sent. */
  event: 'FormLoad' | 'Refresh' | 'Field' | 'Submit';
  /** The field that the user has edited. */
  changed?: FieldName;
  /** What the rules may read and fill in besides the form's own record. */
  relatedRecords?: RelatedRecords;
  /** Fields that need a value, whatever the rules say. */
  mandatoryFields?: readonly FieldName[];
  /** The owner's own check, which adds to what the rules have found and may change the record. */
  check?(findings: Findings, record: DataRecord): void;
}

export interface Outcome {
  /** Nothing was found, or the user sends the form in spite of the warnings. */
  isValid: boolean;
  hasErrors: boolean;
  hasWarnings: boolean;
}

/** Reasons for which rules do something special, by the names that the engine has for them. */
const RULE_EVENTS: { [Event in ValidationRequest['event']]?: string } = {
  FormLoad: 'Open',
  Refresh: 'Refresh',
  Submit: 'Submit',
};

interface CheckedForm {
  form: InputForm;
  request: ValidationRequest;
}

/**
 * Has the rules of a form fill it in and check it, and shows on the form what they have found. What they write into its
 * record the form shows by itself.
 */
export const Validation = new (class Validation extends ValidationBase {
  declare readonly events: {
    /** A form was checked. The user or rules have changed these fields. */
    fieldsupdatedbyval: [form: InputForm, names: readonly (FieldName | ItemFieldName)[]];
    /** A value that rules had filled in was copied into a message. */
    postfilldataadded: [record: DataRecord, sourcePath: string, value: unknown];
  };

  /** By the names of the forms, each with what it was checked for last. */
  readonly #forms = new Map<string, CheckedForm>();

  start(): void {
    RepeatingGroupValidation.on('fieldvalidated', (formName, field) => this.#groupValidated(formName, field));
    RepeatingGroupValidation.on('formvalidated', (formName) => this.#groupValidated(formName));
  }

  /**
   * Checks the whole form. If it is to be sent, the user is told of errors and asked about warnings, and what rules have
   * filled in on other records stays only if the form is valid. That is stored in one go with what the caller changes or
   * queues between the outcome and its own next `await`.
   */
  validateForm(form: InputForm, request: ValidationRequest): Promise<Outcome> {
    if (request.event !== 'Submit') return this.#check(form, request);
    form.settle();
    const others = recordsOf(request.relatedRecords ?? {}).filter((record) => record !== form.record);
    const postFill = new PostFill(others);
    const outcome = this.#submit(form, request, postFill);
    const release = () => {
      postFill.release();
      TaskPersist.flush();
    };
    // Whoever waits for the outcome comes first.
    queueMicrotask(() => outcome.then(release, release));
    return outcome;
  }

  /** Checks what depends on one field of a form that was checked before. */
  validateField(form: InputForm, name: FieldName): void {
    const request = this.#forms.get(form.formName)?.request ?? { event: 'Field' };
    this.#run({ form, request }, () => Engine.validateField(form.formName, name), name);
  }

  /** What the rules say of a form, one message for each field. */
  processValErrors(formName: string): Findings {
    const { errors, warnings } = Engine.getValidationErrors(formName) ?? {};
    return { errors: firstMessages(errors), warnings: firstMessages(warnings), overlaps: [] };
  }

  /**
   * Copies what rules have filled in on a record into a message. A record that they left alone has nothing to add,
   * unless something is due from an earlier time.
   */
  addPostFillData(
    message: object,
    record: DataRecord | undefined,
    sourcePath: string,
    targetPath: string,
    { namespace = '', isSilent = false, isDue = false } = {},
  ): void {
    if (!record || !(record.isDirty || isDue)) return;
    const value = ModelUtilities.jsonGet(ModelUtilities.modelToJsonObject(record, ['Activities']), sourcePath);
    if (!value) return;
    ModelUtilities.jsonSet(message, targetPath, value);
    if (namespace) ModelUtilities.jsonSet(message, `${targetPath}.@xmlns`, namespace);
    if (!isSilent) this.fire('postfilldataadded', record, sourcePath, value);
  }

  async #check(form: InputForm, request: ValidationRequest): Promise<Outcome> {
    const { errors, warnings } = this.#runAll(form, request);
    const [hasErrors, hasWarnings] = [errors.length > 0, warnings.length > 0];
    return { isValid: !hasErrors && !hasWarnings, hasErrors, hasWarnings };
  }

  async #submit(form: InputForm, request: ValidationRequest, postFill: PostFill): Promise<Outcome> {
    let isValid = false;
    try {
      this.#runAll(form, request);
      // Those who heard of it may have changed the form again.
      const { errors, warnings } = this.#show(form, this.#find({ form, request }));
      postFill.end();
      const hasErrors = errors.length > 0;
      if (hasErrors) showAlert(text('ErrorHeader'), text('ValidationErrors'));
      else isValid = !warnings.length || (await askToSend());
      return { isValid, hasErrors, hasWarnings: !isValid && warnings.length > 0 };
    } finally {
      if (!isValid) postFill.undo();
    }
  }

  #runAll(form: InputForm, request: ValidationRequest): Findings {
    const { record, formName } = form;
    const { event, changed, relatedRecords } = request;
    const checked = { form, request };
    this.#forms.set(formName, checked);
    return this.#run(
      checked,
      () => Engine.validateRecord(record!, formName, RULE_EVENTS[event], relatedRecords),
      changed,
    );
  }

  #run(checked: CheckedForm, runRules: () => void, changed?: FieldName): Findings {
    const { form } = checked;
    const record = form.record!;
    record.commit();
    const findings = record.edit(() => {
      runRules();
      return this.#find(checked);
    });
    this.#show(form, findings);
    this.#tell(form, changed);
    return findings;
  }

  /** The rules of a group have run: they may have changed the form around it, too. */
  #groupValidated(formName: string, field?: FieldName | ItemFieldName): void {
    const checked = this.#forms.get(formName);
    if (!checked?.form.record) return;
    this.#show(checked.form, this.#find(checked));
    this.#tell(checked.form, field);
  }

  #find({ form, request: { mandatoryFields = [], check } }: CheckedForm): Findings {
    const record = form.record!;
    const findings = this.processValErrors(form.formName);
    record.edit(() => check?.(findings, record));
    for (const field of mandatoryFields) {
      if (form.field(field) && !record.get(field)) findings.errors.push({ field, message: text('RequiredField') });
    }
    return findings;
  }

  #show(form: InputForm, findings: Findings): Findings {
    const { errors, warnings, overlaps } = findings;
    const of = (kind: Mark['kind'], found: Finding[]) => found.map((finding) => fieldErrorOf(finding, kind));
    this.setFormErrors(form, [...of('error', errors), ...of('warning', warnings), ...of('error', overlaps)]);
    const pages = form.down('carousel');
    for (const [index, { element }] of pages?.cards.entries() ?? []) {
      pages!.colorDot(index, element.querySelector('.ui-mark-error') ? 'var(--danger)' : '');
    }
    return findings;
  }

  #tell(form: InputForm, changed?: FieldName | ItemFieldName): void {
    const names = new Set([...(changed ? [changed] : []), ...ActiveRecordTracker.getChangedRecordFields()]);
    ActiveRecordTracker.clean();
    this.fire('fieldsupdatedbyval', form, [...names]);
  }
})();

const askToSend = async () => (await askYesNo(text('WarningHeader'), text('ValidationWarnings'))) === 'yes';

const firstMessages = (messages: Messages = new Map()): Finding[] =>
  Array.from(messages, ([field, [message = '']]) => ({ field, message }));

function fieldErrorOf({ field, message }: Finding, kind: Mark['kind']): FieldError {
  const [name = field] = field.split(/[.[]/, 1);
  return { name, message, kind, isInGroup: name !== field };
}
