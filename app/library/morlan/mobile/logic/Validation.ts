import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { ActiveRecordTracker } from 'Morlan/common/validation/ActiveRecordTracker';
import { Engine } from 'Morlan/common/validation/Engine';
import type { FieldName, ItemFieldName } from 'Morlan/common/validation/fieldNames';
import { itemFieldOf } from 'Morlan/common/validation/itemFieldOf';
import { type Messages, type RelatedRecords, recordsOf } from 'Morlan/common/validation/RuleContext';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { type FieldError, ValidationBase } from 'Morlan/logic/ValidationBase';
import { text } from 'Morlan/mobile/common/Localization';
import type { Finding, Findings, FormEvent, InputForm } from 'Morlan/ux/InputForm';
import type { DataRecord } from 'framework/data/DataRecord';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import type { Mark } from 'framework/ui/marking';
import { TaskPersist } from './TaskPersist';
import { PostFill } from './validation/PostFill';

export interface Outcome {
  /** Nothing was found, or the user sends the form in spite of the warnings. */
  isValid: boolean;
  hasErrors: boolean;
  hasWarnings: boolean;
}

/**
 * Has the rules of a form fill it in and check it, and shows on the form what they have found. What they write into its
 * record the form shows by itself.
 */
export const Validation = new (class Validation extends ValidationBase {
  declare readonly events: {
    /** A form was checked. The user or rules have changed these fields. */
    fieldsupdatedbyval: [form: InputForm, names: readonly (FieldName | ItemFieldName)[], event: FormEvent];
    /** A value that rules had filled in was copied into a message. */
    postfilldataadded: [record: DataRecord, sourcePath: string, value: unknown];
  };

  start(): void {
    RepeatingGroupValidation.on('fieldvalidated', (form, field) => this.showFindings(form, field));
    RepeatingGroupValidation.on('formvalidated', (form, group) => this.showFindings(form, group));
  }

  /**
   * Checks the whole form, after an edit of this field if it is named. If it is to be sent, the user is told of errors
   * and asked about warnings, and what rules have filled in on other records stays only if the form is valid. That is
   * stored in one go with what the caller changes or queues between the outcome and its own next `await`.
   */
  validateForm(form: InputForm, event: FormEvent = 'Edit', changed?: FieldName): Promise<Outcome> {
    if (event !== 'Submit') return this.#check(form, event, changed);
    form.settle();
    const postFill = new PostFill(recordsOf(form.relatedRecords).filter((record) => record !== form.record));
    const outcome = this.#submit(form, postFill);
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
    this.#run(form, 'Edit', (record, relatedRecords) => Engine.validateField(record, name, relatedRecords), name);
  }

  /** The rules have run otherwise, after an edit of this field if it is named. They may have changed the whole form. */
  showFindings(form: InputForm, changed?: FieldName | ItemFieldName): void {
    this.#show(form, this.#find(form, 'Edit'));
    this.#tell(form, 'Edit', changed);
  }

  /** Tells the user what errors in a form prevent, by the key of that text, and then leads to the first of them. */
  async tellOfErrors(
    form: InputForm,
    message: string,
    errors = this.processValErrors(form.record!).errors,
  ): Promise<void> {
    const { record } = form;
    await showAlert(text('ErrorHeader'), this.#withUnmarked(form, message, errors));
    // Meanwhile it can have gone, or be for another record.
    if (form.isVisible && form.record === record) form.showFirstError();
  }

  /** What the rules say of a record, one message for each field. */
  processValErrors(record: DataRecord): Findings {
    const { errors, warnings } = Engine.getValidationErrors(record);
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

  async #check(form: InputForm, event: FormEvent, changed?: FieldName): Promise<Outcome> {
    const { errors, warnings } = this.#runAll(form, event, changed);
    const [hasErrors, hasWarnings] = [errors.length > 0, warnings.length > 0];
    return { isValid: !hasErrors && !hasWarnings, hasErrors, hasWarnings };
  }

  async #submit(form: InputForm, postFill: PostFill): Promise<Outcome> {
    let isValid = false;
    try {
      this.#runAll(form, 'Submit');
      // Those who heard of it may have changed the form again.
      const { errors, warnings } = this.#show(form, this.#find(form, 'Submit'));
      postFill.end();
      const hasErrors = errors.length > 0;
      if (hasErrors) this.tellOfErrors(form, 'ValidationErrors', errors);
      else isValid = !warnings.length || (await this.#asksToSend(form, warnings));
      if (isValid) postFill.redo();
      return { isValid, hasErrors, hasWarnings: !isValid && warnings.length > 0 };
    } finally {
      if (!isValid) postFill.undo();
    }
  }

  async #asksToSend(form: InputForm, warnings: Finding[]): Promise<boolean> {
    const question = this.#withUnmarked(form, 'ValidationWarnings', warnings);
    return (await askYesNo(text('WarningHeader'), question)) === 'yes';
  }

  /** A text, by its key, and below it what was found in fields that the form doesn't have. */
  #withUnmarked(form: InputForm, key: string, findings: Finding[]): string {
    const unmarked = findings.filter((finding) => {
      const { name, isInGroup } = fieldErrorOf(form.record!, finding, 'error');
      return !this.markedFor(form, name) || (isInGroup && !hasItemField(form, finding.field));
    });
    return [text(key), ...new Set(unmarked.map(({ message }) => message))].join('<br>');
  }

  #runAll(form: InputForm, event: FormEvent, changed?: FieldName): Findings {
    return this.#run(
      form,
      event,
      (record, related) => {
        if (changed) Engine.revalidateRecord(record, related);
        else Engine.validateRecord(record, form.formName, event, related);
      },
      changed,
    );
  }

  #run(
    form: InputForm,
    event: FormEvent,
    runRules: (record: DataRecord, relatedRecords: RelatedRecords) => void,
    changed?: FieldName,
  ): Findings {
    const record = form.record!;
    record.commit();
    const findings = record.edit(() => {
      runRules(record, form.relatedRecords);
      return this.#find(form, event);
    });
    this.#show(form, findings);
    this.#tell(form, event, changed);
    return findings;
  }

  #find(form: InputForm, event: FormEvent): Findings {
    const { subject } = form;
    const record = form.record!;
    const findings = this.processValErrors(record);
    for (const field of subject?.mandatoryFields ?? []) {
      if (form.field(field) && !record.get(field)) findings.errors.push({ field, message: text('RequiredField') });
    }
    record.edit(() => subject?.check?.(findings, record, event));
    return findings;
  }

  #show(form: InputForm, findings: Findings): Findings {
    const { errors, warnings, overlaps } = findings;
    const of = (kind: Mark['kind'], found: Finding[]) =>
      found.map((finding) => fieldErrorOf(form.record!, finding, kind));
    this.setFormErrors(form, [...of('error', errors), ...of('warning', warnings), ...of('error', overlaps)]);
    const pages = form.down('carousel');
    const { faulty } = form;
    for (const [index, page] of pages?.cards.entries() ?? []) {
      const isFaulty = faulty.some(({ element }) => page.element.contains(element));
      if (isFaulty) pages!.colorDot(index, 'var(--danger)', text('SignFaulty'));
      else pages!.colorDot(index);
    }
    return findings;
  }

  #tell(form: InputForm, event: FormEvent, changed?: FieldName | ItemFieldName): void {
    const written = ActiveRecordTracker.getChangedRecordFields(form.record!);
    this.fire('fieldsupdatedbyval', form, [...new Set([...(changed ? [changed] : []), ...written])], event);
  }
})();

const firstMessages = (messages: Messages): Finding[] =>
  Array.from(messages, ([field, [message = '']]) => ({ field, message }));

/** What rules say of the first item before there is one concerns the group as a whole. */
function fieldErrorOf(record: DataRecord, { field, message }: Finding, kind: Mark['kind']): FieldError {
  const [item = field] = field.split('.', 1);
  const [name = item] = item.split('[', 1);
  return { name, message, kind, isInGroup: name !== field && !!ModelUtilities.getData(record, item) };
}

/** Can this field of a group be seen in the form of an item? */
function hasItemField({ repeatingGroup }: InputForm, field: Finding['field']): boolean {
  const name = itemFieldOf(field as ItemFieldName)?.name;
  const isAmong = (items: unknown): boolean =>
    Array.isArray(items) && items.some((item) => !!item && (item.name === name || isAmong(item.items)));
  return !!name && repeatingGroup.some(({ detail }) => isAmong(detail));
}
