/*
 * Checks the lists that stores, views and trees make of records, and the notices by which they
 * tell of changes. Records flow from a store through its filters and sorters into a view, which
 * applies its own on top. The tests compare the current order with the notices collected by
 * listen(), because a listener must be able to follow the list from those alone. Paging is driven
 * by a loader whose answers the tests fail or delay.
 */
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import type { StoreBase } from 'framework/data/StoreBase';
import { StoreView } from 'framework/data/StoreView';
import { TreeStore } from 'framework/data/TreeStore';
import { beforeEach, describe, expect, test } from 'vitest';
import { expectError } from '../support/setup';

const type = new RecordType({
  name: 'Mobile.model.TaskDetailModel',
  idField: 'Number',
  fields: [{ name: 'Number' }, { name: 'State', type: 'int' }, { name: 'Work', type: 'string', allowNull: true }],
});

const numbers = (store: StoreBase) => store.records.map((record) => record.id);

/** Notes every notice of a list, with the keys of its records. */
function listen(store: StoreBase): unknown[] {
  // The caller keeps this array, which fills up in the order of the notices. It can be emptied by
  // setting its length to 0, but not replaced.
  const heard: unknown[] = [];
  store.on('add', (_, records, index) => heard.push(['add', records.map((record) => record.id), index]));
  store.on('remove', (_, records, indices) => heard.push(['remove', records.map((record) => record.id), indices]));
  store.on('update', (_, record, names, previous) => heard.push(['update', record.id, names, previous]));
  store.on('clear', (_, records) => heard.push(['clear', records.length]));
  store.on('refresh', () => heard.push('refresh'));
  return heard;
}

