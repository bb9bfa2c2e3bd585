import { Logger } from 'Morlan/mobile/common/Logger';
import type { DataRecord } from 'framework/data/DataRecord';
import { logFailure } from 'platform/log';
import { type Sandbox, sandbox } from 'platform/Sandbox';
import { FieldMaps } from './FieldMaps';
import type { FieldName, RulePath } from './fieldNames';
import { type Messages, type RelatedRecords, RuleContext } from './RuleContext';
import type { RuleScripts } from './RuleInterface';
import { modeOf, RULE_MODE } from './ruleMode';

/** So many milliseconds may rules take, or a script that brings them. */
const TIME_LIMIT = 10_000;

/**
 * Runs the rules that a server has for each kind of record: they fill in forms, compute values and check them. What
 * they find is here until they run again. Whatever a rule fails with is logged, and what it did before stays.
 */
export const Engine = new (class Engine {
  #sandbox: Promise<Sandbox> | undefined;
  #scripts: RuleScripts | undefined;

  /** Begins without rules: others have come in place of those that an earlier sign-in has loaded. */
  restart(): void {
    this.#sandbox = undefined;
    this.#scripts = undefined;
  }

  /** Loads the script with the rules of a record, unless it has some. */
  async cacheRule(recordName: string, script: string): Promise<void> {
    if (this.#scripts?.('hasRules', recordName)) return;
    Logger.verbose(`Loading validation rules for Record: ${recordName}`);
    try {
      const context = await this.#openSandbox();
      context.run(script, recordName);
      this.#scripts!('initialize');
    } catch (failure) {
      logFailure(`Error while requesting validation rule for ${recordName}`, failure);
      this.#scripts?.('forget', recordName);
      throw failure;
    }
  }

  /** The pick lists that the rules of a record read. */
  pickListsOf(recordName: string): string[] {
    const names = this.#scripts?.('pickListsOf', recordName);
    return Array.isArray(names) ? names.filter((name) => typeof name === 'string') : [];
  }

  /**
   * Runs all rules of a record, which they know by this name, in the way that suits the event. If they have to be
   * stopped, this alone runs them again: an edit isn't worth the wait.
   */
  validateRecord(record: DataRecord, recordName: string, event?: string, relatedRecords?: RelatedRecords): void {
    const context = RuleContext.of(record);
    context.recordName = recordName;
    context.wasStopped = false;
    this.#performRules(context, relatedRecords, modeOf(event));
  }

  /** Runs all rules again, after an edit. */
  revalidateRecord(record: DataRecord, relatedRecords?: RelatedRecords): void {
    this.#performRules(RuleContext.of(record), relatedRecords, RULE_MODE.normal, 'Re-validating');
  }

  /** Runs the rules that depend on a field. The messages of others stay. */
  validateField(record: DataRecord, fieldName: FieldName, relatedRecords?: RelatedRecords): void {
    const context = RuleContext.of(record);
    const { recordName } = context;
    const failing = `Error while performing field rules for record: ${recordName}. Field: ${fieldName}`;
    this.#run(context, relatedRecords, failing, (scripts) => {
      const field = FieldMaps.getFieldPath(fieldName, record.type.name);
      if (!field) throw new Error('The configuration has no such field');
      scripts('performFieldRules', recordName, field.path, field.isBaseline, false);
    });
  }

  /** The same for a field in a repeating group: for all items, or only for those that are open in the form. */
  validateRGField(record: DataRecord, path: RulePath, validateAll: boolean, relatedRecords?: RelatedRecords): void {
    const context = RuleContext.of(record);
    const { recordName } = context;
    const failing = `Error while performing repeating group field rules for record: ${recordName}. Field: ${path}`;
    this.#run(context, relatedRecords, failing, (scripts) => {
      Logger.info(`Validating repeating group field: ${path} record: ${recordName}`);
      scripts('performFieldRules', recordName, path, false, !validateAll);
      Logger.info(`Repeating group field validated: ${path} record: ${recordName}`);
    });
  }

  /** What the rules say of a record. The maps stay the same, and change as the rules run. */
  getValidationErrors(record: DataRecord): { errors: Messages; warnings: Messages } {
    return RuleContext.of(record);
  }

  /** A record as the rules know it that run. */
  getRecord(name: string): DataRecord | undefined {
    return RuleContext.current?.getRecord(name);
  }

  #performRules(context: RuleContext, related: RelatedRecords | undefined, mode: number, doing = 'Validating'): void {
    const { recordName } = context;
    this.#run(context, related, `Error while performing rules for ${recordName}`, (scripts) => {
      context.clearMessages();
      Logger.info(`${doing} record: ${recordName}`);
      scripts('performRules', recordName, mode);
      Logger.info(`Record validated: ${recordName}`);
    });
  }

  /** Nobody hears of what rules write before they are through: it could make others run in the middle of them. */
  #run(
    context: RuleContext,
    related: RelatedRecords | undefined,
    failing: string,
    work: (scripts: RuleScripts) => void,
  ): void {
    context.begin(related);
    if (!this.#canRun(context)) return;
    const { records } = context;
    RuleContext.current = context;
    for (const record of records) record.beginEdit();
    try {
      work(this.#scripts!);
    } catch (failure) {
      logFailure(failing, failure);
      context.noteFailure(failure);
    } finally {
      RuleContext.current = undefined;
      for (const record of records) record.endEdit();
    }
  }

  #canRun({ record, recordName, wasStopped }: RuleContext): boolean {
    if (!recordName) Logger.warn(`Record has not be validated yet: ${record.type.name}`);
    else if (wasStopped) Logger.info(`The validation rules were stopped: ${recordName}`);
    else if (this.#scripts?.('hasRules', recordName)) return true;
    else Logger.info(`No validation rules for: ${recordName}`);
    return false;
  }

  /** The script engine is large: it comes with the first rules. */
  #openSandbox(): Promise<Sandbox> {
    this.#sandbox ??= this.#start().catch((failure) => {
      this.#sandbox = undefined;
      throw failure;
    });
    return this.#sandbox;
  }

  async #start(): Promise<Sandbox> {
    const [context, { offerRuleInterface }] = await Promise.all([sandbox.open(TIME_LIMIT), import('./RuleInterface')]);
    this.#scripts = offerRuleInterface(context);
    Logger.info('Validation engine initialized');
    return context;
  }
})();
