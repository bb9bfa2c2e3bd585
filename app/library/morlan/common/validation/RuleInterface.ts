import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { Internationalization } from 'Morlan/common/Internationalization';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { Logger } from 'Morlan/mobile/common/Logger';
import { device } from 'platform/Device';
import type { Call, Sandbox } from 'platform/Sandbox';
import { Events } from './Events';
import { FieldMaps } from './FieldMaps';
import { inFirstItems } from './inFirstItems';
import { Navigator } from './Navigator';
import { RepeatingGroup } from './RepeatingGroup';
import { RuleContext } from './RuleContext';
import { RULE_MODE } from './ruleMode';
import ruleInterface from './script/ruleInterface.js?raw';
import valueOperations from './script/valueOperations.js?raw';
import { type FieldAccessor, type MoTypeName, Types } from './Types';
import { wasRecordSubmitted } from './wasRecordSubmitted';

/** What the client asks of the rule scripts. */
export type RuleScripts = Call<{
  hasRules(recordName: string): boolean;
  /** The pick lists that the rules read, if they say so. */
  pickListsOf(recordName: string): unknown;
  /** Runs what the latest script has asked for. */
  initialize(): void;
  /** Takes back what a script did that failed or was stopped. Those that are stopped can't do it themselves. */
  forget(recordName: string): void;
  performRules(recordName: string, mode: number): void;
  performFieldRules(recordName: string, path: string, isBaseline: boolean, isCurrentItemOnly: boolean): void;
  /** Copies the item at which the groups are that a rule clones. */
  copyItem(): void;
}>;

const RECORD_TYPES = {
  None: 0,
  Activity: 1,
  Update: 2,
  HostRequest: 3,
  HostResponse: 4,
  HostValidateRequest: 5,
  HostValidateResponse: 6,
  LogOn: 7,
  LogOff: 8,
  Order: 9,
  TimesheetBody: 10,
  Suspend: 11,
  Refer: 12,
  Unavailable: 13,
  User: 14,
  WorkOrder: 15,
};

/** A field as it comes from the sandbox: its record is known there by its name. */
type Field = [type: MoTypeName, recordName: string, fieldName: string | null];

const accessorOf = (type: MoTypeName, recordName: string, fieldName: string | null): FieldAccessor => ({
  type,
  record: RuleContext.current?.getRecord(recordName),
  fieldName,
});

const FIELD_OPERATIONS = {
  getFieldName(recordName: string, path: string, isBaseline: boolean): string | undefined {
    const name = FieldMaps.getFieldName(recordName, path, isBaseline);
    return name && inFirstItems(name);
  },
  value: (...field: Field) => Types.value(accessorOf(...field)),
  setValue: (type: MoTypeName, recordName: string, fieldName: string | null, value: unknown) =>
    Types.setValue(accessorOf(type, recordName, fieldName), value),
  hasData: (...field: Field) => Types.hasData(accessorOf(...field)),
  copyFrom: (...[type, recordName, fieldName, ...source]: [...Field, ...Field]) =>
    Types.copyFrom(accessorOf(type, recordName, fieldName), accessorOf(...source)),
  sum: (...field: Field) => Types.sum(accessorOf(...field)),
};

/** A rule may leave it out, which means no group. */
type GroupPath = string | null | undefined;

const GROUP_OPERATIONS = {
  getCount: (recordName: string, path: GroupPath) => RepeatingGroup.getCount(recordName, path ?? ''),
  startLoop(recordName: string, path: GroupPath): void {
    const count = GROUP_OPERATIONS.getCount(recordName, path);
    if (count) Navigator.resetPosition(recordName, path!, count - 1);
  },
  incrementLoop: (recordName: string, path: GroupPath) => Navigator.incrementCurrentIndex(recordName, path ?? ''),
};

const VALUE_OPERATIONS = {
  toUpperCase: (text: string) => Internationalization.toLocaleUpperCase(text),
  toLowerCase: (text: string) => Internationalization.toLocaleLowerCase(text),
  decimalSymbol: () => Internationalization.getDecimalSymbol(),
  numberText: (value: number) =>
    value.toLocaleString(device.language, {
      useGrouping: false,
      maximumFractionDigits: 3,
      signDisplay: 'negative',
    }),
  dateText: DateTimeUtil.getFormattedDateValue,
};

/** Gives rule scripts all that they may know of the client. */
export function offerRuleInterface(sandbox: Sandbox): RuleScripts {
  sandbox.connect(valueOperations, 'valueOperations', VALUE_OPERATIONS);
  const scripts: RuleScripts = sandbox.connect(ruleInterface, 'ruleInterface', {
    ...FIELD_OPERATIONS,
    ...GROUP_OPERATIONS,
    ...Events,
    ruleModes: () => RULE_MODE,
    recordTypes: () => RECORD_TYPES,
    hasRecord: (name: string) => !!RuleContext.current?.hasRecord(name),
    wasRecordSubmitted,
    clone: (sourceName: string, sourcePath: string, targetName: string, targetPath: string) =>
      RepeatingGroup.clone(sourceName, sourcePath, targetName, targetPath, () => scripts('copyItem')),
    warn: Logger.warn,
    checkColumnData: (name: string, column: string, value: unknown, isCaseSensitive?: boolean) =>
      PickListUtil.pickListDataExist(name, column, value, !!isCaseSensitive),
    getPickListData: (name: string, code: string, column: string) => PickListUtil.getPickListData(name, code, column),
  });
  return scripts;
}