describe('a store', () => {
  let store: Store;

  beforeEach(() => {
    store = new Store({ type, storeId: 'TaskDetailStore' });
    store.add([
      { Number: 'a', State: 1, Work: 'w' },
      { Number: 'b', State: 5, Work: 'w' },
      { Number: 'c', State: 2, Work: null },
    ]);
  });

  test('is found by its id until it is destroyed', () => {
    expect(Store.find('TaskDetailStore')).toBe(store);
    const record = store.first!;
    // Destroying also lets go of the records, which would otherwise still name the store among
    // their holders.
    store.destroy();
    expect(Store.find('TaskDetailStore')).toBeUndefined();
    expect(record.stores).toEqual([]);
  });

  test('tells what was added, removed and changed, and where', () => {
    const heard = listen(store);
    store.insert(1, { Number: 'd' });
    store.remove([store.getById('a')!, store.getById('c')!]);
    store.getById('b')!.set('State', 6);
    store.removeAll();
    // After the insertion the order is a, d, b, c. The indices 0 and 3 are the places before
    // either record was taken out, so they must not be applied one after another from the front.
    expect(heard).toEqual([
      ['add', ['d'], 1],
      ['remove', ['a', 'c'], [0, 3]],
      ['update', 'b', ['State'], { State: 5 }],
      ['clear', 2],
    ]);
  });

  test('tells of a record that a change hides or moves', () => {
    store.filters = [(record) => record.data.State < 5];
    store.sorters = [{ property: 'State', direction: 'DESC' }];
    expect(numbers(store)).toEqual(['c', 'a']);
    const heard = listen(store);
    // The new value moves a before c, and the next one hides it. Both are told as a refresh, since
    // an update alone would not say that the list looks different.
    store.getById('a')!.set('State', 3);
    expect(numbers(store)).toEqual(['a', 'c']);
    store.getById('a')!.set('State', 7);
    expect(numbers(store)).toEqual(['c']);
    expect(heard.filter((notice) => notice === 'refresh')).toHaveLength(2);
    store.add({ Number: 'hidden', State: 9 });
    // An index of -1 says that the record is in the store but not at a visible place.
    expect(heard.slice(-2)).toEqual([['add', ['hidden'], -1], 'refresh']);
  });

  test('holds one record for a key, the one added last', () => {
    // The key a exists already, and new comes twice. The later record wins in both cases, and the
    // result lists the survivors, so its second element is the one with State 2.
    const [first, again] = store.add([
      { Number: 'a', State: 8 },
      { Number: 'new', State: 1 },
      { Number: 'new', State: 2 },
    ]);
    expect([first!.get('State'), again!.get('State')]).toEqual([8, 2]);
    // A replaced record loses its place: a now stands after c.
    expect(numbers(store)).toEqual(['b', 'c', 'a', 'new']);
    // Records without a key do not replace one another, so four become six.
    store.add([{ State: 1 }, { State: 2 }]);
    expect(store.count).toBe(6);
  });

  test('tells lists once of a batch, at its end', () => {
    const view = new StoreView({ source: store, sorters: [{ property: 'State' }] });
    expect(view.count).toBe(3);
    const heard = [listen(store), listen(view)];
    store.batch(() => {
      store.add({ Number: 'd', State: 0 });
      store.batch(() => store.remove(store.getById('b')!));
      // Inside the batch the store and the view already give the current order; only the refresh
      // waits. The end of the inner batch must not trigger it.
      expect(numbers(store)).toEqual(['a', 'c', 'd']);
      expect(numbers(view)).toEqual(['d', 'a', 'c']);
    });
    // The places are told as -1, since they may shift until the batch ends. The view sums up
    // everything in one refresh.
    expect(heard).toEqual([[['add', ['d'], -1], ['remove', ['b'], [-1]], 'refresh'], ['refresh']]);
    store.batch(() => store.getById('a')!.set('Work', 'new'));
    const told = [['update', 'a', ['Work'], { Work: 'w' }], 'refresh'];
    expect(heard.map((notices) => notices.slice(-2))).toEqual([told, told]);
  });

  test('finds records that its filters hide', () => {
    store.filters = [(record) => record.id === 'b'];
    const record = store.getById('c')!;
    // Methods with All in their name look past the filters and count places in the whole list: b
    // has index 1 there, but 0 among the visible records.
    expect(store.findAllExact('Number', 'c')).toBe(record);
    expect(store.findAllRecords('Work', 'w').map(({ id }) => id)).toEqual(['a', 'b']);
    expect(store.findAllRecords('Work', null)).toEqual([record]);
    expect(store.findAllBy(({ data }) => data.State === 5)).toBe(1);
    expect(store.getAllAt(1)).toBe(store.getAt(0));
    expect([store.getAllCount(), store.count]).toEqual([3, 1]);
  });

  test('finds by exact values only', () => {
    // No conversion and no folding of case: the number 5 does not match the text.
    expect(store.findAllExact('State', '5')).toBeNull();
    expect(store.findAllExact('Number', 'A')).toBeNull();
    expect(store.findAllRecords('Number', 'x')).toEqual([]);
    expect(store.findAllBy(() => false)).toBe(-1);
    expect([store.getAllAt(-1), store.getAllAt(3)]).toEqual([undefined, undefined]);
  });

  test('finds records as they are now, in its order, whatever happened since the last search', () => {
    const find = () => store.findAllRecords('Work', 'w').map((record) => record.id);
    expect(find()).toEqual(['a', 'b']);
    store.getById('c')!.set('Work', 'w');
    store.insert(0, { Number: 'd', Work: 'w' });
    expect(find()).toEqual(['d', 'a', 'b', 'c']);
    store.sorters = [{ property: 'State' }];
    // The record d was added without a State and so has 0. By State the order is d 0, a 1, c 2, e
    // 3, b 5.
    store.add({ Number: 'e', Work: 'w', State: 3 });
    expect(find()).toEqual(['d', 'a', 'c', 'e', 'b']);
    store.remove(store.getById('a')!);
    // Writing to the data directly goes past set(), so nobody knows of it until touch() tells.
    // After that a search must not answer from older results.
    store.getById('b')!.data.Work = 'other';
    store.getById('b')!.touch('Work');
    expect(find()).toEqual(['d', 'c', 'e']);

    const edited = store.getById('c')!;
    // Holders hear nothing before the edit ends, yet a search must already see the value of the
    // moment.
    edited.beginEdit();
    edited.set('Work', 'edited');
    expect(store.findAllExact('Work', 'edited')).toBe(edited);
    edited.set('Work', 'w');
    expect(store.findAllExact('Work', 'edited')).toBeNull();
    expect(find()).toContain('c');
    edited.endEdit();
  });

  test('is filled page by page; a page that fails is asked for again', async () => {
    const asked: number[] = [];
    store.removeAll();
    // Each page brings two rows, so two pages cover the total of three and no further page is
    // left.
    store.totalCount = 3;
    store.pageLoader = async (page) => {
      asked.push(page);
      if (asked.length === 2) throw new Error('no network');
      return [{ Number: page }, { Number: `${page}b` }];
    };
    expectError('Error: no network');
    const first = store.loadNextPage();
    expect(store.isLoading).toBe(true);
    // A second call while a page is on its way shares its promise instead of asking again.
    expect(store.loadNextPage()).toBe(first);
    // The elements are evaluated from left to right, so the second page is asked for after the
    // first has arrived. Its failure gives false and leaves the page number where it was, hence
    // page 2 twice in the list.
    expect([await first, await store.loadNextPage(), store.hasNextPage]).toEqual([true, false, true]);
    expect([await store.loadNextPage(), store.hasNextPage]).toEqual([true, false]);
    expect(asked).toEqual([1, 2, 2]);
  });

  test('that is emptied begins with the first page anew, and a page still on its way comes too late', async () => {
    const answers: ((rows: object[]) => void)[] = [];
    const asked: number[] = [];
    store.pageLoader = (page) => {
      asked.push(page);
      return new Promise((answer) => answers.push(answer));
    };
    // Pretends that the first page is there, so the next request is for page 2.
    store.currentPage = 1;
    const late = store.loadNextPage();
    store.removeAll();
    const first = store.loadNextPage();
    // The late answer belongs to the emptied list. It must add nothing, and must not end the
    // loading state of the newer request.
    answers[0]!([{ Number: 'late' }]);
    expect([await late, store.count, store.isLoading]).toEqual([false, 0, true]);
    answers[1]!([{ Number: 'new' }]);
    expect([await first, numbers(store), asked, store.currentPage]).toEqual([true, ['new'], [2, 1], 1]);
  });
});

