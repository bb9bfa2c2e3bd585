/*
 * Checks the order list: what is listed and counted, how it is sorted, how a new sequence is asked
 * for, which panels close and which form shows an order's details. A small profile starts the
 * controllers, two of them as subclasses that connect them to the test: one notes the counts in
 * told, the other sorts the shared list when the choice changes. The application and the list are
 * made once, while the device is emptied before each test, and mocks, timers and globals are put
 * back after it.
 */
import { app } from 'Mobile/app';
import { NotificationController } from 'Mobile/controller/NotificationController';
import { TaskController } from 'Mobile/controller/TaskController';
import { TaskDetailController } from 'Mobile/controller/TaskDetailController';
import { TaskSortController } from 'Mobile/controller/TaskSortController';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { TaskDetailViewStore } from 'Mobile/store/TaskDetailViewStore';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { Task } from 'Morlan/mobile/logic/Task';
import { Profile } from 'framework/application/Profile';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import type { Release } from 'framework/events/Observable';
import type { Button } from 'framework/ui/Button';
import type { ChoiceField } from 'framework/ui/ChoiceField';
import type { Container } from 'framework/ui/Container';
import type { List } from 'framework/ui/List';
import { Root } from 'framework/ui/Root';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { bring, emptyDevice, startOrders } from '../orders/support';
import { expectError } from '../support/setup';

/** What the profile's form of the controller was told. */
const told: string[] = [];

/**
 * Notes the number of orders in the store at the moment of the event, not one that the event
 * brings.
 */
class Listing extends TaskController {
  override init(): void {
    super.init();
    this.on('updateJobCount', () => told.push(`${getStore('TaskDetailStore').count} orders`));
  }
}

/**
 * Applies a new choice to the list, grouping first and then sorting. The handler reads list only
 * when it runs, because that is set after the application has started.
 */
class Sorting extends TaskSortController {
  override init(): void {
    super.init();
    this.control(this.sortList, 'change', () => {
      this.setGrouping(list);
      this.setSort(list, this.getSortSelected());
    });
  }
}

class Device extends Profile {
  readonly name = 'Device';
  override readonly controllers = [Listing, Sorting, TaskDetailController];
}

const root = new Root();
let list: List;
let release: Release;
const listing = () => app.getController('TaskController')!;

/** A log-on brings whether the crew member has a route sequence. */
function bringSettings(SLR: boolean): void {
  getStore('UserSettingsStore').removeAll();
  getStore('UserSettingsStore').add({ SLR });
  // The record goes in first, so that it is there for whoever acts on the event.
  app.fire('userSettingsLoaded');
}

beforeAll(async () => {
  await startOrders();
  app.start({ profile: new Device(), controllers: [NotificationController] });
  list = root.add({ xtype: 'list', store: new TaskDetailViewStore() }) as List;
});

beforeEach(async () => {
  release = await emptyDevice();
  told.length = 0;
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  release();
});

test('orders that are done are neither listed nor counted', () => {
  const [first, second] = ['a', 'b'].map((number) => bring(number));
  first!.set({ MyOrderState: undefined });
  second!.set({ MyOrderState: Task.ORDER_STATE.COMPLETED });
  expect([told.at(-1), getStore('TaskDetailStore').first]).toEqual(['1 orders', first]);
});

test('sorting is there for those who have a sequence, is kept, and can be taken back', () => {
  const field = root.add({ xtype: 'container', id: 'taskSortFilterContainer', hidden: true });
  const sortList = root.add({
    xtype: 'fieldselect',
    id: 'sortList',
    displayField: 'label',
    valueField: 'name',
  }) as ChoiceField;
  // Gives whether the list is grouped, and the ids in their order.
  const shown = () => [list.grouped, list.store!.records.map(({ id }) => id).join(' ')];
  bring('a', { data: { SlrSequenceNumber: 2 } });
  bring('b', { data: { SlrSequenceNumber: 1 } });
  bring('c', { isEmergency: true, data: { SlrSequenceNumber: 3 } });
  getStore('UserSessionStore').add({ LoginID: 'crew1', TaskListSortOrder: 'SlrSequenceNumber' });
  expect(sortList.selection?.label).toBe('(Default Sort)');
  bringSettings(true);
  // By sequence b has 1 and a has 2; c leads despite its 3, being an emergency.
  expect([shown(), field.hidden]).toEqual([[false, 'c b a'], false]);
  bringSettings(false);
  expect([shown(), field.hidden]).toEqual([[true, 'c a b'], true]);
  // A stored sort order has no effect for someone without a sequence: the list stays grouped until
  // the setting comes.
  getStore('UserSessionStore').first!.set({ TaskListSortOrder: 'SlrSequenceNumber' });
  listing().sortTaskList();
  expect(shown()).toEqual([true, 'c a b']);
  bringSettings(true);
  expect(shown()).toEqual([false, 'c b a']);
  // Setting the value fires change, to which Sorting listens, and the choice ends up in the
  // session.
  sortList.value = 'Default';
  expect(shown()).toEqual([true, 'c a b']);
  expect(getStore('UserSessionStore').first!.data.TaskListSortOrder).toBe('Default');
});

