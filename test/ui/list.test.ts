/*
 * Runs lists over stores of orders in a real browser and checks drawing, scrolling, groups, taps,
 * keys and paging. Most tests make a store, show it in a list under the shared root, act on either
 * and then compare the rows in the page. Listeners write what they are told into heard, which is
 * emptied before each test, and the root is emptied after it. Since a list draws only the rows
 * near its view and learns their heights from the layout, many checks first wait for a frame or
 * two.
 */
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { List, type ListConfig } from 'framework/ui/List';
import { html } from 'framework/ui/markup';
import { Root } from 'framework/ui/Root';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { expectError } from '../support/setup';

const orderType = new RecordType({ name: 'Test.Order', fields: [{ name: 'id' }, { name: 'town' }, { name: 'notes' }] });

let root: Root;
const heard: string[] = [];
/**
 * The timeout is set inside the animation frame, so the promise is fulfilled only after the
 * callbacks of that frame have run.
 */
const nextFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/** Orders from 0 on, of which every third has notes that take several lines. */
function makeOrders(count: number, from = 0) {
  // The length of the notes varies the height of the rows, so a list cannot count on equal ones.
  // Id 6 gets the sentence six times, and id 7 gets none. The town changes after ten ids: 0 to 9
  // are in Town 0, 10 to 19 in Town 1.
  return Array.from({ length: count }, (_, index) => {
    const id = from + index;
    return { id, town: `Town ${Math.floor(id / 10)}`, notes: id % 3 ? '' : 'Beware of the dog. '.repeat(id % 12) };
  });
}

function makeStore(count: number): Store {
  const store = new Store({ type: orderType });
  store.add(makeOrders(count));
  return store;
}

function show(config: ListConfig): List {
  const rowTemplate = (data: any) => html`<b>Order ${data.id}</b> ${data.notes}`;
  // The config is spread last, so a test can replace the height or the template.
  return root.add({ xtype: 'list', height: 400, rowTemplate, ...config });
}

const rowsOf = ({ element }: List) => [...element.querySelectorAll<HTMLElement>('.ui-list-row')];
/**
 * Gives undefined for a row that is there but has no b element, as one whose template failed.
 */
const textsOf = (list: List) => rowsOf(list).map((row) => row.querySelector('b')?.textContent);

/** How far below the upper edge of the list the row stands. */
function placeOf(list: List, record: DataRecord): number | undefined {
  // A row that is not drawn has no place and gives undefined. A negative number means that the row
  // begins above the view.
  const row = list.rowOf(record);
  return row && Math.round(row.getBoundingClientRect().top - list.element.getBoundingClientRect().top);
}

async function scroll(list: List, top: number): Promise<void> {
  // The browser tells of scrolling in a later frame, and the second wait leaves time for what the
  // list does in answer.
  list.element.scrollTop = top;
  await nextFrame();
  await nextFrame();
}

beforeAll(() => {
  root = new Root();
});
beforeEach(() => {
  // Empties the same array, because the listeners and tests share the constant.
  heard.length = 0;
});
afterEach(() => root.removeAll({ destroy: true }));

