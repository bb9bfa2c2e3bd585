/*
 * Runs the validation rules of a sample deployment end to end: they are downloaded from a test
 * desk, stored on the device, loaded into the engine and applied to records. Hooks sign in and
 * load the configuration once, then reset the desk and the host address before each test. The
 * tests in the describe block share one download and judge the rules by the values and findings
 * left on a record. Those after it disturb the desk, the device or the address, and compare the
 * outcome, the stored scripts, the loaded rules or the log.
 */
import { getStore } from 'Mobile/store/getStore';
import { FileUtil } from 'Morlan/common/FileUtil';
import { Engine } from 'Morlan/common/validation/Engine';
import { clearValidationRulesCache, ruleFolder } from 'Morlan/common/validation/ruleFolder';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { text } from 'Morlan/mobile/common/Localization';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { cacheAllValidation, synchronizeValidation } from 'Morlan/mobile/logic/ValidationDownload';
import { RecordType } from 'framework/data/RecordType';
import { device } from 'platform/Device';
import { FileFailure, files } from 'platform/Files';
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { configure, desk, downloadConfiguration } from '../configuration/sample';
import { outcome } from '../support/outcome';
import { expectError, lines } from '../support/setup';
import { findings } from './support';

/**
 * Has to stay in alphabetical order: the names read from the device are sorted and then compared
 * with this list position by position.
 */
const FORMS = [
  'Connection',
  'FollowUp',
  'HeatPump',
  'JobReport',
  'LogOffRecord',
  'LogOnRecord',
  'MeterReading',
  'PartRequest',
  'PoleCheck',
  'ReferRecord',
  'SiteSafety',
  'SubstationCheck',
  'SuspendRecord',
  'TimesheetRecord',
  'UnavailableRecord',
  'WorkRequest',
];

/** The names of the scripts on the device. */
const scripts = async () => [...(await ruleFolder.readTexts()).keys()].sort();

// Runs once, ahead of the hook inside the describe block. The sign-in is saved before the
// configuration is downloaded, and the configuration is in place before loadConfigs runs.
beforeAll(async () => {
  FileUtil.start();
  await device.start();
  Comm.saveAuthentication({ Authorization: `Basic ${btoa('crew1:crew1')}` });
  configure(await downloadConfiguration());
  loadConfigs();
});

// Points back to the host that served the page, so an address set by one test does not reach the
// next.
beforeEach(async () => {
  await desk.reset();
  setHostUrl(location.hostname, location.port, 'http');
});

