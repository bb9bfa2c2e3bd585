/*
 * Follows orders on the phone from their arrival to their end: how the lists count, sort and
 * switch, how an order is opened and worked step by step with the button below it, and what
 * happens on screen when the server or another device changes it. Orders come in through bring or
 * a simulated server answer, changes through app events, and the tests read the visible panes, the
 * order's state and the queued requests. Every test starts from an emptied device, with the
 * emergency list requested and fetching stubbed.
 */
import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import type { OrderStateUpdate } from 'Morlan/mobile/logic/notification/changeToFollow';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { answerDetails, bring, details, emptyDevice, fetchChanged, heard, queued } from '../orders/support';
import { touch } from '../support/finger';
import { expectError } from '../support/setup';
import { element, list, row, shown, startPhone } from './support';

const { UNACKNOWLEDGED, DISPATCHED, ENROUTE, ONSITE, COMPLETED } = Task.ORDER_STATE;

let release: Release;

beforeAll(startPhone);

beforeEach(async () => {
  vi.spyOn(NotificationHandler, 'retrieveNotification').mockResolvedValue();
  release = await emptyDevice();
  app.fire('showEmergencyTaskList');
});

afterEach(() => {
  release();
  vi.restoreAllMocks();
});

const title = () => element('topTitleBar').querySelector('h1')!.textContent;
/**
 * Gives undefined when no dialog is open, so it can serve as a yes or no.
 */
const alert = () => document.querySelector('dialog')?.textContent;

/**
 * Clicks only once the row has been drawn, which happens some time after the order was brought.
 */
async function open(orderNumber: string): Promise<void> {
  await expect.poll(() => row(orderNumber)).toBeTruthy();
  row(orderNumber).click();
}

/** Holds the button below the order for as long as it takes. Something may happen meanwhile. */
function press(meanwhile = () => {}): void {
  // Timers are faked only during the press, as the polling in the tests needs real ones. Keydown
  // is followed by two halves of 500 ms, which make up the full second, and meanwhile runs between
  // them. The same second after keyup lets anything that was put off run too.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  for (const type of ['keydown', 'keyup']) {
    element('actionButton').dispatchEvent(new KeyboardEvent(type, { key: 'Enter' }));
    vi.advanceTimersByTime(500);
    if (type === 'keydown') meanwhile();
    vi.advanceTimersByTime(500);
  }
  vi.useRealTimers();
}

test('the lists count what they show, the title all orders, and says when some may be missing', () => {
  expect([shown('noJobsContainer'), title()]).toEqual(['No Jobs', 'Jobs']);
  bring('a', { isEmergency: true });
  bring('b');
  answerDetails(details('c'));
  bring('step', { data: { OrderClass: '3' } });
  // The title counts a, b and c. The one with OrderClass 3 is on the device as well but adds
  // nothing to it.
  expect(shown('taskTabPanel')).toMatch(/^Emergency 1 Regular 1/);
  expect(title()).toBe('Jobs (3)');
  // Asking for an order by its number is what puts the exclamation mark in the title. It stays
  // when d has arrived, and even when no orders are left.
  TaskRefresh.fetch(['d']);
  answerDetails(details('d'));
  expect(title()).toBe('Jobs (4!)');
  Task.removeTasks(['a', 'b', 'c', 'd']);
  expect([shown('noJobsContainer'), shown('taskListPanel'), title()]).toEqual(['No Jobs', undefined, 'Jobs (0!)']);
});

test('an order is opened, worked step by step and left again', async () => {
  const order = bring('a', { state: '2', isEmergency: true });
  await open('a');
  expect([shown('taskDetailsPane'), order.data.MyIsReadFlag]).toEqual([expect.stringContaining('Pole'), true]);
  // Holds what the button says before the first press and after each of the four, hence five
  // entries.
  const offered = [shown('actionButton')];
  for (let step = 0; step < 4; step++) {
    press();
    offered.push(shown('actionButton'));
  }
  expect(offered).toEqual(['ACKNOWLEDGE', 'EN ROUTE', 'ON SITE', 'COMPLETE', 'COMPLETE']);
  // Three of the four presses queue a request. The fourth, on COMPLETE, queues nothing and leaves
  // the button as it was.
  expect(queued()).toEqual([
    'PUT orders/a/acknowledgement Acknowledgement',
    'PUT orders/a/state Enroute',
    'PUT orders/a/state Onsite',
  ]);
  expect(element('taskSummary').querySelector('.m-active-list-item')).toBeTruthy();
  element('taskSummary').click();
  await expect.poll(() => row('a').className).toContain('m-highlightlistitem');
  // Going back to the list also gives up the selection, while the row stays highlighted to show
  // where the crew was.
  expect([list(), getStore('TaskDetailStore').isOrderSelected()]).toEqual(['emergencyTabPanel', false]);
});

