/*
 * Checks the markup and panels that are built from configured templates: rows of orders,
 * activities, attachments and work history, and forms with their substitutes. Most tests configure
 * a few objects, generate markup for a row and turn it into elements with `draw`, so they compare
 * what a page would show. The two tests of the task list work with a real list, one with the
 * downloaded configuration and the orders of the back office, the other with two rows. `configure`
 * replaces the stores, so a store has to be fetched after it.
 */
import { getStore } from 'Mobile/store/getStore';
import { TaskDetailViewStore } from 'Mobile/store/TaskDetailViewStore';
import { AttachmentManager, type AttachmentState } from 'Morlan/common/attachment/AttachmentManager';
import { devicePatterns } from 'Morlan/common/devicePatterns';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { Task } from 'Morlan/mobile/logic/Task';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';
import {
  genActivitySummaryBtns,
  genGoodActivitySummarySysFields as good,
  genIssueActivitySummarySysFields as issue,
} from 'Morlan/ux/configured/activitySummary';
import { genAttachmentsItemTpl, generateWorkHistorySummaryTpl } from 'Morlan/ux/configured/listRows';
import { genDetailPanelConfigWithMsg, generateUpdateFormPanelConfig } from 'Morlan/ux/configured/panels';
import {
  configureTaskList,
  getTemplateForActivityMap,
  getTemplateForSelfDispatch,
  getTemplateForTask,
  getTemplateForTaskMap,
  templateOf,
} from 'Morlan/ux/configured/templates';
import { Store } from 'framework/data/Store';
import { create, type ItemConfig } from 'framework/ui/factory';
import 'framework/ui/kinds';
import { Localization } from 'Morlan/mobile/common/Localization';
import { RecordType } from 'framework/data/RecordType';
import { List } from 'framework/ui/List';
import type { Markup } from 'framework/ui/markup';
import { files } from 'platform/Files';
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';
import { configure, desk, downloadConfiguration } from './sample';

/** The markup as a page has it. */
function draw(markup: Markup): HTMLElement {
  // The element stays outside the document, which is enough to parse markup and read its text.
  // Escaped characters come back as they were, so a value that wasn't escaped would show as
  // missing text.
  const element = document.createElement('div');
  element.innerHTML = markup.source;
  return element;
}

/**
 * Runs of white space become one blank, so line breaks and indentation in the templates don't
 * matter.
 */
const textOf = (markup: Markup) => draw(markup).textContent!.replace(/\s+/g, ' ').trim();

let configuration: any[];

beforeAll(async () => {
  await desk.reset(5);
  configuration = await downloadConfiguration();
  configure(configuration);
  // The texts stay loaded when later tests call `configure({})`, so this is needed just once.
  loadLocalizedStrings();
});

describe('a template', () => {
  const UTILITIES = 'Morlan.mobile.common.Utilities';
  const row = {
    Text: '<b>"&\'<br>',
    Zero: 0,
    No: false,
    None: null,
    Day: new Date(2026, 4, 14, 8, 5),
    CurrentAssignedMobileUserId: '<i>',
  };

  // Values are escaped exactly once, with or without `htmlEncode`. Zero and false are drawn, while
  // null and missing fields leave nothing. An expression is not run as code: the last row shows
  // that calls and accesses it doesn't support draw nothing, even `alert(1)`. The checkbox icon is
  // markup and must not be escaped, but the user id is a value and must be.
  test.each([
    ['{Text}', '&lt;b&gt;&quot;&amp;&#39;&lt;br&gt;'],
    ['{Text:htmlEncode}', '&lt;b&gt;&quot;&amp;&#39;&lt;br&gt;'],
    ['<p title="{Zero}">{No} {None}{Missing}</p>', '<p title="0">false </p>'],
    ['{Day}', '5/14/26 8:05 AM'],
    [`{[${UTILITIES}.getAssignedOrPreviousAssignedMobileUserId(values)]}`, '&lt;i&gt;'],
    [`{[${UTILITIES}.updateCheckboxIcon(values.No)]}`, '<div class="m-boolean-false"></div>'],
    [`{[${UTILITIES}.updateCheckboxIcon('TRUE')]}`, '<div class="m-boolean-true"></div>'],
    [`{[${UTILITIES}.updateStateIcon(values)]}.`, '.'],
    [`{[${UTILITIES}.getHostUrl()]}{[alert(1)]}{[values.Text]}{[Morlan.mobile.logic.Step.loadSteps(values)]}`, ''],
  ])('%s draws %s', (text, expected) => {
    // Fixes the pattern for dates, so the result doesn't depend on the device. Nothing here puts
    // it back, and later tests expect dates in this pattern.
    devicePatterns._datePattern = 'n/j/y';
    expect(templateOf(text)(row).source).toBe(expected);
  });
});

