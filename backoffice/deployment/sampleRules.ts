/*
 * Describes what the sample forms check and fill in, and turns it into the scripts that clients
 * download. The scripts inside the rules are text and run only on the client, within the functions
 * that `ruleScript` puts around them; this is also where `modes` and `val` come from. Many rules
 * share a pattern: in `preFill` they take a value from another record, and in `postFill` they
 * write the entered one back. When the module loads, `sampleRules` builds one text for each
 * record. The rules of a record run in the order of their array.
 */
import { substationCheckRules } from './configuration/substationCheck.ts';
import { type Rule, ruleScript } from './ruleScript.ts';

/**
 * `JSON.stringify` turns the message into a complete literal, so quotation marks in it can't end
 * the string early. For a repeating group or a baseline field, callers spread the result and add
 * `group` or `isBaseline`.
 */
const needs = (path: string, message: string, type: Rule['type'] = 'String'): Rule => ({
  path,
  type,
  script: `if (!field.hasData()) error(${JSON.stringify(message)});`,
});

/**
 * The comparison is negated on purpose: undefined or NaN is not greater than 0 and so raises the
 * error, which `<= 0` would let pass. Zero is refused as well.
 */
const odometer = (path: string): Rule => ({
  path,
  type: 'Integer',
  script: "if (!(field.value() > 0)) error('Enter what the odometer shows');",
});

/**
 * Unlike `needs`, this also speaks up when the answer is a clear no. It gives a warning, not an
 * error.
 */
const present = (path: string, message: string): Rule => ({
  path,
  type: 'Boolean',
  script: `if (!field.value()) warning(${JSON.stringify(message)});`,
});

/**
 * The prefix makes the paths: `Unavailable` gives `UnavailableReasonCode` and
 * `UnavailableReasonNotes`. Notes may be empty; 200 characters are accepted, 201 are not.
 */
const reason = (form: string): Rule[] => [
  needs(`${form}ReasonCode`, 'Choose a reason'),
  {
    path: `${form}ReasonNotes`,
    script: "if (field.hasData() && field.value().moLength() > 200) error('Write 200 characters at most');",
  },
];

/**
 * Spaces at the ends don't count, so "No time" with blanks around it has 7 characters and is
 * refused, while 10 are enough. Empty notes raise nothing, and neither does a form that is just
 * being opened.
 */
const refer: Rule = {
  path: 'ReferReasonNotes',
  script: `if (mode !== modes.preFill && field.hasData() && field.value().moTrim().moLength() < 10) {
      error('Say what the next crew needs to know');
    }`,
};

/**
 * The code must be the one in `PICKLIST_SUSPEND_REASON`.
 */
const suspend: Rule = {
  path: 'SuspendReasonCode',
  script: "if (field.value() === 'CUSTOMER') warning('Leave a card with a number to call');",
};

/**
 * Checked only in `postFill`, so that the crew doesn't meet an error while the box is still
 * waiting to be ticked.
 */
const siteSafety: Rule[] = [
  {
    path: 'SafetyIsSecured',
    type: 'Boolean',
    script: "if (mode === modes.postFill && !field.value()) error('Secure the site before you begin');",
  },
];

/**
 * A lower reading is doubtful but allowed: after 5120, an entry of 5100 gives a warning and still
 * becomes the last reading. The comparison has to come before `copyFrom`, or the entry would be
 * compared with itself. `last` is the field and not its value, so a last reading of 0 counts too.
 * The access notes travel both ways: from the order into an empty field at the start, and back at
 * the end if they differ.
 */
const meterReading: Rule[] = [
  {
    path: 'MeterReadingValue',
    type: 'Integer',
    script: `var last = of('Meter', 'LastReading', 'Integer');
      if (!field.hasData()) error('Enter what the meter shows');
      else if (last) {
        if (field.value() < last.value()) warning('The last reading was higher');
        if (mode === modes.postFill) last.copyFrom(field);
      }`,
  },
  {
    path: 'MeterAccessNotes',
    script: `var access = of('OrderRecord', 'AccessNotes', 'String');
      if (access && mode === modes.preFill && !field.hasData()) field.copyFrom(access);
      if (access && mode === modes.postFill && field.value() !== access.value()) access.copyFrom(field);`,
  },
];

/**
 * The notes on safety are taken over only once that form was submitted, and never over notes that
 * are already there. The time of finishing is filled in before it is checked, so a newly opened
 * form starts with the current time instead of an error. A supply that is off gives a warning, an
 * unsafe site an error, both only in `postFill`. The rules with a group run once for each
 * material: a quantity of 0 is an error, 50 passes, and 51 gives a warning.
 */
