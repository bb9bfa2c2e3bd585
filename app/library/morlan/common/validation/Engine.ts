import { Logger } from 'Morlan/mobile/common/Logger';
import type { DataRecord } from 'framework/data/DataRecord';
import { logFailure } from 'platform/log';
import { type Sandbox, sandbox } from 'platform/Sandbox';
import { FieldMaps } from './FieldMaps';
import type { FieldName, RulePath } from './fieldNames';
import { type Messages, type RelatedRecords, RuleContext } from './RuleContext';
import type { RuleScripts } from './RuleInterface';
import { ruleFolder } from './ruleFolder';
import { modeOf, RULE_MODE } from './ruleMode';

/** So many milliseconds may rules take, or a script that brings them. */
const TIME_LIMIT = 10_000;

/**
 * Runs the rules that a server has for each kind of record: they fill in forms, compute values and check them. What
 * they find is here until they run again. Whatever a rule fails with is logged, and what it did before stays.
 */
export const Engine = new (class Engine {
  readonly #contexts = new Map<string, RuleContext>();
  #sandbox: Promise<Sandbox> | undefined;
  #scripts: RuleScripts | undefined;

  /** Loads the rules of a record. Those that are loaded stay until the client starts anew. */
  async cacheRule(recordName: string): Promise<void> {
    if (this.#scripts?.('hasRules', recordName)) return;
    Logger.verbose(`Loading validation rules for Record: ${recordName}`);
    const text = await ruleFolder.readText(`${recordName}.js`).catch((failure) => {
      Logger.error(`Cannot retrieve validation rules: ${recordName}`);
      throw failure;
    });
    try {
      const context = await this.#openSandbox();
      context.run(text, recordName);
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

  /** Runs all rules of a record, in the way that suits the event. */
  validateRecord(record: DataRecord, recordName: string, event?: string, relatedRecords: RelatedRecords = {}): void {
    if (!this.#hasRules(recordName)) return;
    const context = this.#contexts.get(recordName) ?? new RuleContext(recordName, record, relatedRecords);
    this.#contexts.set(recordName, Object.assign(context, { record, relatedRecords }));
    this.#performRules(context, modeOf(event));
  }

  /** Runs all rules again, on the records of the last time. */
  revalidateRecord(recordName: string): void {
    const context = this.#contextOf(recordName);
    if (context) this.#performRules(context, RULE_MODE.normal, 'Re-validating');
  }

  /** Runs the rules that depend on a field. The messages of others stay. */
  validateField(recordName: string, fieldName: FieldName): void {
    const context = this.#contextOf(recordName);
    if (!context) return;
    const failing = `Error while performing field rules for record: ${recordName}. Field: ${fieldName}`;
    this.#run(context, failing, (scripts) => {
      const field = FieldMaps.getFieldPath(fieldName, context.record.type.name);
      if (!field) throw new Error('The configuration has no such field');
      scripts('performFieldRules', recordName, field.path, field.isBaseline, false);
    });
  }

  /** The same for a field in a repeating group: for all items, or only for those where the `Navigator` is. */
  validateRGField(recordName: string, path: RulePath, validateAll: boolean): void {
    const context = this.#contextOf(recordName);
    if (!context) return;
    const failing = `Error while performing repeating group field rules for record: ${recordName}. Field: ${path}`;
    Logger.info(`Validating repeating group field: ${path} record: ${recordName}`);
    this.#run(context, failing, (scripts) => {
      scripts('performFieldRules', recordName, path, false, !validateAll);
      Logger.info(`Repeating group field validated: ${path} record: ${recordName}`);
    });
  }

  /** What the rules of a record say. The maps stay the same, and change as the rules run. */
  getValidationErrors(recordName: string): { errors: Messages; warnings: Messages } | null {
    return this.#contexts.get(recordName) ?? null;
  }

  /** A record as the rules know it that run, or ran last. */
  getRecord(name: string): DataRecord | undefined {
    return RuleContext.current?.getRecord(name);
  }

  #performRules(context: RuleContext, mode: number, doing = 'Validating'): void {
    const { recordName } = context;
    context.clearMessages();
    this.#run(context, `Error while performing rules for ${recordName}`, (scripts) => {
      Logger.info(`${doing} record: ${recordName}`);
      scripts('performRules', recordName, mode);
      Logger.info(`Record validated: ${recordName}`);
    });
  }

  /** Nobody hears of what rules write before they are through: it could make others run in the middle of them. */
  #run(context: RuleContext, failing: string, work: (scripts: RuleScripts) => void): void {
    RuleContext.current = context;
    context.begin();
    const { records } = context;
    for (const record of records) record.beginEdit();
    try {
      work(this.#scripts!);
    } catch (failure) {
      logFailure(failing, failure);
    } finally {
      for (const record of records) record.endEdit();
    }
  }

  #hasRules(recordName: string): boolean {
    if (this.#scripts?.('hasRules', recordName)) return true;
    RuleContext.current = undefined;
    Logger.info(`No validation rules for: ${recordName}`);
    return false;
  }

  #contextOf(recordName: string): RuleContext | undefined {
    if (!this.#hasRules(recordName)) return undefined;
    const context = this.#contexts.get(recordName);
    if (!context) Logger.warn(`Record has not be validated yet: ${recordName}`);
    return context;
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