describe('an order', () => {
  // The two rows differ in `OrderClass` alone, and that chooses between the templates for orders
  // and those for switching.
  const order = { OrderNumber: '17', WorkOrderNumber: 'W1', OrderClass: '1' } as any;
  const step = { ...order, OrderClass: '3' };

  test('is drawn by the template of its kind, in lists and on the map', () => {
    configure({
      TaskListOrder: 'order {OrderNumber}',
      TaskListSwitchingOrder: 'switching {WorkOrderNumber}',
      MapSwitchingStep: 'step {OrderNumber}',
    });
    // No map template is configured for the plain order, so its map entry falls back to the
    // template of the list. The step has one of its own and shows `step 17` on the map.
    expect([order, step].flatMap((row) => [getTemplateForTask(row), getTemplateForTaskMap(row)]).map(textOf)).toEqual([
      'order 17',
      'order 17',
      'switching W1',
      'step 17',
    ]);
  });

  test('shows its number where no template is configured', () => {
    configure({});
    // The fallback is the order number for an order and the work order number for a step.
    // `DetailsDispatch` is the labels of two buttons that stand side by side.
    expect(
      [getTemplateForTask(order), getTemplateForTask(step), getTemplateForSelfDispatch()(order)].map(textOf),
    ).toEqual(['17', 'W1', 'DetailsDispatch 17']);
  });

  test('that can be taken has its buttons and its emergency mark before the summary', () => {
    // The template comes in two pieces, and the `b` element opens in one and closes in the other,
    // so they have to be joined before they are parsed.
    configure({ SelfDispatchSummary: ['<b>{OrderNumber}', '</b>'] });
    const element = draw(getTemplateForSelfDispatch()({ ...order, IsEmergency: true }));
    // `querySelectorAll` returns elements in the order of the document, so the tag names below
    // prove which stands before which.
    const parts = element.querySelectorAll('.md-sd-details-btn, .md-sd-dispatch-btn, .m-list-item-emergency-icon, b');
    expect(Array.from(parts, ({ tagName }) => tagName)).toEqual(['BUTTON', 'BUTTON', 'DIV', 'B']);
  });
});

test('the list of orders has the rows, the groups and the order that the deployment wants', async () => {
  // A clone, because the directions are changed below and later tests use the same configuration.
  const elements = structuredClone(configuration);
  elements.find(({ obj }) => obj === 'TaskListOrder').op.sort[0].direction = 'DESC';
  elements.find(({ obj }) => obj === 'TaskListGroupDir').value = 'DESC';
  configure(elements);
  // Has to come before the orders are read, as it sets up the fields that `read` fills.
  loadConfigs();
  const orders = getStore('TaskDetailStore');
  orders.add((await desk.orders('crew1')).map((order) => orders.type!.read(order)));
  const list = new List({ store: new TaskDetailViewStore(), grouped: true });
  configureTaskList(list);
  const { groups } = list.store!;
  expect(groups.length).toBeGreaterThan(2);
  // The emergency group comes first even though the groups are sorted downwards, so it is left out
  // of the comparison of times.
  expect(groups[0]!.key).toBe('Emergency orders');
  // The first record stands for its group. Both directions were set to `DESC`, so the times must
  // fall from group to group and also within each group, as the loop checks.
  const hours = groups.slice(1).map(({ records }) => Number(records[0]!.data._taskSortField));
  expect(hours).toEqual(hours.toSorted((a, b) => b - a));
  for (const { records } of groups) {
    const times = records.map(({ data }) => Number(data._taskSortField));
    expect(times).toEqual(times.toSorted((a, b) => b - a));
  }
  const record = groups[1]!.records[0]!;
  const text = textOf(list.rowTemplate(record.data, record));
  expect(text).toContain(record.data.OrderNumber);
  expect(text).toContain(record.data.AddressLine1);
  list.destroy();
});