describe('the rules of the sample deployment', () => {
  beforeAll(async () => {
    // A beforeAll hook runs ahead of the first beforeEach, so the address must be set here as well
    // before the rules can be downloaded.
    setHostUrl(location.hostname, location.port, 'http');
    await synchronizeValidation();
  });

  // Creates a record of the given model, runs the rules filed under recordName on it and hands it
  // back, so that a test can read both the values the rules filled in and their findings. The
  // model and the rule name are separate because several forms share TaskUpdateModel.
  const open = (type: string, recordName: string, values: object, event = 'Open', related = {}) => {
    const record = RecordType.find(`Mobile.model.${type}`)!.create(values);
    Engine.validateRecord(record, recordName, event, related);
    return record;
  };

  test('check and fill in a job report, with all materials in it', () => {
    // The first item has a code but a quantity of 60, which earns the warning; the second has a
    // quantity but no code, which earns the error. Findings list errors ahead of warnings,
    // whatever the order of the items.
    const Materials = [{ MaterialCode: 'FUSE', MaterialQuantity: 60 }, { MaterialQuantity: 1 }];
    const report = open('TaskUpdateModel', 'JobReport', { WorkDoneCode: 'REPAIR', IsSupplyOn: true, Materials });
    expect(report.data.WorkFinishedAt).toBeInstanceOf(Date);
    const ofMaterials = ['Materials[1].MaterialCode error: Choose a material'];
    const warning = 'Materials[0].MaterialQuantity warning: That is a lot';
    expect(findings(report)).toEqual([...ofMaterials, warning]);
    // Emptying the field and validating just that field adds its error, while the findings on the
    // materials stay as they were.
    report.set({ WorkDoneCode: '' });
    Engine.validateField(report, 'WorkDoneCode');
    expect(findings(report)).toEqual([...ofMaterials, 'WorkDoneCode error: Choose what was done', warning]);
  });

  test('go through all items of a pole check, and of the groups in them', () => {
    // The first insulator lacks a type and the second has a quantity of 9, so each brings one
    // finding from a group inside a group.
    const Insulators = [{ Quantity: 3 }, { Type: 'PIN', Quantity: 9 }];
    // With F1 at 12.5, the height of 11 passes and the 14 is too high. The first item also names a
    // defect class without a code, which is an error of its own.
    const G1 = [
      { Height: 11, DefectClass: 'STRUCTURE' },
      { Height: 14, Insulators },
    ];
    const check = open('TaskUpdateModel', 'PoleCheck', { F1: 12.5, F3: 'TB-0118', G1 });
    expect(check.data).toMatchObject({ F2: 1.9, F6: expect.any(Date) });
    expect(findings(check)).toEqual([
      'G1[1].Height error: The pole is not that high',
      'G1[0].DefectCode error: Choose the defect',
      'G1[1].Insulators[0].Type error: Choose the type',
      'G1[1].Insulators[1].Quantity warning: That is a lot for one crossarm',
    ]);
  });

  test('work out how long a time entry is', () => {
    // Months count from 0 in a Date, so 4 is May. From 8:00 to 9:30 makes the 90 minutes expected
    // below.
    const [start, end] = [new Date(2026, 4, 13, 8), new Date(2026, 4, 13, 9, 30)];
    const entry = open('TimesheetEntryModel', 'TimesheetRecord', {
      TimeEntryType: 'JOB',
      RoundedStartDateTime: start,
      RoundedEndDateTime: end,
    });
    expect([findings(entry), entry.data.TimeEntryDuration]).toEqual([[], 90]);
    // The start moves to 10:00, past the end at 9:30. The edited field is the start, yet the error
    // is placed on the end.
    entry.set({ RoundedStartDateTime: new Date(2026, 4, 13, 10) });
    Engine.validateField(entry, 'RoundedStartDateTime');
    expect(findings(entry)).toEqual(['RoundedEndDateTime error: The end lies before the start']);
  });

  test('write what a meter shows into its order, and take a job report’s notes from the form before it', () => {
    const order = RecordType.find('Mobile.model.TaskDetailModel')!.create({ LastReading: 500, AccessNotes: 'Ring' });
    // One record plays both the order and the meter, so whatever the rules write to either of them
    // shows up in order.data.
    const related = { OrderRecord: order, Meter: order };
    const reading = open('TaskUpdateModel', 'MeterReading', { MeterReadingValue: 499 }, 'Open', related);
    expect(reading.data.MeterAccessNotes).toBe('Ring');
    expect(findings(reading)).toEqual(['MeterReadingValue warning: The last reading was higher']);
    // 501 is above the last reading of 500, so the warning for 499 goes away. On Submit the
    // reading and the notes are written back to the order, the reverse of Open, which took the
    // notes from it.
    reading.set({ MeterReadingValue: 501, MeterAccessNotes: 'Knock' });
    Engine.validateRecord(reading, 'MeterReading', 'Submit', related);
    expect([findings(reading), order.data]).toEqual([
      [],
      expect.objectContaining({ LastReading: 501, AccessNotes: 'Knock' }),
    ]);

    const ids = { OrderNumber: '1', ActivityNumber: '0001' };
    const SiteSafety = RecordType.find('Mobile.model.TaskUpdateModel')!.create({ ...ids, SafetyNotes: 'Open trench' });
    // Opens a new job report at each call, so the two results differ only by what the store holds
    // at that moment.
    const notes = () => open('TaskUpdateModel', 'JobReport', ids, 'Open', { SiteSafety }).data.WorkDoneNotes;
    const before = notes();
    // Passing the SiteSafety record is not enough: its notes are taken over once the store has a
    // submitted SiteSafety form for the same order and activity. Before that the notes stay null.
    getStore('SubmittedUpdateStore').add({
      ...ids,
      FormName: 'SiteSafety',
      SubmittedData: [{ TimeStamp: new Date(), FormId: '1' }],
    });
    expect([before, notes()]).toEqual([null, 'Open trench']);
  });

  test('ask for follow-up work until somebody is chosen', () => {
    const followUp = open('TaskUpdateModel', 'FollowUp', {});
    const before = findings(followUp);
    followUp.set({ ResourceCode: 'TREE' });
    Engine.validateField(followUp, 'ResourceCode');
    expect([before, findings(followUp)]).toEqual([['ResourceCode error: Choose who is needed'], []]);
  });

  test('want good notes of who refers an order, and warn who suspends one', () => {
    // A note is present here, but one as short as this does not satisfy the rule on Submit.
    const refer = { ReferReasonCode: 'SKILL', ReferReasonNotes: 'No.' };
    expect(findings(open('ReferModel', 'ReferRecord', refer, 'Submit'))).toEqual([
      'ReferReasonNotes error: Say what the next crew needs to know',
    ]);
    const suspend = { SuspendReasonCode: 'CUSTOMER' };
    expect(findings(open('SuspendModel', 'SuspendRecord', suspend, 'Submit'))).toEqual([
      'SuspendReasonCode warning: Leave a card with a number to call',
    ]);
  });

  test('take over the vehicle of the last day', () => {
    const UserRecord = RecordType.find('Mobile.model.UserModel')!.create({ LastVehicle: 'VAN-02' });
    const logOn = open('LogOnModel', 'LogOnRecord', { LogOnOdometer: 5 }, 'Open', { UserRecord });
    // Only the kind of the first finding is compared, not its wording.
    expect([logOn.data.LogOnVehicle, findings(logOn)[0]]).toEqual(['VAN-02', expect.stringMatching('warning')]);
  });
});