describe('a list', () => {
  test('shows what its store holds, and its empty text when that is nothing', () => {
    const store = makeStore(3);
    const list = show({ store, emptyText: 'No jobs' });
    const isEmptyTextShown = () => page.getByText('No jobs').elements()[0]!.checkVisibility();
    expect(textsOf(list)).toEqual(['Order 0', 'Order 1', 'Order 2']);
    // The orders go from 0, 1, 2 to 0, 9, 1, 2. Then the first becomes 7 and releasing the last
    // takes 2 out of the store, which leaves 7, 9, 1.
    store.insert(1, { id: 9 });
    store.first!.set('id', 7);
    store.last!.release();
    expect(textsOf(list)).toEqual(['Order 7', 'Order 9', 'Order 1']);
    store.removeAll();
    expect(isEmptyTextShown()).toBe(true);
    store.batch(() => store.add(makeOrders(2)));
    expect(isEmptyTextShown()).toBe(false);
    list.rowTemplate = (data) => html`<b>Job ${data.id}</b>`;
    expect(textsOf(list)).toEqual(['Job 0', 'Job 1']);
    list.store = makeStore(1);
    // The list has another store by now, so rows added to the old one must not appear.
    store.add(makeOrders(5, 10));
    expect(textsOf(list)).toEqual(['Job 0']);
  });

  test('draws of 5000 grouped rows only those in view', () => {
    const store = makeStore(5000);
    store.grouper = { group: ({ data }) => data.town };
    const list = show({ store, grouped: true });
    // The limits are loose, as the number drawn depends on the heights of the rows. They only rule
    // out an almost empty list and one that draws far more than its 400 pixels show.
    expect(rowsOf(list).length).toBeGreaterThan(4);
    expect(rowsOf(list).length).toBeLessThan(30);
  });

  test('keeps what is in view in its place while rows above come, go and change', async () => {
    const store = makeStore(200);
    const list = show({ store });
    await scroll(list, 5000);
    // Picks the first record whose row begins inside the view. Rows that are not drawn count as -1
    // and are passed over.
    const record = list.store!.records.find((one) => (placeOf(list, one) ?? -1) >= 0)!;
    const place = placeOf(list, record);
    // The place is compared without waiting, so the list has to correct its scrolling in the same
    // step as the insertion.
    store.insert(0, makeOrders(30, 1000));
    expect(placeOf(list, record)).toBe(place);
    store.remove(store.records.slice(0, 10));
    // Makes a row far above the view higher, after ten of the new ones have gone. The frame below
    // gives the list time to act on the change.
    store.first!.set('notes', 'Beware of the cat. '.repeat(20));
    await nextFrame();
    expect(placeOf(list, record)).toBe(place);
    await scroll(list, 0);
    // At the very top the rule is the other way round: a new first row comes into view instead of
    // being kept above it.
    store.insert(0, { id: 'new' });
    expect(placeOf(list, store.first!)).toBe(0);
  });

  test('keeps its place on another parent and off the page, and has its rows as soon as it can be seen', async () => {
    const list = show({ store: makeStore(200) });
    await scroll(list, 3000);
    const place = list.element.scrollTop;
    const texts = textsOf(list);
    // A browser drops the scroll position of an element that leaves the document, so the list has
    // to remember it.
    root.remove(list);
    await nextFrame();
    const cards = root.add({ xtype: 'container', layout: 'card', items: [{ xtype: 'label' }, list] });
    // On a busy device the browser tells of the last scrolling only now.
    const activateLate = async (card: List) => {
      cards.activeItem = card;
      // This late event must not make the list take a lost position for one the user chose.
      card.element.dispatchEvent(new Event('scroll'));
      await nextFrame();
    };
    await activateLate(list);
    expect([list.element.scrollTop, textsOf(list)]).toEqual([place, texts]);
    root.remove(cards);
    // Switches the card while the whole container is off the page, so the list becomes hidden
    // without any layout taking place.
    cards.activeItem = cards.cards[0];
    root.add(cards);
    await activateLate(list);
    expect([list.element.scrollTop, textsOf(list)]).toEqual([place, texts]);

    const fresh = new List({ store: makeStore(100), rowTemplate: list.rowTemplate });
    cards.add(fresh);
    // This list was not visible before and has no measured rows. The request has to be kept until
    // the card is shown, when row 50 stands at the top.
    fresh.scrollToSelected(fresh.store!.getAt(50)!);
    cards.activeItem = fresh;
    await nextFrame();
    expect(placeOf(fresh, fresh.store!.getAt(50)!)).toBe(0);

    // The remembered place belongs to the rows of the old store, so with another store the list
    // begins at the top.
    list.store = fresh.store;
    await activateLate(list);
    expect(placeOf(list, list.store!.first!)).toBe(0);
  });

  test('gives rows their real height that came or changed while it was off the page', async () => {
    const store = makeStore(3);
    const list = show({ store });
    await nextFrame();
    root.remove(list);
    await nextFrame();
    const notes = 'Beware of the dog. '.repeat(20);
    // Off the page there is no layout to measure, so the heights of new and changed rows can only
    // be found after the return.
    store.insert(0, { id: 'new', notes });
    store.last!.set({ notes });
    store.add({ id: 'last' });
    await nextFrame();
    root.add(list);
    await nextFrame();
    const rows = rowsOf(list).map((row) => row.getBoundingClientRect());
    const ends = rows.map(({ bottom }) => Math.round(bottom));
    // Each row has to begin exactly where the one before it ends, on a whole pixel. A wrong height
    // would leave a gap or an overlap.
    expect(rows.slice(1).map(({ top }) => top)).toEqual(ends.slice(0, -1));
  });

  test('that is hidden while it still scrolls comes back in the same place, and else at the top', async () => {
    const list = show({ store: makeStore(200) });
    const pane = root.add({
      xtype: 'container',
      scrollable: true,
      height: 100,
      items: [{ xtype: 'label', height: 900 }],
    });
    await scroll(list, 3000);
    // No frame is awaited after this, so the pane is hidden before the browser has told of its
    // scrolling.
    pane.element.scrollTop = 300;
    const places = () => [list.element.scrollTop, pane.element.scrollTop];
    const before = places();
    const hideAndShow = async (meanwhile: () => void) => {
      for (const one of [list, pane]) one.hide();
      await new Promise((done) => setTimeout(done, 200));
      meanwhile();
      for (const one of [list, pane]) one.show();
      await nextFrame();
    };
    await hideAndShow(() => {});
    expect(places()).toEqual(before);
    // A call made while both are hidden counts as the newer wish and replaces the place they would
    // otherwise return to.
    await hideAndShow(() => {
      for (const one of [list, pane]) one.scrollToTop();
    });
    expect(places()).toEqual([0, 0]);
    expect(textsOf(list)[0]).toBe('Order 0');
  });

  test('shows groups with their size under headers that stay in view or scroll away', async () => {
    const store = makeStore(100);
    store.grouper = { group: ({ data }) => data.town };
    const list = show({ store });
    const headers = () => [...list.element.querySelectorAll<HTMLElement>('.ui-list-header')];
    // The grouper alone shows no headers; the list has to be told to group as well.
    expect(headers()).toEqual([]);
    list.grouped = true;
    // The text is the name Town 0 followed directly by the size 10. After one removal it reads
    // Town 0 and 9.
    expect(headers()[0]!.textContent).toBe('Town 010');
    await scroll(list, 300);
    expect(headers()[0]!.getBoundingClientRect().top).toBe(list.element.getBoundingClientRect().top);
    store.remove(store.first!);
    expect(headers()[0]!.textContent).toBe('Town 09');

    const loose = show({ store, grouped: true, pinHeaders: false });
    await scroll(loose, 300);
    const header = loose.element.querySelector('.ui-list-header');
    // A header that is not pinned has scrolled out and is no longer the first one drawn. Finding
    // no header at all would pass too.
    expect(header?.textContent).not.toBe('Town 09');
  });

  test('scrolls to a record that was never drawn, under the header of its group if asked', async () => {
    const store = makeStore(1000);
    store.grouper = { group: ({ data }) => data.town };
    const list = show({ store, grouped: true, pinHeaders: false });
    // Order 700 is the first of Town 70, so its header stands directly above it.
    const record = store.findAllExact('id', 700)!;
    list.scrollToSelected(record);
    // The rows on the way were not drawn, so their heights were unknown at the jump. The record
    // has to stay at the top after the real ones are measured.
    expect(placeOf(list, record)).toBe(0);
    await nextFrame();
    await nextFrame();
    expect(placeOf(list, record)).toBe(0);
    const offset = list.getGroupOffset(record);
    // The offset leaves room above the row for the header, which is why the record now stands that
    // far below the edge.
    list.scrollToSelected(record, offset);
    expect([placeOf(list, record), offset > 20]).toEqual([offset, true]);
  });

  test('draws the other rows when the template fails for one', () => {
    expectError('List.template');
    const list = show({
      store: makeStore(3),
      rowTemplate: (data) => {
        // The failed row stays in the list without content, so the rows after it keep their index.
        if (data.id === 1) throw new Error('no street');
        return html`<b>Order ${data.id}</b>`;
      },
    });
    expect(textsOf(list)).toEqual(['Order 0', undefined, 'Order 2']);
  });

  test('lets a row go out of sight before its record is removed', async () => {
    const store = makeStore(3);
    const list = show({ store });
    const gone = list.playExit(store.first!, 'slide');
    // The animation does not take the row away; the owner removes the record once the promise is
    // fulfilled.
    expect(textsOf(list).length).toBe(3);
    await gone;
    store.remove(store.first!);
    expect(textsOf(list)).toEqual(['Order 1', 'Order 2']);
  });

  test.each([
    ['300ms', 300],
    ['.3s', 300],
    ['0s', 0],
  ])('slides a row out in the time that the theme gives as %s', (slide, duration) => {
    const { style } = document.documentElement;
    style.setProperty('--slide', slide);
    const store = makeStore(1);
    const list = show({ store });
    list.playExit(store.first!, 'slide');
    // The property can go at once, because the duration was read when the animation began.
    style.removeProperty('--slide');
    expect(list.rowOf(store.first!)!.getAnimations()[0]!.effect!.getTiming().duration).toBe(duration);
  });
});