test('the mark of the active order goes from row to row with it', () => {
  const value = '<i class="{[Morlan.mobile.common.Utilities.setListItemIndicator(values)]}"></i>';
  // Only the element `TaskList` is replaced, by a new object, which leaves the shared
  // configuration as it is.
  configure(configuration.map((element) => (element.obj === 'TaskList' ? { ...element, value } : element)));
  const type = new RecordType({ name: 'Test.Order', fields: [{ name: 'OrderNumber' }] });
  const store = new Store({ type });
  store.add([{ OrderNumber: '1' }, { OrderNumber: '2' }]);
  const list = new List({ store, height: 400 });
  // Configuring the same list twice must leave the marks working as after one call.
  for (let times = 0; times < 2; times++) configureTaskList(list);
  // The rows have to be drawn before `marked` can find them, so the list has a height and stands
  // in the document before it is initialized.
  document.body.append(list.element);
  list.initialize();
  const active = getStore('CurrentOrderStateStore');
  // Looks up the rows again at each call, since a change of the active order may have replaced
  // their elements.
  const marked = () => store.records.map((record) => !!list.rowOf(record)!.querySelector('.m-active-list-item'));
  // Nothing refreshes the list here: changing the store has to update the rows by itself, and
  // before the next line runs.
  active.updateCurrentOrderState('1', Task.ORDER_STATE.ENROUTE);
  expect(marked()).toEqual([true, false]);
  active.updateCurrentOrderState('2', Task.ORDER_STATE.ENROUTE);
  expect(marked()).toEqual([false, true]);
  active.clearActiveOrder();
  expect(marked()).toEqual([false, false]);
  list.destroy();
});

describe('an activity', () => {
  const activity = {
    OrderNumber: '17',
    ActivityNumber: '1',
    SequenceNumber: null,
    SimpleWorkflow: true,
  } as any;

  /** The roles of the buttons. */
  const buttonsOf = (markup: Markup) =>
    Array.from(draw(markup).querySelectorAll('button'), ({ className }) => /md-(\w+)-btn/.exec(className)![1]).join(
      ' ',
    );

  beforeEach(() => {
    configure({});
    // The option is set again before each test, since one of them switches it off.
    UserPreference.saveQuickNotesOption(true);
  });

  test('offers what can be done with it', () => {
    // The outer list is for activities with and without `SimpleWorkflow`, the inner one for the
    // three states. Without quick notes the good activity loses its `edit` button, and those
    // without `SimpleWorkflow` keep the same buttons.
    const buttons = () =>
      [true, false].map((SimpleWorkflow) =>
        ['Pending', 'Good', 'Bad'].map((ReviewState) =>
          buttonsOf(genActivitySummaryBtns({ ...activity, SimpleWorkflow, ReviewState })),
        ),
      );
    const maintenance = ['issue', 'issue', 'forms'];
    expect(buttons()).toEqual([['good issue', 'issue', 'good edit forms'], maintenance]);
    UserPreference.saveQuickNotesOption(false);
    expect(buttons()).toEqual([['good issue', 'issue', 'good forms'], maintenance]);
  });

  test('says what the crew found out', () => {
    const maintenance = { ...activity, SimpleWorkflow: false };
    const fieldsOf = (markup: Markup) =>
      Array.from(draw(markup).querySelectorAll('.md-row'), ({ children }) =>
        Array.from(children, ({ textContent }) => textContent).join(': '),
      );
    expect(fieldsOf(good(activity))).toEqual(['Result: Good', 'Completed at: -']);
    expect(fieldsOf(issue(activity))).toEqual(['Result: Issue', 'Completed at: -', 'Last form sent: -', 'Notes: ']);

    // The stores are new and hold no state yet. With true as the last argument a record is there
    // nevertheless, and changing it changes what the summaries below show.
    const review = getStore('ActivityStateStore').getActivityStateRecord('17', '1', true)!;
    // The note has 251 characters and is shown with 200: `<`, 196 times `&` and three dots. It has
    // to be cut before it is escaped, as each `&` is five characters long afterwards and could be
    // cut in half.
    review.set({ ReviewedAt: new Date(2026, 4, 14, 8, 5), Notes: `<${'&'.repeat(250)}` });
    const completed = 'Completed at: 5/14/26 8:05 AM';
    expect(fieldsOf(good(activity))).toEqual(['Result: Good', completed]);
    expect(fieldsOf(issue(activity))[3]).toBe(`Notes: <${'&'.repeat(196)}...`);
    // Without `SimpleWorkflow` the result reads `Completed`, and there is no line for notes,
    // although the record has some.
    expect(fieldsOf(issue(maintenance))).toEqual(['Result: Completed', completed, 'Last form sent: -']);
  });

  // A state that isn't known counts as not reviewed yet.
  test.each([
    ['Pending', 'todo'],
    ['Good', 'good'],
    ['Bad', 'issue'],
    ['Other', 'todo'],
  ])('that is %s has its own summary on the map', (ReviewState, expected) => {
    configure({ NotReviewedActivitySummary: 'todo', GoodActivitySummary: 'good', IssueActivitySummary: 'issue' });
    expect(textOf(getTemplateForActivityMap({ ...activity, ReviewState }))).toBe(expected);
  });
});