test('a package that is none, or a failed download, leaves the rules on the device as they are', async () => {
  await synchronizeValidation();
  // The first fault is a successful answer whose body is not a package, the second a plain server
  // error. Both must end in the same message for the crew.
  for (const fault of [{ status: 200, body: 'no package' }, { status: 500 }]) {
    expectError('synchronizeValidation - error');
    await desk.fault({ path: '/ZVWeb/resources/config/validation', ...fault });
    expect(await outcome(synchronizeValidation())).toBe(text('ValidationDownloadError'));
  }
  expect(await scripts()).toEqual(FORMS.map((name) => `${name}.js`));
  // The scripts from the first download must still load, not just be listed.
  expect(await outcome(cacheAllValidation())).toBe('done');
});

test('rules that changed arrive though the browser could have kept those from before', async () => {
  // Both downloads of the loop are answered as cacheable, so a reused answer would give OLD again
  // in the second round.
  await desk.fault({ path: '/ZVWeb/resources/config/validation', cacheable: true, times: 2 });
  for (const list of ['OLD', 'NEW']) {
    await desk.setRules('NewForm', `ZVHE.validation.rules.NewForm = { pickList: ['${list}'] };`);
    await synchronizeValidation();
    expect(Engine.pickListsOf('NewForm')).toEqual([list]);
  }
});

test('without room for new rules a sign-in goes on with those from before, but not without any', async () => {
  expectError('synchronizeValidation - error');
  expectError('cacheAllValidation - error');
  await synchronizeValidation();
  // Changes the package, so that there is something new to store when writing starts to fail.
  // NewForm must then be missing from the scripts on the device.
  await desk.setRules('NewForm', '');
  const write = vi.spyOn(files, 'write').mockRejectedValue(new FileFailure('QUOTA_EXCEEDED_ERR', 'full'));
  expect(await outcome(synchronizeValidation())).toBe('done');
  expect(await scripts()).toEqual(FORMS.map((name) => `${name}.js`));
  // With the folder emptied there is nothing to fall back on, so the same failed write now ends
  // the sign-in.
  await clearValidationRulesCache();
  expect(await outcome(synchronizeValidation())).toBe(text('ValidationDownloadError'));
  // Puts the real write back, since the tests that follow store scripts again.
  write.mockRestore();
});

test('a script that fails ends the loading, and so does a folder without rules', async () => {
  expectError('Error while requesting validation rule for Broken: SyntaxError');
  expectError('cacheAllValidation - error');
  await desk.setRules('Broken', 'var = 1');
  expect(await outcome(synchronizeValidation())).toBe(text('ValidationDownloadError'));
  // Empties the folder, so the next call fails for want of rules and no longer because of the
  // broken script.
  expect(await clearValidationRulesCache()).toBe(true);
  expect(await outcome(cacheAllValidation())).toBe(text('ValidationDownloadError'));
});

test('rules that anybody on the way could have changed are not even asked for', async () => {
  expectError('Scripts are taken by https only');
  // Plain http is accepted for the page's own host in the other tests, but not for this one. The
  // log must show no download, which proves that the refusal comes before the request.
  setHostUrl('server', '80', 'http');
  expect(await outcome(synchronizeValidation())).toBe(text('ValidationDownloadError'));
  expect(lines.some(({ message }) => message.includes('downloaded'))).toBe(false);
});