const jobReport: Rule[] = [
  {
    path: 'WorkDoneNotes',
    script: `var safety = of('SiteSafety', 'SafetyNotes', 'String');
      if (mode === modes.preFill && val.util.wasRecordSubmitted('SiteSafety') && safety && !field.hasData()) {
        field.copyFrom(safety);
      }`,
  },
  needs('WorkDoneCode', 'Choose what was done'),
  {
    path: 'WorkFinishedAt',
    type: 'DateTime',
    script: `if (mode === modes.preFill && !field.hasData()) field.setValue(val.util.currentDateTime());
      if (!field.hasData()) error('Enter when the work was finished');
      else if (field.value() > new Date()) error('This time is still to come');`,
  },
  {
    path: 'IsSupplyOn',
    type: 'Boolean',
    script: "if (mode === modes.postFill && !field.value()) warning('The supply is still off');",
  },
  {
    path: 'IsSiteSafe',
    type: 'Boolean',
    script: "if (mode === modes.postFill && !field.value()) error('Make the site safe before you send the report');",
  },
  { ...needs('Materials.MaterialCode', 'Choose a material'), group: 'Materials' },
  {
    path: 'Materials.MaterialQuantity',
    type: 'Integer',
    group: 'Materials',
    script: `if (!(field.value() >= 1)) error('Enter how many');
      else if (field.value() > 50) warning('That is a lot');`,
  },
];

/** The host wants to know a current. What else it is to see, `forHost` fills in. */
const current = (path: string, forHost = ''): Rule => ({
  path,
  type: 'Integer',
  script: `if (!(field.value() > 0)) error('Enter how many amperes');
      if (mode === modes.hostValidateRequest) { ${forHost} }`,
});

/** Shows in the form what the host has found. */
const finding = (path: string): Rule => ({
  path,
  script: "if (mode === modes.hostValidateResponse) field.copyFrom(of('LoadFinding', 'LoadFindingText', 'String'));",
});

/**
 * The current goes into `LoadCheck` when the host is asked, and the text of `LoadFinding` comes
 * back into `PumpFinding` with the response. `LoadCheck` has to exist in the first of these modes,
 * since the script uses its field without asking.
 */
const heatPump: Rule[] = [
  needs('PumpModel', 'Enter the model'),
  current('PumpCurrent', "of('LoadCheck', 'LoadCurrent', 'Integer').copyFrom(field);"),
  finding('PumpFinding'),
];

/**
 * The rule of the main fuse sends both values, because it runs once for the form. The rule of the
 * circuits runs for each of them and so only checks. With a fuse of 63 A and circuits of 16, 20
 * and 32 A, `LoadCheck` gets 63 and 68; `validate` in the sample host goes by the larger one.
 */
const connection: Rule[] = [
  current(
    'MainFuse',
    `of('LoadCheck', 'LoadFuse', 'Integer').copyFrom(field);
        of('LoadCheck', 'LoadCurrent', 'Integer').setValue(get('Circuits.CircuitCurrent', 'Integer').sum());`,
  ),
  { ...current('Circuits.CircuitCurrent'), group: 'Circuits' },
  finding('ConnectionFinding'),
];

/**
 * The depth is computed from the height and follows its changes through `alsoOn`: 9 m gives 9 / 10
 * + 0.6 = 1.5 m, and without a height it is emptied. Heights from 5 to 20 m pass without remark. A
 * crossarm may sit exactly at the top of the pole, but not above it. Its date is filled in
 * whenever it is empty, in any mode, so a crossarm added later gets one too. Rules for
 * `Crossarms.Insulators` run in two nested loops: two crossarms with three entries each make six
 * runs.
 */
const poleCheck: Rule[] = [
  {
    path: 'Pole.Height',
    type: 'Decimal',
    script: `if (!field.hasData()) error('Enter the height of the pole');
      else if (field.value() < 5) error('No pole is lower than 5 m');
      else if (field.value() > 20) warning('This is unusually high');
      var known = of('Inspection', 'PoleHeight', 'Decimal');
      if (known && mode === modes.postFill) known.copyFrom(field);`,
  },
  {
    path: 'Pole.Depth',
    type: 'Decimal',
    alsoOn: ['Pole.Height'],
    script: `var height = get('Pole.Height', 'Decimal');
      field.setValue(height.hasData() ? (height.value() / 10 + 0.6).moRound(1) : null);`,
  },
  {
    path: 'Pole.Tag',
    script: `if (!field.hasData()) error('Scan or type the tag of the pole');
      var last = of('OrderRecord', 'LastPoleChecked', 'String');
      if (last && mode === modes.postFill) last.copyFrom(field);`,
  },
  {
    path: 'Check.DoneAt',
    type: 'DateTime',
    script: `if (mode === modes.preFill && !field.hasData()) field.setValue(val.util.currentDateTime());
      if (!field.hasData()) error('Enter when the pole was checked');
      else if (field.value() > new Date()) error('This time is still to come');`,
  },
  {
    path: 'Defect.Code',
    alsoOn: ['Defect.Class'],
    script: "if (get('Defect.Class', 'String').hasData() && !field.hasData()) error('Choose the defect');",
  },
  {
    path: 'Defect.RepairBy',
    type: 'Date',
    alsoOn: ['Defect.Code'],
    script:
      "if (get('Defect.Code', 'String').hasData() && !field.hasData()) warning('Say by when it must be repaired');",
  },
  {
    path: 'Crossarms.Height',
    type: 'Decimal',
    group: 'Crossarms',
    alsoOn: ['Pole.Height'],
    script: `var height = get('Pole.Height', 'Decimal');
      if (!field.hasData()) error('Enter the height of the crossarm');
      else if (height.hasData() && field.value() > height.value()) error('The pole is not that high');`,
  },
  {
    path: 'Crossarms.DefectCode',
    group: 'Crossarms',
    alsoOn: ['Crossarms.DefectClass'],
    script: "if (get('Crossarms.DefectClass', 'String').hasData() && !field.hasData()) error('Choose the defect');",
  },
  {
    path: 'Crossarms.CheckedOn',
    type: 'Date',
    group: 'Crossarms',
    script: 'if (!field.hasData()) field.setValue(val.util.currentDate());',
  },
  { ...needs('Crossarms.Insulators.Type', 'Choose the type'), group: 'Crossarms.Insulators' },
  {
    path: 'Crossarms.Insulators.Quantity',
    type: 'Integer',
    group: 'Crossarms.Insulators',
    script: `if (!(field.value() >= 1)) error('Enter how many');
      else if (field.value() > 6) warning('That is a lot for one crossarm');`,
  },
];

