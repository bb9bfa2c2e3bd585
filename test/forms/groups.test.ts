/*
 * Drives the pane of a repeating group through the page: from a form's button to the list of
 * items, into an item, on to the groups nested in it, and back. The configuration, models and
 * listeners are set up once, while each test gets a new record with two items. Most steps are taps
 * on rows and buttons found by role and name. Logic tells of edits, additions and deletions
 * through events, which are gathered in `told` and compared with what the page shows. Tests also
 * cover leaving during a position lookup, reading without editing, and missing configuration.
 */
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { Engine } from 'Morlan/common/validation/Engine';
import { FieldMaps } from 'Morlan/common/validation/FieldMaps';
import { Navigator } from 'Morlan/common/validation/Navigator';
import type { RepeatingGroup } from 'Morlan/mobile/common/config/ConfigValues';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Features } from 'Morlan/mobile/logic/Features';
import type { Detail } from 'Morlan/ux/repeatinggroup/Detail';
import { Logic } from 'Morlan/ux/repeatinggroup/Logic';
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import { busyMask } from 'framework/ui/masks';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/icons/icons.css';
import 'resources/styles/theme.css';
import type { Fix } from 'platform/Location';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { configure, downloadConfiguration } from '../configuration/sample';
import { expectError } from '../support/setup';
import { build, type } from './support';

/**
 * With a `maxCount` of 3, the two items of the record leave room for one more. Count lies one step
 * deeper in an item, under Size, and its path has that step too.
 */
const models = [
  {
    name: 'G7Model',
    maxCount: '3',
    fields: [
      { name: 'Kind', type: 'string', mapping: 'Kind', path: 'PoleCheck.Parts.Kind' },
      { name: 'Count', type: 'int', mapping: 'Size.Count', path: 'PoleCheck.Parts.Size.Count' },
      { name: 'MadeOn', type: 'date', dateFormat: 'Y-m-d', mapping: 'MadeOn', path: 'PoleCheck.Parts.MadeOn' },
      { name: 'IsOld', type: 'boolean', mapping: 'IsOld', path: 'PoleCheck.Parts.IsOld' },
      { name: 'Fault', type: 'string', mapping: 'Fault', path: 'PoleCheck.Parts.Fault' },
      { name: 'Place', type: 'string', mapping: 'Place', path: 'PoleCheck.Parts.Place' },
      { name: 'Bolts', mapping: 'Bolts', path: 'PoleCheck.Parts.Bolts' },
    ],
  },
  {
    name: 'BoltsModel',
    fields: [{ name: 'Size', type: 'string', mapping: 'Size', path: 'PoleCheck.Parts.Bolts.Size' }],
  },
];

/**
 * `header` is the template of a row in the list, `detail` what an open item shows. A button of the
 * class md-rg leads to the group that has its name.
 */
const groups: RepeatingGroup[] = [
  {
    name: 'G7',
    title: 'Parts',
    header: '<b>{Kind}</b><div class="m-rg-delbtn"></div>',
    detail: [
      { xtype: 'textfield', name: 'Kind', label: 'Kind' },
      { xtype: 'numberfield', name: 'Count', label: 'Count' },
      { xtype: 'dateonlypickerfield', name: 'MadeOn', label: 'Made on' },
      { xtype: 'togglefield', name: 'IsOld', label: 'Old' },
      {
        xtype: 'nestedselectlist',
        name: 'Fault',
        label: 'Fault',
        picklist: 'Faults',
        filterBy: 'PoleCheck.Parts.Kind',
        filterByIsBaseline: false,
      },
      { xtype: 'geofield', name: 'Place', label: 'Place' },
      { xtype: 'button', cls: 'md-rg', name: 'Bolts', text: 'Its bolts' },
    ],
  },
  { name: 'Bolts', title: 'Bolts', header: '{Size}', detail: [{ xtype: 'textfield', name: 'Size', label: 'Size' }] },
];

const checks = new RecordType({ name: 'Test.GroupCheck', fields: [{ name: 'G7' }] });

let root: Root;
let record: DataRecord;
/**
 * What Logic has told since the test began: edits as path and value, additions and deletions with
 * a leading word.
 */
let told: unknown[];

const row = (name: string) => page.getByRole('row', { name });
const button = (name: string) => page.getByRole('button', { name });
/**
 * Works only while an item is shown, as a list has no fields to look up.
 */
const field = (name: string) => (Logic.repeatingGroupPane!.activeView as Detail).field(name)!;
/**
 * Takes in each list within the pane, so with a nested group open the outer rows come first and
 * the inner ones after them.
 */
