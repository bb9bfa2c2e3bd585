import { type Rule, ruleScript } from './ruleScript.ts';

const needs = (path: string, message: string, type: Rule['type'] = 'String'): Rule => ({
  path,
  type,
  script: `if (!field.hasData()) error(${JSON.stringify(message)});`,
});

const odometer = (path: string): Rule => ({
  path,
  type: 'Integer',
  script: "if (!(field.value() > 0)) error('Enter what the odometer shows');",
});

const present = (path: string, message: string): Rule => ({
  path,
  type: 'Boolean',
  script: `if (!field.value()) warning(${JSON.stringify(message)});`,
});

const reason = (form: string): Rule[] => [
  needs(`${form}ReasonCode`, 'Choose a reason'),
  {
    path: `${form}ReasonNotes`,
    script: "if (field.value().moLength() > 200) error('Write 200 characters at most');",
  },
];

const jobReport: Rule[] = [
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

const logOn: Rule[] = [
  {
    path: 'LogOnVehicle',
    script: `var user = val.util.getRecord('UserRecord');
      if (mode === modes.preFill && user && !field.hasData()) {
        field.copyFrom(ZVHE.util.getString(user, 'UserRecord', 'LastVehicle', false));
      }
      if (!field.hasData()) error('Choose your vehicle');`,
  },
  odometer('LogOnOdometer'),
  present('LogOnFirstAidKit', 'Get a complete first aid kit before you leave'),
  present('LogOnVoltageDetector', 'Test the voltage detector before you use it'),
];

/** The rules of the sample forms as clients get them, by the names of their records. */
export const sampleRules: { [recordName: string]: string } = Object.fromEntries(
  Object.entries({
    JobReport: jobReport,
    ReferRecord: reason('Refer'),
    SuspendRecord: reason('Suspend'),
    UnavailableRecord: reason('Unavailable'),
    LogOnRecord: logOn,
    LogOffRecord: [odometer('LogOffOdometer')],
    TimesheetRecord: timesheet,
    WorkRequest: [needs('ResourceCode', 'Choose who is needed'), needs('WorkRequestType', 'Choose the type of work')],
  }).map(([recordName, rules]) => [recordName, ruleScript(recordName, rules)]),
);
