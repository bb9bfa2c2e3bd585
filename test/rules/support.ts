import { Engine } from 'Morlan/common/validation/Engine';
import { FieldMaps, type FieldPath } from 'Morlan/common/validation/FieldMaps';
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';

/** A form whose fields are called by other names than in the paths that rules follow. */
const PoleCheck = RecordType.define({
  name: 'Mobile.model.PoleCheckModel',
  fields: [
    { name: 'OrderNumber', type: 'string' },
    { name: 'ActivityNumber', type: 'string' },
    { name: 'F1' },
    { name: 'F2', type: 'date' },
    { name: 'F3' },
    { name: 'G7' },
    { name: 'G8' },
  ],
});

const PATHS = { F1: 'Pole.Height', F2: 'Pole.CheckedAt', F3: 'Pole.Result', G7: 'Parts', G8: 'Spares' };

let forms = 0;
const pathNameMap = new Map<string, string>();

/** Loads a script under a new record name, with `get` and `val` to write it shortly. */
export async function loadRules({ all = '', field = '', text = '' }): Promise<string> {
  const name = `PoleCheck${++forms}`;
  const namePathMap = new Map<string, FieldPath>([
    ['Mobile.model.PoleCheckModel_OrderNumber', { path: 'Order.OrderNumber', isBaseline: true }],
  ]);
  for (const [fieldName, path] of Object.entries(PATHS)) {
    pathNameMap.set(`${name}.${path}`, fieldName);
    namePathMap.set(fieldName, { path: `${name}.${path}`, isBaseline: false });
  }
  FieldMaps.initialize(pathNameMap, namePathMap);
  const script = `(function () {
      var NAME = '${name}', val = ZVHE.validation, events = val.events, group = val.group;
      function get(type, path) { return ZVHE.util['get' + type](val.util.getRecord(NAME), NAME, path, false); }
      val.rules[NAME] = {
        pickList: ['PoleParts', 5],
        performRules: function (mode) { ${all} },
        performFieldRules: function (path, isBaseline, currentItemOnly) { ${field} }
      };
      ${text}
    }())`;
  await Engine.cacheRule(name, script);
  return name;
}

/** A record with these values, after the rules have seen it. */
export function check(name: string, values: object = {}, event?: string, related = {}): DataRecord {
  const record = PoleCheck.create(values);
  Engine.validateRecord(record, name, event, related);
  return record;
}

/** What the rules have found: "F1 error: Too high". */
export const findings = (record: DataRecord): string[] => {
  const { errors, warnings } = Engine.getValidationErrors(record);
  const linesOf = (kind: string, messages: Iterable<[string, string[]]>) =>
    Array.from(messages, ([field, texts]) => `${field} ${kind}: ${texts.join(', ')}`);
  return [...linesOf('error', errors), ...linesOf('warning', warnings)];
};
