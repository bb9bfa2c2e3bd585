// Runs in the sandbox and gives rule scripts the names that the server writes them for. `host` asks the client.
(host) => {
  const ZVHE = {
    /** The object at the end of a dotted name, made with all that is missing on the way. */
    namespace(name) {
      const steps = name.split('.');
      if (steps[0] === 'ZVHE') steps.shift();
      return steps.reduce((place, step) => (place[step] ??= {}), ZVHE);
    },
    initializers: [],
    record: { types: host.recordTypes() },
  };

  /** A field as a rule found it. It holds no value: that stays in the record. */
  class MoType {
    constructor(type, record, fieldName) {
      this.type = type;
      this.record = record;
      this.fieldName = fieldName;
    }

    value() {
      return host.value(...place(this));
    }

    setValue(value) {
      host.setValue(...place(this), value);
    }

    hasData() {
      return host.hasData(...place(this));
    }

    copyFrom(other) {
      host.copyFrom(...place(this), ...place(other));
    }

    sum() {
      return host.sum(...place(this));
    }
  }

  /** What can't change while rules run: asking the client takes longer than all else. */
  const known = new Map();

  const once = (key, ask, isLasting = () => true) => {
    if (known.has(key)) return known.get(key);
    const answer = ask();
    if (isLasting(answer)) known.set(key, answer);
    return answer;
  };

  /** The name of a field in a group changes with the item that the rules are at. */
  const getFieldName = (recordName, path, isBaseline) =>
    once(
      `field ${isBaseline} ${recordName}.${path}`,
      () => host.getFieldName(recordName, path, isBaseline),
      (name) => name !== undefined && !name.includes('.'),
    );

  const getRecord = (name) =>
    once(`record ${name}`, () => (host.hasRecord(name) ? Object.freeze({ name }) : undefined));

  const place = ({ type, record, fieldName }) => [type, record.name, fieldName];

  const check = (isRight, what, value) => {
    if (!isRight) throw `get value invalid ${what}: ${value}`;
  };

  const getter = (type) => (record, recordName, path, isBaseline) => {
    check(typeof record === 'object' && record !== null, 'record', record);
    check(typeof recordName === 'string', 'record name', recordName);
    check(typeof path === 'string', 'path', path);
    check(typeof isBaseline === 'boolean', 'isBaseline', isBaseline);
    return new MoType(type, record, getFieldName(recordName, path, isBaseline));
  };

  ZVHE.util = {
    getString: getter('MoString'),
    getInteger: getter('MoInteger'),
    getDecimal: getter('MoFloat'),
    getBoolean: getter('MoBoolean'),
    getDate: getter('MoDate'),
    getTime: getter('MoTime'),
    getDateTime: getter('MoDateTime'),
  };

  // Whoever sets a part of a date gets the first of the hours that come twice when the clock goes back.
  const now = () => new Date(Math.floor(Date.now() / 1000) * 1000);

  const util = {
    // Records and rules are there before the scripts run.
    loadRecord() {},
    loadRule() {},
    getRecord,
    wasRecordSubmitted: host.wasRecordSubmitted,
    currentDate: () => new Date(new Date().setHours(0, 0, 0, 0)),
    currentTime: now,
    currentDateTime: now,
    getTime: (hour, minute, second) => new Date(new Date().setHours(hour, minute, second, 0)),
    getDate: (year, month, day) => new Date(year, month - 1, day),
    getDateTime: (year, month, day, hour, minute, second) => new Date(year, month - 1, day, hour, minute, second),
    // Adding 0 turns -0 into 0.
    truncateRemainder: (number) => Math.trunc(number) + 0,
  };

  let copyItem;

  const group = {
    getCount: host.getCount,
    startLoop: host.startLoop,
    incrementLoop: host.incrementLoop,
    clone(sourceName, sourcePath, targetName, targetPath, copy) {
      const outer = copyItem;
      copyItem = copy;
      try {
        host.clone(sourceName, sourcePath, targetName, targetPath);
      } finally {
        copyItem = outer;
      }
    },
  };

  /** The fields that have messages, where all rules run: they begin without any. */
  let marked;

  const raise = (kind) => (field, message) => {
    marked?.add(field?.fieldName);
    host[kind](field?.fieldName, message);
  };

  const events = {
    raiseError: raise('raiseError'),
    raiseWarning: raise('raiseWarning'),
    raiseClearErrors(field) {
      if (!marked || marked.has(field?.fieldName)) host.raiseClearErrors(field?.fieldName);
    },
  };

  const exceptionHandler = (failure, path, isBaseline) => {
    const description = failure?.stack ? `${failure}\n${failure.stack}` : failure;
    host.warn(
      `Gracefully handled validation rule exception -> path: ${path} isBaseline: ${isBaseline} ex: ${description}`,
    );
  };

  ZVHE.validation = { global: { ruleMode: host.ruleModes(), exceptionHandler }, rules: {}, util, group, events };
  globalThis.ZVHE = ZVHE;
  globalThis.pickListDataManager = { checkColumnData: host.checkColumnData, getPickListData: host.getPickListData };

  const rulesOf = (recordName) => {
    const { rules } = ZVHE.validation;
    return Object.hasOwn(rules, recordName) ? rules[recordName] : undefined;
  };

  return {
    hasRules: (recordName) => !!rulesOf(recordName),
    pickListsOf: (recordName) => rulesOf(recordName)?.pickList,
    initialize() {
      for (const initialize of ZVHE.initializers) initialize();
      ZVHE.initializers.length = 0;
    },
    forget(recordName) {
      delete ZVHE.validation.rules[recordName];
      ZVHE.initializers.length = 0;
    },
    performRules(recordName, mode) {
      known.clear();
      marked = new Set();
      rulesOf(recordName).performRules(mode);
    },
    performFieldRules(recordName, path, isBaseline, isCurrentItemOnly) {
      known.clear();
      marked = undefined;
      rulesOf(recordName).performFieldRules(path, isBaseline, isCurrentItemOnly);
    },
    copyItem() {
      copyItem();
    },
  };
};
