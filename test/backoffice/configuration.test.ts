/*
 * Checks that the sample configuration of the back office holds together and has what clients rely
 * on, and that the desk can change it and put it back. One download, made after a reset with forms
 * for sign-on, serves as the shared snapshot for all tests here. The tests of the desk change the
 * server and reset it in the same way afterwards, so the snapshot keeps matching it. The others
 * only read the snapshot and compare its parts with each other or with lists of names written out
 * here.
 */
import { afterAll, afterEach, describe, expect, test } from 'vitest';
import { SAMPLE_FORMS } from '../support/sampleForms.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
afterAll(stop);

const headers = { Authorization: `Basic ${btoa('crew1:crew1')}` };
/**
 * Asks with the `DeployID` that a client already has. The server answers 204 without a body if
 * that is the current one, and otherwise sends the whole configuration; '0' stands for having
 * none.
 */
const download = (deployId: string) => fetch(`${origin}/ZVWeb/resources/config/${deployId}/14`, { headers });

// Has to come before the download, since the snapshot must show the same state that the resets
// further down return to.
await desk.resetWithSignOnForms();
const configuration: { obj: string; op: any; value: any }[] = await (await download('0')).json();
/**
 * The name must match exactly, case included. With an unknown name, reading `value` from the
 * result throws and fails the test.
 */
const find = (obj: string) => configuration.find((element) => element.obj === obj)!;
const words = (text: string) => text.trim().split(/\s+/);

test('clients fetch the whole configuration, once', async () => {
  for (const element of configuration) expect(Object.keys(element)).toEqual(['obj', 'op', 'value']);
  expect((await download(find('DeployID').value)).status).toBe(204);
});

describe('the desk', () => {
  // Runs after a failed test too, so a change that was left over can't reach the next one.
  afterEach(() => desk.resetWithSignOnForms());

  test('changes members of an object and keeps the rest, until the reset', async () => {
    const { value } = find('DeployID');
    // Three kinds of change: a plain value is set, null removes the member, and an object is
    // merged, so that `Timesheet` gets a new `RoundingTime` and keeps its other members.
    const changes = { ResumeLogin: true, GpsTimeInterval: null, Timesheet: { RoundingTime: 5 } };
    // The object is called `features` in the configuration: the desk finds it regardless of case.
    await desk.configure('Features', changes);
    await desk.configure('TaskListGroupDir', 'DESC');
    // Asked with the old id, the server now sends everything, because a change gives the
    // configuration a new `DeployID`.
    const changed: typeof configuration = await (await download(value)).json();
    const { GpsTimeInterval, ...features } = find('features').value;
    expect(changed.find(({ obj }) => obj === 'features')!.value).toEqual({
      ...features,
      ResumeLogin: true,
      Timesheet: { ...features.Timesheet, RoundingTime: 5 },
    });
    // Elements are compared as JSON at the same index, so a changed order of objects would show up
    // as well. Besides the two changed objects, only the id may differ.
    expect(
      changed.filter((element, index) => JSON.stringify(element) !== JSON.stringify(configuration[index])),
    ).toEqual([
      { obj: 'DeployID', op: null, value: expect.not.stringMatching(value) },
      expect.objectContaining({ obj: 'features' }),
      { obj: 'TaskListGroupDir', op: null, value: 'DESC' },
    ]);
    await desk.resetWithSignOnForms();
    // The reset brings back the old `DeployID` too: a client that holds it is up to date again and
    // gets 204.
    expect((await download(value)).status).toBe(204);
    // An unknown name is refused, so a misspelt one in a test can't pass unnoticed as a change
    // without effect.
    await expect(desk.configure('feature', changes)).rejects.toThrow('There is no object "feature".');
  });

  test('changes the optional features', async () => {
    const read = async () => (await (await fetch(`${origin}/ServerCore/admin/featuresList`)).json()).Features;
    const features = await read();
    await desk.setFeatures(['WorkHistory']);
    expect(await read()).toEqual(['WorkHistory']);
    await desk.resetWithSignOnForms();
    expect(await read()).toEqual(features);
  });

  test('changes settings of one crew member', async () => {
    // Asks for the deployment at each call, so that the settings after a change or a reset are
    // read and not those of an earlier state.
    const settingsOf = (user: string) => deployment().member(user)!.settings;
    const usual = settingsOf('crew1');
    await desk.setMember('crew1', { TimesheetOption: 1 });
    expect(settingsOf('crew1')).toEqual({ ...usual, TimesheetOption: 1 });
    expect(settingsOf('crew2')).toEqual(usual);
    await expect(desk.setMember('crew1', { Timesheet: 1 })).rejects.toThrow('"Timesheet" is not allowed here.');
    await desk.resetWithSignOnForms();
    expect(settingsOf('crew1')).toEqual(usual);
  });
});