describe('a tap in a list', () => {
  const rowTemplate = (data: any) => html`<b>Order ${data.id}</b><button>Good</button>`;

  test('tells a row, a button in it and its arrow apart', async () => {
    const store = makeStore(3);
    const list = show({ store, rowTemplate, disclosure: true });
    list.on('itemtap', (_, index, row, record) => heard.push(`row ${index} ${record.id} ${row.dataset.index}`));
    list.on('buttontap', (_, button, record) => heard.push(`${button.textContent} ${record.id}`));
    list.on('disclose', (_, record, _row, tap) => {
      heard.push(`arrow ${record.id}`);
      // Stopping the tap keeps it from counting as a tap on the row. The first arrow is not
      // stopped, so arrow 0 is followed by row 0, while arrow 2 stands alone. The button reports
      // itself without a row tap in any case.
      if (record === store.last) tap.stop();
    });
    await userEvent.click(rowsOf(list)[1]!.querySelector('b')!);
    await userEvent.click(rowsOf(list)[1]!.querySelector('button')!);
    await userEvent.click(rowsOf(list)[0]!.querySelector('.ui-list-arrow')!);
    await userEvent.click(rowsOf(list)[2]!.querySelector('.ui-list-arrow')!);
    expect(heard).toEqual(['row 1 1 1', 'Good 1', 'arrow 0', 'row 0 0 0', 'arrow 2']);
  });

  test('selects a row once, until its record goes', async () => {
    const store = makeStore(3);
    const list = show({ store });
    list.on('select', (_, record) => heard.push(`select ${record.id}`));
    list.on('selectionchange', (_, records) => heard.push(`now ${records.map(({ id }) => id)}`));
    await userEvent.click(rowsOf(list)[1]!);
    // The second click finds the row selected already and tells nothing.
    await userEvent.click(rowsOf(list)[1]!);
    expect([heard, rowsOf(list)[1]!.ariaSelected]).toEqual([['select 1', 'now 1'], 'true']);
    // Moves the selection without an event, so the next thing heard comes from the removal. With
    // no records left in the selection, the text after now is empty.
    list.selectSilently(store.first);
    store.remove(store.first!);
    expect([heard.slice(2), list.selected]).toEqual([['now '], undefined]);
  });

  test('says nothing more of a row that is removed as soon as it is selected', async () => {
    const store = makeStore(3);
    const list = show({ store });
    // Removes the record in the middle of the tap. What follows is one change to an empty
    // selection, without the change to the row and without its itemtap.
    list.on('select', (_, record) => store.remove(record));
    list.on('selectionchange', (_, records) => heard.push(`now ${records.map(({ id }) => id)}`));
    list.on('itemtap', (_, index) => heard.push(`row ${index}`));
    await userEvent.click(rowsOf(list)[1]!);
    expect([heard, list.selected]).toEqual([['now '], undefined]);
  });

  test('leaves no row selected in a list without selection', async () => {
    const list = show({ store: makeStore(3), selectable: false });
    await userEvent.click(rowsOf(list)[1]!);
    expect([list.selected, rowsOf(list)[1]!.ariaSelected]).toEqual([undefined, null]);
  });
});