test('a crew without jobs sees those that come, emergencies first', () => {
  app.fire('showRegularTaskList');
  bring('a', { isEmergency: true });
  // The regular list was asked for, but with no jobs on the device the first one to come decides
  // which list is shown.
  expect(list()).toBe('emergencyTabPanel');
  Task.removeTasks(['a']);
  bring('b');
  expect(list()).toBe('regularTabPanel');
  // With the same refresh as the regular order.
  bring('c', { isEmergency: true });
  expect(list()).toBe('emergencyTabPanel');
  // Starts over with none. This time the refresh ends after d, so e belongs to a later one and
  // must not pull the crew away from the regular list.
  Task.removeTasks(['b', 'c']);
  bring('d');
  app.fire('taskRefreshComplete', false, []);
  bring('e', { isEmergency: true });
  expect(list()).toBe('regularTabPanel');
});

test('both lists go by the sequence that is chosen, and only regular orders are in groups', () => {
  for (const [index, number] of ['a', 'b', 'c', 'd'].entries()) {
    // The numbers fall as the letters rise: a gets 9, b 8, c 7 and d 6. Sorting by them therefore
    // turns each list round, while a and b alone are emergencies.
    bring(number, { isEmergency: index < 2, data: { SlrSequenceNumber: 9 - index } });
  }
  const lists = () =>
    ['#emergencyTaskList', '#regularTaskList'].map((id) => {
      const { grouped, store } = find(id as '#regularTaskList')!;
      return `${store!.records.map(({ data }) => data.OrderNumber).join('')}${grouped ? ' in groups' : ''}`;
    });
  expect(lists()).toEqual(['ab', 'cd in groups']);
  find('#sortList')!.value = 'SlrSequenceNumber';
  // The regular list also loses its groups here, and gets them back with Default.
  expect(lists()).toEqual(['ba', 'dc']);
  find('#sortList')!.value = 'Default';
  expect(lists()).toEqual(['ab', 'cd in groups']);
});

test('a long description leaves a small phone room for the work and the map', async () => {
  const bottom = (id: string) => element(id).getBoundingClientRect().bottom;
  // Both edges are measured at this size and compared only after the viewport is back, so a
  // failure does not leave the small one to later tests.
  await page.viewport(320, 568);
  const order = bring('a');
  // Repeats 26 characters twenty times, 520 in all, which takes far more than a line on this
  // screen.
  order.set({ JobDescription: 'Replace the service fuse. '.repeat(20) } as object);
  app.fire('showOrdersMap', { type: 'flip' });
  const endOfRow = bottom('ordersMapSummary');
  app.fire('showTaskInfo', order);
  const endOfButton = bottom('actionButton');
  await page.viewport(390, 844);
  expect([endOfRow < 300, endOfButton < 568]).toEqual([true, true]);
});

test('the second of two taps on the way back opens nothing', async () => {
  // The sort field has to be visible, as it comes to lie where the summary was once the lists are
  // back.
  find('#taskSortFilterContainer')!.show();
  app.fire('showTaskInfo', bring('a'));
  const bar = element('topTitleBar');
  // Moves the touch down by the height of the bar, so that both taps go to the same spot on the
  // summary below it.
  const onSummary = { x: 0, y: bar.offsetHeight };
  for (let tap = 0; tap < 2; tap++) {
    await touch(bar, 'Start', onSummary);
    await touch(bar, 'End');
  }
  await expect.poll(list).toBe('regularTabPanel');
  // The second tap landed after the lists had come back, and must not have opened the picker.
  expect(find('#sortList')!.input.ariaExpanded).toBe('false');
  find('#taskSortFilterContainer')!.hide();
});

test('details begin with their first page for each order', () => {
  const items = ['First', 'Second'].map((page) => ({ xtype: 'container', template: `${page} page of {OrderNumber}` }));
  // Details are found by the activity type with _Detail added, so orders of type Survey get this
  // carousel of two pages.
  getStore('ConfigStore').add({ obj: 'Survey_Detail', value: { details: [{ xtype: 'carousel', items }] } });
  const open = (orderNumber: string) => {
    const order = bring(orderNumber);
    order.set({ ActivityType: 'Survey' });
    app.fire('showTaskInfo', order);
  };
  open('a');
  find('#taskDetailsCardContainer carousel')!.activeIndex = 1;
  expect(shown('taskDetailsCardContainer')).toBe('Second page of a');
  // The second order has the same type and thus the same pages, but must not open on the page
  // where the first was left.
  open('b');
  expect(shown('taskDetailsCardContainer')).toBe('First page of b');
});

test('details without a form say so, and leave the form of another order alone', async () => {
  const order = bring('a');
  // No details are configured for this type, so a message takes their place.
  order.set({ ActivityType: 'Unheard' });
  app.fire('showTaskInfo', order);
  expect(shown('taskDetailsCardContainer')).toContain('No form has been set up');
  app.fire('showTaskInfo', bring('b'));
  // The message must not have replaced the form that other orders use.
  expect(shown('taskDetailsCardContainer')).toContain('Pole');
  // Has to be announced before the order is shown without a type, as that reports this error and
  // leaves the pane empty.
  expectError('Cannot find activity type');
  order.set({ ActivityType: null });
  app.fire('showTaskInfo', order);
  expect(shown('taskDetailsCardContainer')).toBe('');
});

