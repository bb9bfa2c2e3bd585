/*
 * Completes orders and compares the messages that wait to be sent, the state left on the device
 * and the events that were fired. Completion has two halves: confirmsCompletion asks the crew
 * about unfinished drafts where there are any, and finishing then queues the messages or declines.
 * The position is mocked, so that the messages can be compared field by field, and the list of
 * events is shared with the support code and emptied where a test needs it.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { confirmsCompletion, finishOrder } from 'Morlan/mobile/logic/update/completion';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { activity, answerDetails, bring, details, emptyDevice, heard, startOrders } from '../orders/support';
import { expectError } from '../support/setup';

const inState = (state: string | number) => ({
  ...activity(1),
  ActivityData: { ActivityStateData: { ActivityState: state } },
});

/** What waits to be sent: "orders/a/state" with its message. */
const messages = () =>
  getStore('MessageLoStore').allRecords.map(({ data: { url, params } }) => [
    url.split('/resources/')[1],
    JSON.parse(String(params)).Complete,
  ]);

/**
 * UTC to the second, without milliseconds.
 */
const time = expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ$/);
const where = { Latitude: 54.5, Longitude: -1.25 };
/**
 * The slash in the order number a/1 is escaped in the address, where it would otherwise split the
 * path; the body of the order's message has it as it is.
 */
const ofActivity = ['orders/a%2F1/1/state', { SubmittedAt: time, UserID: 'crew1', ...where }];
const ofOrder = (CompleteActivities: string) => [
  'orders/a%2F1/state',
  {
    Force: 'false',
    CompleteActivities,
    UserID: 'crew1',
    SubmittedAt: time,
    OrderNumber: 'a/1',
    ...where,
    ReasonCode: '',
    Notes: '',
  },
];

beforeAll(async () => {
  await startOrders();
  // Notes whether the order is still the active one while the event is handled, which listeners
  // can rely on because clearActiveOrder comes after it.
  app.on('completedOrder', (order) => heard.push(`completedOrder ${order === Task.getActiveOrderRecord()}`));
});
beforeEach(async () => {
  await emptyDevice();
  vi.spyOn(DevicePosition, 'getGeoLatLong').mockReturnValue({ latitude: 54.5, longitude: -1.25 });
});
afterEach(() => vi.restoreAllMocks());

// Here count is how many activities the order names, and activities is what the device has of
// them. A single open activity is completed by a message of its own ahead of the order's; one
// already completed needs no message. With several, the order's message alone asks the server to
// complete them, and their states on the device stay as they were. Where the activities can't be
// matched nothing is sent, except that a single one still on its way is known by its number.
test.for([
  { title: 'one open activity', activities: [inState('0')], sent: [ofActivity, ofOrder('false')], left: ['1'] },
  { title: 'one whose state is a number', activities: [inState(0)], sent: [ofActivity, ofOrder('false')], left: ['1'] },
  { title: 'one completed activity', activities: [inState('1')], sent: [ofOrder('false')], left: ['1'] },
  { title: 'one activity that is on its way', activities: null, sent: [ofActivity, ofOrder('false')], left: [] },
  { title: 'another activity than it names', activities: [activity(2)], sent: [], left: [undefined] },
  { title: 'several activities', count: 2, activities: [inState('0')], sent: [ofOrder('true')], left: ['0'] },
  { title: 'several activities that are missing', count: 2, activities: null, sent: [], left: [] },
])('an order with $title', ({ activities, count = 1, sent, left }) => {
  const order = bring('a/1', { activities: count });
  Task.onsite(order, false);
  // Replaces the activities only after the arrival, which needs them as they were brought.
  order.set({ Activities: activities });
  TaskUpdate.addUpdateRecord('a/1', '1', 'JobReport');
  heard.length = 0;
  const isSent = sent.length > 0;
  if (!isSent) expectError(/found in the OrderRecord for a\/1$/);
  expect(TaskUpdate.completeOrder(order).commResult.commAccepted).toBe(isSent);
  expect(messages()).toEqual(sent);
  expect((order.data.Activities ?? []).map((item: any) => item.ActivityData?.ActivityStateData?.ActivityState)).toEqual(
    left,
  );
  // The update of the form stays in its store either way. A declined completion leaves the order
  // on site and fires no event.
  expect([order.data.MyOrderState?.name, getStore('TaskUpdateStore').count, heard]).toEqual(
    isSent ? ['completed', 1, ['completedOrder true', 'clearActiveOrder']] : ['onsite', 1, []],
  );
  getStore('TaskUpdateStore').removeAll();
});

test.for([
  { title: 'has been begun', request: { IsDraft: true }, asks: true },
  { title: 'has only been looked at', request: {}, asks: false },
  { title: 'is on its way', request: { IsDraft: true, SubmittedAt: '2027-01-19T10:00:00Z' }, asks: false },
  { title: 'is about another order', request: { IsDraft: true, OrderNumber: 'b' }, asks: false },
])('completing an order asks about a request to the host that $title: $asks', async ({ request, asks }) => {
  const order = bring('a');
  Task.onsite(order, false);
  getStore('TaskDetailStore').setSelectedOrder('a');
  getStore('HostRequestStore').add({ OrderNumber: 'a', FormName: 'MaterialRequest', ...request });
  // Not awaited yet: where a question is asked, the promise settles only after the click below, so
  // awaiting it here would hang. Without a question the result is true at once, and the later
  // await takes both.
  const isConfirmed = confirmsCompletion(order);
  if (asks) await userEvent.click(page.getByRole('alertdialog').getByRole('button', { name: 'No' }));
  expect(await isConfirmed).toBe(!asks);
  getStore('HostRequestStore').removeAll();
});

test('an order with several activities asks about drafts of any, and stays where the server has changed it meanwhile', async () => {
  const order = bring('a', { activities: 2 });
  Task.onsite(order, false);
  getStore('TaskDetailStore').setSelectedOrder('a');
  for (const record of Task.getActivitiesStore('a')!) record.set({ ReviewState: 'Good' });
  const rows = getStore('SubmittedUpdateStore');
  rows.add({ OrderNumber: 'a', ActivityNumber: 'gone', FormName: 'PoleCheck', IsDraft: true });
  // The draft belongs to an activity that the order doesn't have, so it raises no question, and
  // the result is a plain true instead of a promise.
  expect(confirmsCompletion(order)).toBe(true);
  rows.add({ OrderNumber: 'a', ActivityNumber: '2', FormName: 'PoleCheck', IsDraft: true });
  const isConfirmed = confirmsCompletion(order);
  const answer = (name: string) => userEvent.click(page.getByRole('alertdialog').getByRole('button', { name }));
  // The server's copy gets a third activity while the dialog is open. The crew agrees to complete
  // two, so finishing declines, queues nothing and tells the crew that there is more to do.
  answerDetails(details('a', { activities: 3 }));
  await answer('Yes');
  // Whatever was queued so far goes, so that the comparison below sees just what finishing the
  // order adds.
  getStore('MessageLoStore').removeAll();
  expect([await isConfirmed, finishOrder(order), messages()]).toEqual([true, false, []]);
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('there is more to do');
  await answer('OK');
  rows.removeAll();
});