test('every object that clients cannot do without is there', () => {
  const objects = words(`
    DeployID ConfigVersion features recordInfo localizedStrings
    TaskList TaskListOrder TaskListGroupDir TaskListSwitchingOrder SwitchingOrderStepList MapSwitchingStep
    NotReviewedActivitySummary GoodActivitySummary IssueActivitySummary SelfDispatchSummary
    UserModel LogOnModel LogOffModel TaskDetailModel TaskUpdateModel SuspendModel UnavailableModel ReferModel
    HostResponseModel HostRequestModel RepeatingGroupModels SelfDispatchModel TimesheetEntryModel
    WorkHistoryDetailModel`);
  const names = configuration.map(({ obj }) => obj.toLowerCase());
  // The list equals its own set only if no name occurs twice. The names are in lower case here, so
  // two that differ just in case count as duplicates.
  expect(names).toEqual([...new Set(names)]);
  expect(names).toEqual(expect.arrayContaining(objects.map((name) => name.toLowerCase())));
  expect(find('TaskListOrder').op.sort[0]).toHaveProperty('mapping');
});

describe('texts', () => {
  const texts: Record<string, string> = find('localizedStrings').value;

  test('exist for every key that clients have none for', () => {
    const keys = words(`
      About ActivitiesNotYetReviewed ActivitiesReviewedGood ActivitiesReviewedIssue ActivityDetailBarTitle
      ActivityRemoved AddGroup AllDownloadedMsg AttachmentsTitle Available BtnDownloadAll BtnStopDownload ButtonACK
      ButtonActions ButtonApply ButtonCloseView ButtonComplete ButtonDetails ButtonNext ButtonNotYetReviewed
      ButtonPrevious ButtonRemove ButtonResume ButtonReviewedGood ButtonReviewedIssue ButtonSend ButtonSubmit
      ButtonUnlock CannotReadBarcode ChartNotYetReviewed ChartReviewedGood ChartReviewedIssue Clear Completed
      CompletionLabel ConfirmSignOut ConfirmSignOutMsg ConnectedTo day DecreaseValue DiagnosticsMenu
      DownloadCacheError DraftTitle Emergency EmergencyOrders EmergencyText Enroute ETC ETCFieldLabel
      ETCFieldLabelUnit ETCLabel ETCTitle ETCValidationError ExternalViewerError FileTypeError ForcedLogoff Forms
      FormSentLabel Global GPSDenied GpsGetInProgress GpsNotAccurate GpsUnavailable Help HelpMenu Host
      HostRequestEnterGuideMsg hour HREnterGuideMsg IncreaseValue InvalidGroupData JobList kilometer
      LoadingActivityDetails LoadingCurrentOrderDetails LoadingCurrentOrderSummary LoadingMap MainMenu Map
      MaskSyncToOV MenuItemConnectedToDefaultValue mile minute MultiActivityRejectNotes NoCameraAvailable
      NoConfigGuideMsg NoLocation NoMoreToDo NoOrderDetails NoRouteToDst NotConfigured NotesTitle
      NotificationEmergencyOrdersAvailable NotificationNormalText NotificationSwitchingOrderReady OnSite OrderRemoved
      PanelEmergencyErrorAlert PanelEmergencyMessage PanelEmergencyPasswordAlert ProfileMenu Reject RejectRequest
      RequestListTitle RequestTitleBarMsg RequiredField ResponseListTitle ResponseTitleBarMsg ResultGoodValue
      ResultIssueValue ResultLabel ResumeSessionMask Retry Satellite ServerNotAvailableError ShowActivities SignOut
      SignOutMask SignOutWithMessages Steps SubmittedTimeStampText Supervisor SupervisorNotInstalled_Body
      SupervisorNotInstalled_Title Suspend SuspendRequest TaskHasNoLocation TempNotes TempNotesLabel ToolsMenu
      TooManyUnsubmitted Unavailable Unscheduled UnsubmittedUpdateForms UserMenu UserPreference ValidationErrors
      ValidationWarnings ViewMenu`);
    // Keeps the keys whose text is absent or blank, so a failure lists them by name.
    expect(keys.filter((key) => !texts[key]?.trim())).toEqual([]);
  });

  test('take a number or a name where clients have one', () => {
    const filled = words(`
      ActivitiesNotYetReviewed ActivitiesReviewedGood ActivitiesReviewedIssue AttachmentsTitle ChartNotYetReviewed
      ChartReviewedGood ChartReviewedIssue ConnectedTo EmergencyText LoadingActivityDetails
      LoadingCurrentOrderDetails NotesTitle NotificationSwitchingOrderReady PhoneEmergencyText RequestListTitle
      RequestTitleBarMsg ResponseListTitle ResponseTitleBarMsg`);
    // Compared in both directions: a text that lacks its `{0}` fails, and so does one with a `{0}`
    // that isn't in the list above. Both sides are sorted because only the content matters.
    expect(
      Object.keys(texts)
        .filter((key) => texts[key]!.includes('{0}'))
        .sort(),
    ).toEqual(filled.sort());
  });

  test('tell the rows of a menu apart', () => {
    const own = words('JobList UserPreference Unavailable Available Emergency SignOut About Host Help Supervisor');
    const rows = [
      ...own.map((key) => texts[key]),
      ...['Self dispatch', 'Timesheet', 'Send log', 'Emergency Jobs', 'Regular Jobs'],
    ];
    // Two rows with the same text fold into one and make the set smaller than the list.
    expect(new Set(rows).size).toBe(rows.length);
  });
});