const rows = () => Array.from(document.querySelectorAll('.m-rg-pane .ui-list-row'), (one) => one.textContent);
const add = () => document.querySelector<HTMLButtonElement>('[data-item-id=addBtn]')!;
const arrow = (name: string) => row(name).element().querySelector<HTMLElement>('.ui-list-arrow')!;

/** Taps as a person does, who waits until the next view stands still. */
async function tap(target: Locator): Promise<void> {
  await userEvent.click(target);
  await new Promise((done) => setTimeout(done, 400));
}

/**
 * `more` is laid over a copy of each group, the nested one too, so a setting such as `readOnly`
 * holds for both and is gone in the next test.
 */
async function open(more: Partial<RepeatingGroup> = {}): Promise<void> {
  const repeatingGroup = groups.map((group) => ({ ...group, ...more }));
  root.add(build(record, [{ xtype: 'button', cls: 'md-rg', name: 'G7', text: 'Open' }], { repeatingGroup }));
  Engine.validateRecord(record, 'PoleCheck');
  await tap(button('Open'));
}

beforeAll(async () => {
  root = new Root();
  // The sample's own group models are taken out, so that those above stand in their place.
  const sample = (await downloadConfiguration()).filter(({ obj }) => obj !== 'RepeatingGroupModels');
  configure([...sample, { obj: 'RepeatingGroupModels', value: models }]);
  loadConfigs();
  // The first map leads from a path to its group, the second from the group back to its path.
  FieldMaps.initialize(
    new Map([['PoleCheck.Parts', 'G7']]),
    new Map([['G7', { path: 'PoleCheck.Parts', isBaseline: false }]]),
  );
  PickListUtil.setEntries('Faults', [
    { Code: 'Rotten', FilterKey: 'Pole', leaf: true },
    { Code: 'Loose', FilterKey: 'Clamp', leaf: true },
  ]);
  Logic.start();
  // The listeners stay for all tests. They look up `told` when an event comes, so each test's new
  // array is the one that is filled.
  Logic.on('fieldchange', (path, value) => told.push([path, value]));
  Logic.on('additem', (path, index, _, group) => told.push(['add', path, index, group]));
  Logic.on('deleteitem', (path, index, form) => told.push(['delete', path, index, form.formName]));
});
beforeEach(() => {
  told = [];
  // Both items have the id 1 and must still be shown as two. The bolt of the second is a bare
  // object instead of a list.
  record = checks.create({
    G7: [
      { id: 1, Kind: 'Pole', Size: { Count: 1 } },
      { id: 1, Kind: 'Clamp', Bolts: { Size: 'M12' } },
    ],
  });
});
afterEach(() => {
  Features.disableAllFeatures();
  root.removeAll({ destroy: true });
});

test('leads to the items of a group, to the groups in them, and back', async () => {
  await open();
  expect([rows(), add().hidden]).toEqual([['Pole', 'Clamp'], false]);
  // Even two clicks open the item only once, as the levels compared below show.
  await userEvent.dblClick(row('Clamp'));
  await tap(button('Its bolts'));
  await tap(row('M12'));
  // The open items supply the indexes: the second part and its first bolt.
  expect(Navigator.addIndexToPath(record, 'Parts.Bolts.Size')).toBe('Parts[1].Bolts[0].Size');
  expect(Logic.repeatingGroupPane!.levels.map(({ list, item }) => [list.group.name, item?.index])).toEqual([
    ['G7', 1],
    ['Bolts', 0],
  ]);
  // The first Back leads from the bolt to the list of bolts, the second from there to the part.
  await tap(button('Back'));
  await tap(button('Back'));
  expect([page.getByRole('heading').element().textContent, field('Kind').value]).toEqual(['Parts', 'Clamp']);
  expect(add().hidden).toBe(true);
  await tap(button('Done'));
  expect([Logic.repeatingGroupPane, document.querySelector('.m-rg-pane')]).toEqual([undefined, null]);
  // After Done the pane starts at the list again, not at the item that was open last.
  await tap(button('Open'));
  expect(rows()).toEqual(['Pole', 'Clamp']);
});