/**
 * These fields are the product's own, so each `get` needs true as its third argument. The duration
 * is kept in minutes: from 8:00 to 9:30 are 5400 seconds, which gives 90. If the end lies before
 * the start, the duration stays as it was. The early `return` is possible because `ruleScript`
 * places the text inside a function.
 */
const timesheet: Rule[] = [
  { ...needs('TimeEntryType', 'Choose a type'), isBaseline: true },
  {
    path: 'RoundedEndDateTime',
    type: 'DateTime',
    isBaseline: true,
    alsoOn: ['RoundedStartDateTime'],
    script: `var start = get('RoundedStartDateTime', 'DateTime', true);
      if (!start.hasData() || !field.hasData()) return;
      var seconds = start.value().moDTSecondsBetween(field.value());
      if (seconds < 0) error('The end lies before the start');
      else get('TimeEntryDuration', 'Integer', true).setValue((seconds / 60).moRound(0));`,
  },
];

/**
 * The last vehicle is offered before the check for an empty field, so a crew that keeps its
 * vehicle sees no error. It is remembered only in `postFill` and only when the field is filled, so
 * an empty choice can't replace it.
 */
const logOn: Rule[] = [
  {
    path: 'LogOnVehicle',
    script: `var last = of('UserRecord', 'LastVehicle', 'String');
      if (last && mode === modes.preFill && !field.hasData()) field.copyFrom(last);
      if (!field.hasData()) error('Choose your vehicle');
      else if (last && mode === modes.postFill) last.copyFrom(field);`,
  },
  odometer('LogOnOdometer'),
  present('LogOnFirstAidKit', 'Get a complete first aid kit before you leave'),
  present('LogOnVoltageDetector', 'Test the voltage detector before you use it'),
];

/**
 * Defects are optional; entering some only brings up the reminder about the keys.
 */
const logOff: Rule[] = [
  odometer('LogOffOdometer'),
  { path: 'LogOffDefects', script: "if (field.hasData()) warning('Leave the keys at the garage');" },
];

/**
 * The negated comparison also catches a quantity that is undefined or NaN; 1 is the least that
 * passes.
 */
const partRequest: Rule[] = [
  needs('PartNumber', 'Enter the number of the part'),
  { path: 'PartQuantity', type: 'Integer', script: "if (!(field.value() >= 1)) error('Enter how many');" },
];

/** The rules of the sample forms as clients get them, by the names of their records. */
export const sampleRules: { [recordName: string]: string } = Object.fromEntries(
  Object.entries({
    JobReport: jobReport,
    SiteSafety: siteSafety,
    MeterReading: meterReading,
    FollowUp: [{ ...needs('FollowUp.ResourceCode', 'Choose who is needed'), isBaseline: true }],
    PoleCheck: poleCheck,
    HeatPump: heatPump,
    Connection: connection,
    SubstationCheck: substationCheckRules,
    ReferRecord: [...reason('Refer'), refer],
    SuspendRecord: [...reason('Suspend'), suspend],
    UnavailableRecord: reason('Unavailable'),
    LogOnRecord: logOn,
    LogOffRecord: logOff,
    TimesheetRecord: timesheet,
    WorkRequest: [needs('ResourceCode', 'Choose who is needed'), needs('WorkRequestType', 'Choose the type of work')],
    PartRequest: partRequest,
  }).map(([recordName, rules]) => [recordName, ruleScript(recordName, rules)]),
);