test.each([
  ['a.docx', 'm-attachmentList-unsupported-icon'],
  ['a.PDF', 'm-attachmentList-pdf-icon'],
  ['<b>.png', 'm-attachmentList-image-icon'],
])('the file %s, which is on the device, has the icon %s', (FileName, icon) => {
  // An address that begins with `files.address` marks the file as being on the device, and then
  // the icon follows the extension in any letter case. The name `<b>.png` has to appear as text
  // and not as an element.
  const row = genAttachmentsItemTpl()({ OrderNumber: '', FileName, Url: `${files.address}UploadAttachment/1` });
  expect([draw(row).querySelector(`.${icon}`), textOf(row)]).toEqual([expect.anything(), FileName]);
});

test('the icon of a file turns while the file is being downloaded', () => {
  const file = { OrderNumber: '4711', FileName: 'a.pdf', Url: '' };
  const iconOf = (state: AttachmentState) => {
    // Spying on the same method again keeps the one spy and gives it a new result, so the second
    // state replaces the first.
    vi.spyOn(AttachmentManager, 'stateOf').mockReturnValue(state);
    const row = draw(genAttachmentsItemTpl()(file));
    // `getAnimations` finds a CSS animation only while the element is rendered, so the row has to
    // be in the document when they are counted.
    document.body.append(row);
    const icon = row.querySelector('.ui-icon')!;
    const count = icon.getAnimations().length;
    row.remove();
    return count;
  };
  expect([iconOf('missing'), iconOf('loading')]).toEqual([0, 1]);
  vi.restoreAllMocks();
});

test('a form of the work history says when and by whom it was sent, and whether it can be read', () => {
  configure({});
  const form = { SubmittedAt: new Date(2026, 4, 14, 8, 5), SubmittedBy: '<Maya>', UserClass: '2', FormId: 'f1' };
  // Draws the row anew at each call, so the record that is added below can take effect.
  const row = () => draw(generateWorkHistorySummaryTpl()(form));
  expect(row().textContent!.replace(/\s+/g, ' ').trim()).toBe(
    'Submitted At: 5/14/26 8:05 AM Submitted By: <Maya> User Class: Dispatcher Assigned To:',
  );
  expect(row().querySelector('.kep-icon-chevron-right')).toBeNull();
  // The arrow appears once the store has a record with the same `FormId` whose details were
  // received.
  getStore('WorkHistorySummaryStore').add({ FormId: 'f1', DetailsReceived: true });
  expect(row().querySelector('.kep-icon-chevron-right')).not.toBeNull();
});

test('a form that is not configured says so in the middle of its panel', () => {
  const show = (config: ItemConfig) => {
    // The text is read before the panel is destroyed, and the helper returns it so that nothing of
    // the panel remains.
    const panel = create(config);
    const text = panel.element.textContent;
    panel.destroy();
    return text;
  };
  expect(show(generateUpdateFormPanelConfig([{ xtype: 'label', text: 'form' }]))).toBe('form');
  expect(show(generateUpdateFormPanelConfig())).toBe(Localization.get('NoConfigGuideMsg'));
  // The message comes as `details`, a list of configurations like that of a form, so each entry
  // can be created by itself.
  expect(genDetailPanelConfigWithMsg('message', 'msg').details.map(show)).toEqual(['message']);
});

test('details that are set up without content count as none, and those of another form give way', () => {
  // Five ways to have no content: no value at all, no `details`, null, an empty list, and an empty
  // object where a list would be.
  const empty = {
    Null: null,
    Missing: {},
    Nothing: { details: null },
    List: { details: [] },
    Element: { details: {} },
  };
  configure({ Full: { details: [{ xtype: 'label', text: 'Bridge Street' }] }, ...empty });
  const place = create({ xtype: 'container', layout: 'card' });
  const show = (name: string) => {
    // Both forms are built into the same container, and its active item is what the user sees.
    FormPanelBuilder.buildDetailContainer(place, name, undefined, 'test', 'No form');
    return place.activeItem!.element.textContent;
  };
  for (const name of Object.keys(empty)) {
    // The log line is expected for the four that have an object as their value; for `Null` the
    // test expects none.
    if (name !== 'Null') expectError(`Cannot find form definition for ${name}`);
    // The elements of the list are evaluated from left to right, so the full form is on display
    // just before the empty one is asked for. If its content stayed, the last text would be
    // `Bridge Street` instead of `No form`.
    expect([name, show('Full'), show(name)]).toEqual([name, 'Bridge Street', 'No form']);
  }
});