test('the button offers what the server has changed', async () => {
  bring('a', { state: '1', isEmergency: true });
  await open('a');
  // The order stays open during the change, so the button has to be renewed without opening it
  // again.
  fetchChanged('a', { state: '2', isEmergency: true });
  expect(shown('actionButton')).toBe('ACKNOWLEDGE');
});

// If only the order changes, the hold still counts: the crew goes en route and ON SITE comes next.
// If the step itself changes, the hold does nothing, and the new step is offered instead of being
// taken unseen.
test.each([
  { change: 'the order', to: '1', offered: 'ON SITE' },
  { change: 'its next step', to: '2', offered: 'ACKNOWLEDGE' },
])('a button that is held while the server changes $change then offers $offered', async ({ to, offered }) => {
  bring('a', { isEmergency: true });
  await open('a');
  press(() => fetchChanged('a', { state: to, isEmergency: true }));
  expect(shown('actionButton')).toBe(offered);
});

test('a form that goes after its order leaves no trace', () => {
  // The update names an order that is not on the device. Taking note of its form would leave a
  // state behind that belongs to no order.
  const [update] = getStore('TaskUpdateStore').add({ OrderNumber: 'gone', ActivityNumber: '1', FormName: 'JobReport' });
  app.fire('updateSubmitted', update!);
  expect(getStore('ActivityStateStore').count).toBe(0);
});

test.each([
  { title: 'open', isActive: false, alerts: false },
  { title: 'being worked on', isActive: true, alerts: true },
])('an order that is $title gives way to the lists when it is withdrawn', async ({ isActive, alerts }) => {
  const order = bring('a');
  bring('b', { isEmergency: true });
  app.fire('showRegularTaskList');
  await open('a');
  // Only an order that is being worked on brings up a message when it goes; one that is merely
  // open closes silently.
  if (isActive) Task.enroute(order);
  Task.removeTasks(['a']);
  expect([list(), !!alert()]).toEqual(['regularTabPanel', alerts]);
  // Closes the message so that it does not stand in the way of the next test. Where none came up,
  // this does nothing.
  document.querySelector<HTMLElement>('dialog button')?.click();
});

describe('what became of an order elsewhere', () => {
  // Puts all the updates into one event, so a test can show how they act together and in which
  // order.
  const follow = (...updates: [orderNumber: string, state: OrderStateUpdate['state']][]) =>
    app.fire(
      'orderStateUpdated',
      updates.map(([orderNumber, state]) => ({ orderNumber, state })),
    );
  const stateOf = (order: Order) => order.data.MyOrderState!.name;

  // An order may skip ahead but not go back. ONS on a dispatched order makes up for the step
  // between, so enrouteOrder comes before onsiteOrder. ONS on one that is on site already passes
  // silently, while ENR there is refused with an error.
  test.each([
    { from: UNACKNOWLEDGED, update: 'ENR', to: 'enroute', events: ['enrouteOrder a'] },
    { from: DISPATCHED, update: 'ONS', to: 'onsite', events: ['enrouteOrder a', 'onsiteOrder a'] },
    { from: ENROUTE, update: 'ONS', to: 'onsite', events: ['onsiteOrder a'] },
    { from: ONSITE, update: 'ONS', to: 'onsite', events: [] },
    { from: ONSITE, update: 'ENR', to: 'onsite', events: [], error: 'Cannot transition to EnRoute for order a' },
    { from: UNACKNOWLEDGED, update: 'STD', to: 'unacknowledged', events: [], error: 'Cannot transition to Dispatched' },
    { from: COMPLETED, update: 'ENR', to: 'completed', events: [], error: 'Order a is in invalid state.' },
  ] as const)('$update finds it $from.name and leaves it $to', ({ from, update, to, events, error }) => {
    if (error) expectError(error);
    const order = bring('a');
    order.set({ MyOrderState: from });
    follow(['a', update]);
    // The queue has to stay empty: a change that came from elsewhere is not sent to the server
    // again.
    expect([stateOf(order), heard, queued()]).toEqual([to, events, []]);
    // The details open only if a step was really taken.
    expect(!!shown('taskDetailsPane')).toBe(events.length > 0);
  });

  test('changes nothing here where it is a step of a switching order', async () => {
    const order = bring('a');
    Task.enroute(order, false);
    await open('a');
    bring('step', { data: { OrderClass: '3' } });
    // The three updates would take an ordinary order from one state to the next. Here the active
    // order, its state and the screen all stay with a, and no error is expected.
    follow(['step', 'ENR'], ['step', 'ONS'], ['step', 'STD']);
    expect([Task.getActiveOrderRecord(), stateOf(order), shown('taskSummary')]).toEqual([order, 'enroute', 'a']);
  });

  test('is carried out for each that the device holds, and ends in the lists once the crew is off it', () => {
    // An unknown order is reported, and the update after it in the same event is still carried
    // out. That one takes a back to dispatched, so no order is active.
    expectError('Order unknown is not found.');
    const order = bring('a');
    Task.enroute(order);
    bring('b');
    follow(['unknown', 'ENR'], ['a', 'STD']);
    expect([stateOf(order), Task.getActiveOrderRecord(), list()]).toEqual(['dispatched', null, 'emergencyTabPanel']);
  });
});