test('keys walk through a list, open rows and reach the buttons in them', async () => {
  const store = makeStore(100);
  const list = show({ store, disclosure: true });
  list.on('itemtap', (_, index) => heard.push(`row ${index}`));
  list.on('disclose', (_, record, _row, tap) => {
    heard.push(`arrow ${record.id}`);
    tap.stop();
  });
  await userEvent.tab();
  // The first arrow down enters the list at row 0 and the second goes to row 1, which Enter taps.
  // End and Enter tap row 99. Up goes to 98, where the right arrow works the disclosure by itself.
  // Home and Enter then tap row 0.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}{End}{Enter}{ArrowUp}{ArrowRight}{Home}{Enter}');
  expect(heard).toEqual(['row 1', 'row 99', 'arrow 98', 'row 0']);
  expect(placeOf(list, store.first!)).toBe(0);
});

describe('a store with pages', () => {
  function makePagedStore(): Store {
    const store = makeStore(20);
    store.currentPage = 1;
    store.totalCount = 60;
    // Pages count from 1, so page 2 brings the orders 20 to 39 and page 3 brings 40 to 59.
    store.pageLoader = async (page) => store.add(makeOrders(20, (page - 1) * 20));
    return store;
  }

  test('gives its next page 5 pixels before the end, and the list stays where it is', async () => {
    const store = makePagedStore();
    const list = show({ store, autoPaging: true });
    await scroll(list, 1e6);
    await vi.waitFor(() => expect(store.count).toBe(40));
    await nextFrame();
    const end = () => list.element.scrollHeight - list.element.clientHeight;
    // Goes away from the end before coming close to it again, since the arrival of page 2 has
    // moved the end.
    list.scrollToSelected(store.getAt(26)!);
    // At 7 pixels before the end nothing may load. Two pixels further leave 5, which is the limit.
    await scroll(list, end() - 7);
    expect(store.count).toBe(40);
    const top = list.element.scrollTop;
    await scroll(list, top + 2);
    await vi.waitFor(() => expect(store.count).toBe(60));
    expect(Math.abs(list.element.scrollTop - top)).toBeLessThan(5);
  });

  test('gives pages until the list is full, and none to one that is hidden or was emptied', async () => {
    const store = new Store({ type: orderType });
    store.totalCount = 60;
    store.pageLoader = async (page) => store.add(makeOrders(2, (page - 1) * 2));
    const list = show({ store, autoPaging: true, hidden: true });
    // The test itself asks for this first page. The hidden list adds none to its two rows.
    await store.loadNextPage();
    await nextFrame();
    expect(store.count).toBe(2);
    list.show();
    await vi.waitFor(() => expect(list.element.scrollHeight).toBeGreaterThan(list.element.clientHeight));
    await scroll(list, 1e6);
    await vi.waitFor(() => expect(store.isLoading).toBe(false));
    // Loading stops as soon as the rows overflow, well before the 60 that the store could give.
    expect(store.count).toBeLessThan(20);
    await scroll(list, 1e6);
    // An emptied list is not full either, but it must not start to load again from that.
    store.removeAll();
    await nextFrame();
    await nextFrame();
    expect(store.count).toBe(0);
  });

  test('gives it by a button at the end, for as long as there is one', async () => {
    const store = makePagedStore();
    const list = show({ store, loadMoreText: 'Load More' });
    // Looks for visibility and not for presence, so a button that is merely hidden counts as gone.
    const more = () => [...list.element.querySelectorAll('button')].find((button) => button.checkVisibility());
    await userEvent.click(more()!);
    await vi.waitFor(() => expect(store.count).toBe(40));
    await userEvent.click(more()!);
    await vi.waitFor(() => expect(more()).toBeUndefined());
    expect(store.count).toBe(60);
  });
});

// The distance needed lies somewhere between the two, so a short pull of 60 pixels asks for
// nothing.
test.each([
  [200, ['latest']],
  [60, []],
])('pulled down by %i pixels, the top of a list asks for the latest', (distance, expected) => {
  const list = show({ store: makeStore(50), pullRefresh: true });
  list.on('latestfetched', () => heard.push('latest'));
  const target = rowsOf(list)[0]!;
  // Moves one finger, known by the same identifier throughout. The events are handled as they are
  // dispatched, so the result can be checked without waiting.
  const touch = (type: string, clientY: number) =>
    target.dispatchEvent(
      new TouchEvent(type, { bubbles: true, touches: [new Touch({ identifier: 1, target, clientY })] }),
    );
  touch('touchstart', 10);
  touch('touchmove', 10 + distance);
  touch('touchend', 10 + distance);
  expect(heard).toEqual(expected);
});