test('tells each edit once, written as messages carry it, and leaves the form its own items', async () => {
  // A deep copy, so that a change within an item would show in the comparison at the end.
  const before = structuredClone(record.data.G7);
  await open();
  await tap(row('Pole'));
  field('MadeOn').value = new Date(2026, 2, 31);
  field('MadeOn').value = null;
  field('IsOld').input.click();
  field('IsOld').input.click();
  // The field holds 1, so this makes 12.7, which is told as 12 because the model has an int.
  type(field('Count'), '2.7');
  field('Count').blur();
  // Typed text is told when the item is left, whether for its bolts, by Back or by Done. Poles and
  // Poles! are therefore two entries, one for each time.
  type(field('Kind'), 's');
  await tap(button('Its bolts'));
  await tap(button('Back'));
  type(field('Kind'), '!');
  await tap(button('Back'));
  expect(rows()).toEqual(['Poles!', 'Clamp']);
  await tap(row('Clamp'));
  type(field('Kind'), 's');
  await tap(button('Done'));
  expect(told).toEqual([
    ['PoleCheck.Parts.MadeOn', '2026-03-31'],
    ['PoleCheck.Parts.MadeOn', null],
    ['PoleCheck.Parts.IsOld', true],
    ['PoleCheck.Parts.IsOld', false],
    ['PoleCheck.Parts.Size.Count', 12],
    ['PoleCheck.Parts.Kind', 'Poles'],
    ['PoleCheck.Parts.Kind', 'Poles!'],
    ['PoleCheck.Parts.Kind', 'Clamps'],
  ]);
  // The edits are told and show in the rows, but the items in the record stay as they were.
  expect(record.data.G7).toEqual(before);
});

describe('an item whose position is being looked for', () => {
  const FIX: Fix = { latitude: 54.5, longitude: -2.5, altitude: null, accuracy: 5, altitudeAccuracy: null };
  // Ends the lookup under way, so a test decides when an answer comes and whether it holds a
  // position.
  let find: (fix: Fix | null) => void;

  beforeEach(async () => {
    vi.spyOn(DevicePosition, 'getGeoLocation').mockImplementation(
      () =>
        new Promise((resolve) => {
          find = resolve;
        }),
    );
    await open();
    await tap(row('Pole'));
    await tap(button('Take position'));
  });
  afterEach(() => vi.restoreAllMocks());

  // `left` lists the rows after leaving: Back returns to the list, while Done closes the pane and
  // leaves none.
  test.for([
    { way: 'Back', inside: false, left: ['Pole', 'Clamp'] },
    { way: 'Done', inside: false, left: [] },
    { way: 'Done', inside: true, left: [] },
  ])("isn't left by $way before, also from inside ($inside)", async ({ way, inside, left }) => {
    if (inside) await tap(button('Its bolts'));
    await tap(button(way));
    const item = Logic.repeatingGroupPane!.activeView!;
    // The item stays in view under its mask. Where Done was tapped in the list of bolts, the pane
    // has come back to the item.
    expect([item.isType('formpanel'), !!busyMask(item)]).toEqual([true, true]);
    // Without a position the mask goes, but the item remains and nothing is told. The wish to
    // leave is dropped with the failed lookup.
    find(null);
    await expect.poll(() => busyMask(item)).toBeUndefined();
    expect([Logic.repeatingGroupPane!.activeView === item, told]).toEqual([true, []]);
    await tap(button('Take position'));
    await tap(button(way));
    // This time the answer has a position, so the item is left without another tap, and its edit
    // is told once.
    find(FIX);
    await expect.poll(() => item.isDestroyed).toBe(true);
    expect([rows(), told]).toEqual([left, [['PoleCheck.Parts.Place', '54.5,-2.5,,']]]);
  });

  test('can be left without one', async () => {
    // Ends the lookup that the setup began, so that Done has nothing to wait for.
    find(null);
    await tap(button('Done'));
    expect(Logic.repeatingGroupPane).toBeUndefined();
  });
});

test('items are added up to their number, and deleted with two taps', async () => {
  await open();
  await tap(button('Add'));
  expect([rows().length, add().disabled]).toEqual([3, true]);
  // The arrow of a row brings out its Delete button, and a second tap on the arrow puts it away.
  for (const name of ['Pole', 'Clamp']) arrow(name).click();
  // Marks the item at index 1, which is Clamp.
  Logic.repeatingGroupPane!.levels[0]!.list.faultyItems = [1];
  expect(document.querySelector('.m-val-error')?.textContent).toContain('Clamp');
  // The finger comes down twice, and finds the next item there.
  for (let times = 0; times < 2; times++) {
    // The button is looked up anew each time. The first tap deletes Pole, and the second meets the
    // button of Clamp in its place. It must not delete that one as well, so a single deletion is
    // told.
    const target = button('Delete').first().element() as HTMLElement;
    target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'touch' }));
    target.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  }
  expect([rows(), add().disabled]).toEqual([['ClampDelete', 'Tap to fill in'], false]);
  // The mark has moved with Clamp from index 1 to index 0.
  expect(document.querySelector('.m-val-error')?.textContent).toContain('Clamp');
  await userEvent.click(arrow('Clamp'));
  expect(rows()).toEqual(['Clamp', 'Tap to fill in']);
  expect(told).toEqual([
    ['add', 'PoleCheck.Parts', 2, 'G7'],
    ['delete', 'PoleCheck.Parts', 0, 'PoleCheck'],
  ]);
});