test('a new sequence is asked for at most every 15 seconds, by a crew member with a shift', async () => {
  expectError('SLR resequence failed: no shift');
  const button = root.add({ xtype: 'button', id: 'btnresortlist', iconCls: 'kep-icon-resort', hidden: true }) as Button;
  bringSettings(true);
  const server = vi.fn(async () => new Response('no shift', { status: 400 }));
  vi.stubGlobal('fetch', server);
  // Only the timeouts are faked, and before the click, so that the button's 15 seconds are counted
  // by the fake clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  button.element.click();
  // With faked timers, waitFor moves the clock by its interval at each check. Steps of 1 ms keep
  // that far below the second left between the 14 and the 15 tested below.
  await vi.waitFor(() => expect(button.disabled).toBe(true), { interval: 1 });
  const [url, { method, body }] = server.mock.lastCall as any;
  expect([method, new URL(url).pathname, body]).toEqual([
    'POST',
    '/ZVWeb/resources/users/crew1/slrResequence',
    '{"SlrResequence":{}}',
  ]);
  expect(document.querySelector('dialog')!.textContent).toContain('valid shift definition');
  document.querySelector<HTMLElement>('dialog button')!.click();
  // The button stays locked although the request has failed: 14 seconds aren't enough, 15 are.
  vi.advanceTimersByTime(14_000);
  expect(button.disabled).toBe(true);
  vi.advanceTimersByTime(1000);
  expect(button.disabled).toBe(false);
});

test('a screen that opens by itself closes panels, and nothing that has to stay', () => {
  const mainPane = root.add({ xtype: 'container', id: 'mainpane' }) as Container;
  const floating = (['panel', 'lock', 'banner'] as const).map((layer) => mainPane.add({ xtype: 'panel', layer }));
  const panel = root.add({ xtype: 'panel', modal: true });
  // All four have to be visible first, as a panel hidden from the start would prove nothing.
  for (const item of [...floating, panel]) item.show();
  listing().closePanels();
  expect([...floating, panel].map(({ hidden }) => hidden)).toEqual([true, false, false, true]);
  expect(mainPane.hidden).toBe(false);
  mainPane.destroy();
});

// One activity leads to the form of its type, two lead to that of the order. When the order's own
// details aren't meant and there are two activities, no type is found: that gives an error, false
// and no event.
test.each([
  { activities: 1, isOrderDetail: true, form: 'NetworkWork_Detail' },
  { activities: 2, isOrderDetail: true, form: 'Order_Detail' },
  { activities: 2, isOrderDetail: false, form: undefined, error: 'Cannot find activity type' },
])(
  'details of an order with $activities activities are shown in $form',
  ({ activities, isOrderDetail, form, error }) => {
    if (error) expectError(error);
    const details = app.getController('TaskDetailController')!;
    const order: Order = bring('a', { activities });
    const shown: unknown[] = [];
    const stop = details.on('buildTaskDetails', (...payload) => shown.push(payload));
    expect(details.buildTaskDetails(order, isOrderDetail)).toBe(!!form);
    stop();
    expect(shown).toEqual(form ? [[form, order, isOrderDetail, true, true]] : []);
  },
);

test('details wait for the pick lists of their form, and give way to what is asked for meanwhile', async () => {
  const details = app.getController('TaskDetailController')!;
  const orders = ['a', 'b', 'c'].map((number) => bring(number, { activities: number === 'c' ? 1 : 2 }));
  let finish!: () => void;
  const load = new Promise<void>((done) => {
    finish = done;
  });
  vi.spyOn(PickListUtil, 'isLoaded').mockReturnValue(false);
  vi.spyOn(PickListUtil, 'request').mockReturnValue(load);
  const shown: (string | undefined)[] = [];
  const stop = details.on('buildTaskDetails', (_, record) => shown.push(record?.data.OrderNumber ?? undefined));
  for (const order of orders) details.buildTaskDetails(order, true);
  details.buildTaskDetails(orders[1], true);
  finish();
  await vi.waitFor(() => expect(shown.at(-1)).toBe('b'));
  stop();
  // The calls for a, b, c and b again are made before the load ends. Those for orders with two
  // activities first send an event without an order, while c, with one activity, is shown at once.
  // After the load only b follows, the last one asked for, and just once; a never appears.
  expect(shown).toEqual([undefined, undefined, 'c', undefined, 'b']);
});