/** The fields of a layout by their names. */
const fieldsOf = (model: string): any[] => find(model).value.fields;

// A field counts only under the type it is listed with: `EarliestOnSiteAt` declared as a string
// would be absent from the date fields and fail. Further fields of the type are allowed.
test.each([
  [
    'string',
    `OrderNumber WorkOrderNumber OrderClass OrderCode OrderState CompletedAt JobCode AddressLine1 AddressLine2
    CurrentAssignedMobileUserId PreviousAssignedMobileUserId ActivityNumber ActivityName ActivityType CompletionModel`,
  ],
  ['boolean', 'IsEmergency IsSingleActivity'],
  ['int', 'NumberOfActivities SlrSequenceNumber SequenceNumber'],
  ['float', 'PositionLatitude PositionLongitude'],
  ['date', 'EarliestOnSiteAt LatestOnSiteAt'],
  ['auto', 'OrderAttachment ActivityAttachment'],
])('orders have the %s fields that clients read by name', (type, names) => {
  const ofType = fieldsOf('TaskDetailModel').filter((field) => field.type === type);
  expect(ofType.map((field) => field.name)).toEqual(expect.arrayContaining(words(names)));
});

test('rules reach every field by a name of its own', () => {
  const models = words(`
    TaskDetailModel TaskUpdateModel SuspendModel ReferModel UnavailableModel HostRequestModel HostResponseModel
    LogOnModel LogOffModel UserModel TimesheetEntryModel`);
  // Baseline fields may recur from model to model and are left out. Any other name must be unique
  // across all these models, not just within its own.
  const own = models.flatMap(fieldsOf).filter((field) => !field.isBaseline);
  expect(new Set(own.map((field) => field.name)).size).toBe(own.length);
});

test.each(SAMPLE_FORMS)('what is filled in on the form %s has its place in %s', (form, model) => {
  // Walks nested items and collects names at any depth. An item without a name adds just those
  // below it: `[{ name: 'A' }, { items: [{ name: 'B' }] }]` gives A and B.
  const namesIn = (items: any[]): string[] =>
    items.flatMap((item) => [...(item.name ? [item.name] : []), ...namesIn(item.items ?? [])]);
  const names = namesIn(find(form).value.formPanel);
  // Without names the next check would hold for any model, as every list contains an empty one.
  expect(names.length).toBeGreaterThan(1);
  expect(fieldsOf(model).map((field) => field.name)).toEqual(expect.arrayContaining(names));
});

test('lists and details show fields that orders and responses have', () => {
  const templates = configuration.filter(({ obj }) =>
    /^(TaskList|SwitchingOrder|MapSwitching)|Summary$|_Detail$/.test(obj),
  );
  // The items of groups have fields of their own.
  const ofOrders = (name: string, value: unknown) => (name === 'repeatingGroup' ? undefined : value);
  // The replacer drops the `repeatingGroup` members from the text. The pattern then finds fields
  // in both notations of a template: `{JobCode}` and `values.JobCode` before a closing bracket
  // both give JobCode.
  const shown = JSON.stringify(templates, ofOrders).matchAll(/(?:\{|values\.)(\w+)[})]/g);
  const names = new Set([...shown].map(([, name]) => name));
  // Guards against a pattern that no longer finds the templates' fields, which would leave nothing
  // to compare below.
  expect(names.size).toBeGreaterThan(20);
  const fields = ['TaskDetailModel', 'HostResponseModel'].flatMap(fieldsOf);
  // `stepSequenceNumber` is accepted in templates although it needs no field in either model.
  const known = [...fields.map((field) => field.name), 'stepSequenceNumber'];
  expect([...names].filter((name) => !known.includes(name))).toEqual([]);
});
