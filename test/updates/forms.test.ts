/*
 * Opens real forms on downloaded orders, fills them in and checks what reaches the order, its
 * activities and the message to the server. Work is started and orders are downloaded once, so the
 * orders are shared and keep what one test changes in them. The updates and the lists of forms are
 * emptied after each test. A form that is opened has a record in the update store, and submitting
 * it turns that record into changes on the device and a queued message.
 */
import { ORDER_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import type { InputForm } from 'Morlan/ux/InputForm';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { downloadOrders, fillIn, findMeterOrder, openForm, startWork } from './filling';

let order: Order;
let form: InputForm;

beforeAll(async () => {
  await startWork();
  await downloadOrders();
  order = findMeterOrder();
});
afterEach(() => {
  getStore('TaskUpdateStore').removeAll();
  getStore('SubmittedUpdateStore').removeAll();
  vi.restoreAllMocks();
});

test('the resource that a form asks for decides of what type the work is, which has to be known', async () => {
  form = await openForm(order, 'FollowUp');
  fillIn(form, { FollowUpNotes: 'Soon' });
  const type = form.field('WorkRequestType')!;
  // With no resource chosen there is no type, and the missing type is marked as an error. TREE
  // sets it to CLEARANCE, and taking the resource away again leaves the type as it is.
  expect(type.mark?.kind).toBe('error');
  fillIn(form, { ResourceCode: 'TREE' });
  expect([type.value, type.mark]).toEqual(['CLEARANCE', undefined]);
  fillIn(form, { ResourceCode: null });
  expect(type.value).toBe('CLEARANCE');
});

test('a refresh brings a form up to date and asks the server for more', async () => {
  // Stands in for the call that would fetch from the server, so that its arguments can be checked.
  const pull = vi.spyOn(NotificationHandler, 'retrieveNotification').mockResolvedValue();
  form = await openForm(order, 'JobReport');
  const [sent] = getStore('TaskUpdateStore').add({ OrderNumber: order.id, SubmittedAt: '2026-05-14T08:00:00Z' });
  // Of the two records, only the one that is still unsent is offered a refresh; the other has gone
  // out with a time of sending.
  TaskUpdate.setRefreshAvailable([form.record!, sent!]);
  expect([form.record!.data.RefreshAvailable, sent!.data.RefreshAvailable]).toEqual([true, false]);
  await TaskUpdate.refresh();
  expect([form.record!.data.RefreshAvailable, pull.mock.calls]).toEqual([false, [[true, true]]]);
});

test('the crew is warned once it has begun more than twenty forms of orders that it isn’t done with', () => {
  const updates = getStore('TaskUpdateStore');
  // Both null and an empty string count as not sent, so all twenty are unsent; the update added
  // next has a time and doesn't count.
  updates.add(Array.from({ length: 20 }, (_, index) => ({ OrderNumber: `${index}`, SubmittedAt: index ? null : '' })));
  updates.add({ OrderNumber: 'sent', SubmittedAt: '2026-05-14T08:00:00Z' });
  // With the order completed, its form is left out and the count is twenty, which isn't too many.
  // Dispatched again, the same form makes it twenty-one.
  order.set({ MyOrderState: ORDER_STATE.COMPLETED });
  TaskUpdate.addUpdateRecord(order.id, '1', 'JobReport');
  expect(TaskUpdate.hasTooManyUnsubmitted()).toBe(false);
  order.set({ MyOrderState: ORDER_STATE.DISPATCHED });
  expect(TaskUpdate.hasTooManyUnsubmitted()).toBe(true);
});

test('rules know every form that the activity asks for, and make none that is kept', async () => {
  const { OrderNumber, ActivityNumber } = order.data;
  const rows = ['SiteSafety', 'JobReport'].map((FormName) => ({
    OrderNumber,
    ActivityNumber: ActivityNumber!,
    FormName,
    SubmittedData: [{ TimeStamp: new Date() }],
  }));
  getStore('SubmittedUpdateStore').add(rows);
  form = await openForm(order, 'JobReport');
  // SiteSafety is on the list but has no update yet, so the rule that copies its notes finds
  // nothing to copy.
  expect(form.field('WorkDoneNotes')!.value).toBe('');
  const [safety] = getStore('TaskUpdateStore').add({ OrderNumber, ActivityNumber, FormName: 'SiteSafety' });
  safety!.set({ SafetyNotes: 'Gas' } as object);
  // Without its record the form is opened afresh, and the rule runs again, now with the notes of
  // the other form.
  getStore('TaskUpdateStore').remove(form.record!);
  form = await openForm(order, 'JobReport');
  expect(form.field('WorkDoneNotes')!.value).toBe('Gas');
  // Two records in all: had the rule's look at SiteSafety on the first opening left a record
  // behind, there would be a third.
  expect(getStore('TaskUpdateStore').allRecords).toEqual([safety, form.record]);
});

test('what a form changes in an order with several activities reaches all of them', async () => {
  const other = getStore('TaskDetailStore').allRecords.find(({ data }) => data.JobCode === 'T10')!;
  const activities = Task.getActivitiesStore(other.data.OrderNumber)!;
  form = await openForm(activities.first!, 'MeterReading');
  fillIn(form, { MeterReadingValue: 1, MeterAccessNotes: 'Ask for the key' });
  expect(await TaskUpdate.submit()).toBe(true);
  // The set shrinks to one entry only if each activity has the same notes, though the form was
  // opened for the first.
  expect(new Set(activities.records.map(({ data }: any) => data.AccessNotes))).toEqual(new Set(['Ask for the key']));
  const message = JSON.parse(String(getStore('MessageLoStore').last!.data.params));
  const { ExtendedOrderData, ExtendedActivityData } = message.OrderUpdate.ActivityUpdateData;
  // A value that holds for the whole order travels in the order's part of the message, and the
  // activity's part is left out.
  expect([ExtendedOrderData.OrderRecord.AccessNotes, ExtendedActivityData]).toEqual(['Ask for the key', undefined]);
});

test('a pole check changes its pole, and the order for all poles', async () => {
  const other = getStore('TaskDetailStore').allRecords.find(({ data }) => data.JobCode === 'I10')!;
  const [pole, next] = Task.getActivitiesStore(other.data.OrderNumber)!.records;
  // Read before the form is sent, to show that the height of the neighbouring pole is untouched.
  const height = next!.get('PoleHeight' as never);
  form = await openForm(pole!, 'PoleCheck');
  // F1 is the height and belongs to this pole; F3 goes to the order and all its poles. F10 is
  // twenty past midnight local time: in a zone ahead of UTC that is still the 19th in UTC, so the
  // date in the message must be taken from the local day to be 2027-01-20.
  fillIn(form, { F1: 14.5, F3: 'TB-0118', F10: new Date(2027, 0, 20, 0, 20) });
  expect(await TaskUpdate.submit()).toBe(true);
  expect([pole!.data, next!.data, other.data]).toMatchObject([
    { PoleHeight: 14.5, LastPoleChecked: 'TB-0118' },
    { PoleHeight: height, LastPoleChecked: 'TB-0118' },
    { LastPoleChecked: 'TB-0118' },
  ]);
  const message = JSON.parse(String(getStore('MessageLoStore').last!.data.params));
  expect(message.OrderUpdate.ActivityUpdateData).toMatchObject({
    ExtendedOrderData: { OrderRecord: { LastPoleChecked: 'TB-0118' } },
    ExtendedActivityData: { Inspection: { PoleHeight: 14.5 } },
    UpdateData: { PoleCheck: { Defect: { RepairBy: '2027-01-20' } } },
  });
});