test('a pick list is filtered by the item that it stands in', async () => {
  await open();
  await tap(row('Clamp'));
  await tap(page.getByRole('combobox', { name: 'Fault' }));
  // The item's Kind is Clamp, so of the two faults only the one with that filter key is offered.
  expect(Array.from(document.querySelectorAll('.m-picklist-list .ui-list-row'), (one) => one.textContent)).toEqual([
    'Loose',
  ]);
  await tap(row('Loose'));
  expect(told).toEqual([['PoleCheck.Parts.Fault', 'Loose']]);
});

test('a group of a fixed number of items opens them all the same', async () => {
  // `readOnly` takes away the Add button and the arrows for deleting, but a tap on a row still
  // opens the item.
  await open({ readOnly: true });
  expect([add().hidden, document.querySelector('.ui-list-arrow')]).toEqual([true, null]);
  await tap(row('Pole'));
  expect(field('Kind').value).toBe('Pole');
});

test('goes with the form, and not without what was typed last', async () => {
  await open();
  await tap(row('Pole'));
  type(field('Kind'), 's');
  // Hiding the form closes the pane with it, and the unfinished text has to be told before the
  // item is gone.
  root.down('inputform')!.hide();
  expect([Logic.repeatingGroupPane, told]).toEqual([undefined, [['PoleCheck.Parts.Kind', 'Poles']]]);
});

test('a long list is found where it was left', async () => {
  record.set(
    'G7',
    Array.from({ length: 40 }, (_, index) => ({ Kind: `Part ${index}` })),
  );
  await open();
  const list = document.querySelector('.m-rg-list')!;
  list.scrollTop = 1500;
  await expect.poll(rows).toContain('Part 25');
  // Read back from the list, which need not stand at exactly 1500, and only once the row to be
  // tapped is there.
  const { scrollTop } = list;
  await tap(row('Part 25'));
  type(field('Kind'), '!');
  await tap(button('Back'));
  expect([list.scrollTop, rows().includes('Part 25!')]).toEqual([scrollTop, true]);
});

test('where a form can only be read, so can its groups', async () => {
  const views: unknown[] = [];
  const end = Logic.on('activeViewChanged', (context) => views.push(context));
  // Here `detail` is a template instead of a list of fields. The element's `id` is the way to the
  // bolts within the item's data, and its `name` is the group to open.
  const bolts = '<div class="md-rg" id="Inside.Bolts" name="Parts.Bolts"><b>Bolts</b></div>';
  Logic.showRepeatingGroupPane([
    { name: 'Parts', title: 'Parts', header: '{Kind}', detail: `<i>{Kind}</i>${bolts}` },
    { name: 'Parts.Bolts', title: 'Bolts', header: '{Size}', detail: '{Size}' },
  ]);
  Logic.showRepeatingGroupList(
    'Parts',
    {
      Kind: 'Pole',
      Inside: {
        Bolts: [
          { id: 1, Size: { content: 'M8' } },
          { id: 1, Size: 'M9' },
        ],
      },
    },
    true,
  );
  await tap(row('Pole'));
  await tap(page.getByText('Bolts'));
  expect([rows(), add().hidden]).toEqual([['Pole', 'M8', 'M9'], true]);
  await tap(button('Back'));
  // The views change four times: to the list, the item, its bolts and back. There is no form
  // behind them, so each comes without a context, and no edit is told.
  expect([views, told]).toEqual([[undefined, undefined, undefined, undefined], []]);
  // Logic is shared by all tests, so the listener would otherwise go on into the next one.
  end();
});

test('what the configuration lacks opens nothing', () => {
  const form = build(record, []);
  // Each expected error is named ahead of the call that reports it.
  expectError('Repeating group config is invalid');
  Logic.showRepeatingGroupPane(undefined, form);
  expectError('Unable to get repeating group config for: G8');
  Logic.showRepeatingGroupPane([{ name: 'G9', title: '', header: '', detail: [] }], form);
  Logic.showRepeatingGroupList('G8', [{}], false, 'PoleCheck.Parts');
  expect(Logic.repeatingGroupPane!.isVisible).toBe(false);
  // G9 is configured but has no model. Its list therefore shows no row for the item it is given,
  // and nothing can be added.
  expectError('Unable to get model: Morlan.model.G9Model');
  Logic.showRepeatingGroupList('G9', [{}], false, 'PoleCheck.Parts');
  expect([rows(), add().hidden]).toEqual([[], true]);
});
