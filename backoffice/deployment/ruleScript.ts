/** What a deployment wants to be checked or filled in, at one field of a form. */
export interface Rule {
  /** Where the field stands in the form's record. */
  path: string;
  type?: 'String' | 'Integer' | 'Decimal' | 'Boolean' | 'Date' | 'Time' | 'DateTime';
  /** The field is one of the product's own layout. */
  isBaseline?: boolean;
  /** The repeating group that the field belongs to. Each step of the path is a group. */
  group?: string;
  /** Other fields whose changes make the rule run again. */
  alsoOn?: string[];
  /**
   * Statements of JavaScript. They know `field`, `mode`, `get(path, type)`, `error(text)`, `warning(text)`, and
   * `of(record, path, type)`: a field of another record, undefined where there is no such record now.
   */
  script: string;
}

/** The rules of a form as the text that clients download: plain JavaScript that registers itself under the record's name. */
export function ruleScript(recordName: string, rules: Rule[], pickList: string[] = []): string {
  const entries = rules.map(
    ({ path, type = 'String', isBaseline = false, group = '', alsoOn = [], script }) => `{
    fields: ${JSON.stringify([path, ...alsoOn])}, group: ${JSON.stringify(group)}, isBaseline: ${isBaseline},
    run: function (mode) {
      var field = get(${JSON.stringify(path)}, '${type}', ${isBaseline});
      function error(text) { val.events.raiseError(field, text); }
      function warning(text) { val.events.raiseWarning(field, text); }
      val.events.raiseClearErrors(field);
      ${script}
    }
  }`,
  );
  return `(function () {
  var NAME = ${JSON.stringify(recordName)}, val = ZVHE.validation, modes = val.global.ruleMode;
  function get(path, type, isBaseline) {
    return ZVHE.util['get' + type](val.util.getRecord(NAME), NAME, path, !!isBaseline);
  }
  function of(name, path, type) {
    var record = val.util.getRecord(name);
    return record && ZVHE.util['get' + type](record, name, path, false);
  }
  function runOne(rule, mode) {
    try { rule.run(mode); } catch (ex) { val.global.exceptionHandler(ex, rule.fields[0], rule.isBaseline); }
  }
  function runForItems(groups, depth, rule, mode) {
    if (depth > groups.length) { runOne(rule, mode); return; }
    var group = groups.slice(0, depth).join('.'), count = val.group.getCount(NAME, group);
    val.group.startLoop(NAME, group);
    for (var i = 0; i < count; i++) {
      runForItems(groups, depth + 1, rule, mode);
      val.group.incrementLoop(NAME, group);
    }
  }
  function run(rule, mode, currentItemOnly) {
    if (!rule.group || currentItemOnly) runOne(rule, mode);
    else runForItems(rule.group.split('.'), 1, rule, mode);
  }
  var rules = [${entries.join(', ')}];
  val.rules[NAME] = {
    pickList: ${JSON.stringify(pickList)},
    performRules: function (mode) { rules.forEach(function (rule) { run(rule, mode, false); }); },
    performFieldRules: function (path, isBaseline, currentItemOnly) {
      var field = isBaseline ? path : path.slice(NAME.length + 1);
      rules.forEach(function (rule) {
        if (rule.fields.indexOf(field) >= 0) { run(rule, modes.normal, currentItemOnly); }
      });
    }
  };
}());
`;
}