describe('a view', () => {
  let store: Store;
  let view: StoreView;
  let heard: unknown[];

  beforeEach(() => {
    store = new Store({ type, sorters: [{ property: 'Number' }], filters: [({ data }) => data.State < 9] });
    store.add([3, 1, 2, 4].map((n) => ({ Number: n, State: n })));
    view = new StoreView({
      source: store,
      filters: [({ data }) => data.Work !== 'hidden'],
      sorters: [{ property: 'State', direction: 'DESC' }],
    });
    expect(numbers(view)).toEqual([4, 3, 2, 1]);
    heard = listen(view);
  });

  test('follows its source and tells what that means for it', () => {
    // State 2 ties with record 2 and goes behind it, as in the source, which gives 4, 3, 2, 5, 1
    // and the index 3.
    store.add({ Number: 5, State: 2 });
    store.remove(store.getById(3)!);
    store.getById(1)!.set('State', 8);
    store.getById(4)!.set('Work', 'hidden');
    // Here the filter of the source hides the record, not that of the view, but the view tells the
    // same removal.
    store.getById(2)!.set('State', 9);
    // Hidden from the start, so the view says nothing about it.
    store.add({ Number: 6, Work: 'hidden' });
    expect(numbers(view)).toEqual([1, 5]);
    expect(heard).toEqual([
      ['add', [5], 3],
      ['remove', [3], [1]],
      ['update', 1, ['State'], { State: 1 }],
      'refresh',
      ['update', 4, ['Work'], { Work: null }],
      ['remove', [4], [1]],
      ['update', 2, ['State'], { State: 2 }],
      ['remove', [2], [1]],
    ]);
  });

  test('is right also where the notices of its source were dropped', () => {
    store.silently(() => {
      store.removeAll();
      store.add({ Number: 7 });
    });
    // With no notice to go by, the view has to find out by itself that its source has changed.
    expect(numbers(view)).toEqual([7]);
  });

  test('loses a released record, and a destroyed view hears nothing', () => {
    store.getById(2)!.release();
    expect(numbers(view)).toEqual([4, 3, 1]);
    view.destroy();
    expect(() => store.removeAll()).not.toThrow();
  });

  test('puts records into groups, ordered by the first record of each', () => {
    // The view's order 4, 3, 2, 1 holds within the groups. The groups are compared by their first
    // records: 3 has the lower State than 4, so odd comes first.
    view.grouper = {
      group: ({ data }) => (data.Number % 2 ? 'odd' : 'even'),
      compare: (a, b) => a.data.State - b.data.State,
    };
    const groups = () => view.groups.map(({ key, records }) => [key, ...records.map(({ id }) => id)]);
    expect(groups()).toEqual([
      ['odd', 3, 1],
      ['even', 4, 2],
    ]);
    view.grouper = { group: ({ data }) => data.Work ?? '' };
    // Emptied in place, because the listeners write to this very array.
    heard.length = 0;
    store.getById(1)!.set('Work', 'z');
    expect(groups()).toEqual([
      ['', 4, 3, 2],
      ['z', 1],
    ]);
    // Moving to another group changes the layout even where the order stays, so a refresh must
    // follow the update.
    expect(heard.at(-1)).toBe('refresh');
  });
});

test('a tree keeps the rows under a row, and members that its type does not declare', () => {
  const menu = new TreeStore({ type: new RecordType({ name: 'NavMenu', fields: [{ name: 'text', type: 'string' }] }) });
  const [row] = menu.add({ text: 'Orders', itemEvent: 'showOrders', items: [{ text: 'Emergencies' }] });
  expect(row!.get('itemEvent')).toBe('showOrders');
  // The level is a store of its own over the items of the row. Edits there write through to the
  // plain objects in the row.
  const below = menu.levelBelow(row!);
  expect(below.first!.get('text')).toBe('Emergencies');
  below.first!.set('text', 'Others');
  expect(row!.get('items')[0].text).toBe('Others');
  // A new list must replace the level handed out earlier, or the old rows would be shown.
  row!.set('items', [{ text: 'New' }]);
  expect(menu.levelBelow(row!).first!.get('text')).toBe('New');
});
