/*
 * Lets one of several waiting messages be refused, without a server, and checks what this does to
 * the rest of the queue, to order "a" and to its forms. A row of the table names steps of `WORK`,
 * which run in turn and fill the queue. `nameOf` turns the messages into short names, by which the
 * row picks the refused one and lists those left. Order "b" is there to show that work on another
 * order is not withdrawn.
 */
import { ACTIVITY_STATE, type Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue, type QueuedMessage } from 'Morlan/mobile/comm/Queue';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { activity, bring, emptyDevice, startOrders } from '../orders/support';

let order: Order;
let other: Order;

/**
 * The table expects this state as "0", both while the order is being worked on and after a refusal
 * has returned it.
 */
const workable = { ...activity(1), ActivityData: { ActivityStateData: { ActivityState: ACTIVITY_STATE.WORKABLE } } };
/**
 * The step's name is the one key of the body, from which `nameOf` reads it: `{"Suspend":{}}` gives
 * "a/state Suspend".
 */
const step = (name: string) => Comm.queuePutRequest(resource`orders/a/state`, JSON.stringify({ [name]: {} }));

/** Sends a form, the one that was begun if there is one, and a photo behind it. */
function send(FormName: string, FilePath = `${FormName}.jpg`): void {
  const key = { OrderNumber: 'a', ActivityNumber: '1' };
  const form = ['a', '1', FormName] as const;
  // Uses the record that `reportAnew` has begun, if there is one, so that `reportAgain` sends that
  // one and adds no further copy.
  const update = TaskUpdate.getUnsubmittedUpdateRecord(...form) ?? TaskUpdate.addUpdateRecord(...form);
  const photo = { FileName: FilePath, Url: FilePath, Size: 5, Downloaded: true };
  update.set({ SubmittedAt: '2026-05-14T08:00:00Z', LocalFileUrls: [photo] });
  getStore('SubmittedUpdateStore').add({ ...key, FormName });
  const OrderUpdate = { ...key, ActivityUpdateData: { FormId: update.id, FormName } };
  Comm.queuePutRequest(resource`orders/a/update`, JSON.stringify({ OrderUpdate }), {
    callbackEvent: 'taskUpdateResponse',
  });
  // The id ties the photo to its form. These `params` stay an object, while those of the other
  // messages are JSON text, and `nameOf` tells them apart by this.
  const upload = { FormId: update.id, FilePath, FileName: FilePath, Size: 5 };
  Comm.queuePutRequest('/Vuv/upload', upload, { messageType: Queue.msgType.formAttachment });
}

/** What the crew does, one after the other. */
const WORK = {
  report: () => send('JobReport'),
  secure: () => send('SiteSafety'),
  // The sent copy goes while its message still waits, and an empty one is begun. After a refusal
  // the photo therefore has to get into the newer form.
  reportAnew() {
    TaskUpdate.removeSubmittedUpdateRecord('a', '1', 'JobReport');
    TaskUpdate.addUpdateRecord('a', '1', 'JobReport');
  },
  reportAgain: () => send('JobReport', 'again.jpg'),
  complete: () => TaskUpdate.completeOrder(order),
  suspend: () => step('Suspend'),
  // The order leaves the device at once, although the message about it still waits, so a later
  // refusal finds no order to return.
  refer() {
    step('Refer');
    Task.removeTasks(['a'], true);
  },
  goOn: () => Task.enroute(other),
};

/** "a/state Complete", "a/update JobReport", "JobReport.jpg" */
function nameOf({ data: { url, params } }: QueuedMessage): string {
  if (typeof params === 'object') return params!.FilePath;
  const { OrderUpdate, ...others } = JSON.parse(params);
  return `${url.split('/orders/')[1]} ${OrderUpdate?.ActivityUpdateData.FormName ?? Object.keys(others)[0]}`;
}

const waiting = () => getStore('MessageLoStore').allRecords;

beforeAll(async () => {
  await startOrders();
  TaskUpdate.start();
});
beforeEach(async () => {
  await emptyDevice();
  order = bring('a');
  other = bring('b');
  order.set({ Activities: [workable] });
  Task.onsite(order, false);
  // Counts the calls without running the real comparison. It is set for each test because
  // `afterEach` restores it.
  vi.spyOn(TaskRefresh, 'compare').mockReturnValue();
});
afterEach(() => {
  Task.removeTasks(['a', 'b'], true);
  vi.restoreAllMocks();
});

const SAFETY = ['a/update SiteSafety', 'SiteSafety.jpg'];
const NEXT = 'b/state Enroute';
const returned = { state: 'dispatched', isDue: true, activity: '0' };

// With "report secure complete goOn", refusing the JobReport withdraws its photo and the
// completion, returns the order and leaves the SiteSafety form and order "b" alone. If the order
// has already left the device, as after `refer`, the photo and the later step stay queued. A
// refused completion of the activity leaves the order completed.
test.for<{
  work: string;
  refused: string;
  left: string[];
  is: object | undefined;
  forms?: string[];
  isCompared?: boolean;
}>([
  {
    work: 'report secure',
    refused: 'a/update JobReport',
    left: SAFETY,
    is: { state: 'onsite', isDue: false, activity: '0' },
    forms: ['begun JobReport JobReport.jpg', 'sent SiteSafety'],
    isCompared: false,
  },
  {
    work: 'report secure complete goOn',
    refused: 'a/update JobReport',
    left: [...SAFETY, NEXT],
    is: returned,
    forms: ['begun JobReport JobReport.jpg', 'sent SiteSafety'],
  },
  {
    work: 'report reportAnew secure complete goOn',
    refused: 'a/update JobReport',
    left: [...SAFETY, NEXT],
    is: returned,
    forms: ['begun JobReport JobReport.jpg', 'sent SiteSafety'],
  },
  {
    work: 'report reportAnew secure reportAgain complete goOn',
    refused: 'a/update JobReport',
    left: [...SAFETY, NEXT],
    is: returned,
    forms: ['begun JobReport JobReport.jpg again.jpg', 'sent SiteSafety'],
  },
  {
    work: 'secure complete goOn',
    refused: 'a/1/state Complete',
    left: [...SAFETY, 'a/state Complete', NEXT],
    is: { state: 'completed', isDue: false, activity: '1' },
    forms: ['sent SiteSafety'],
    isCompared: false,
  },
  {
    work: 'complete goOn',
    refused: 'a/state Complete',
    left: [NEXT],
    is: returned,
  },
  {
    work: 'report refer goOn',
    refused: 'a/update JobReport',
    left: ['JobReport.jpg', 'a/state Refer', NEXT],
    is: undefined,
    isCompared: false,
  },
  { work: 'secure refer goOn', refused: 'a/state Refer', left: [...SAFETY, NEXT], is: undefined },
  {
    work: 'suspend secure goOn',
    refused: 'a/state Suspend',
    left: [...SAFETY, NEXT],
    is: returned,
    forms: ['sent SiteSafety'],
  },
])('the server refuses $refused: $work', ({ work, refused, left, is, forms = [], isCompared = true }) => {
  for (const name of work.split(' ')) WORK[name as keyof typeof WORK]();
  // With `reportAgain` two messages have the same name. `find` takes the earlier one, and the
  // later form is withdrawn along with it.
  const message = waiting().find((each) => nameOf(each) === refused)!;
  // The refusal is announced while the message is still in the queue, and only then is it taken
  // out.
  Comm.fire('messageRefused', message);
  Queue.dequeueMessage(message);
  expect(waiting().map(nameOf)).toEqual(left);
  // An order that has gone gives an empty object here, so `state` becomes undefined, as the rows
  // with `refer` expect.
  const { MyOrderState, MyIsOrderModified: isDue, Activities } = Task.getOrderRecord('a')?.data ?? {};
  const state = MyOrderState && {
    state: MyOrderState.name,
    isDue,
    activity: Activities[0].ActivityData.ActivityStateData.ActivityState,
  };
  expect(state).toEqual(is);
  // Photos are listed for begun forms only. "begun JobReport JobReport.jpg again.jpg" thus shows
  // the refused form's photo ahead of the newer one's.
  const updates = getStore('TaskUpdateStore').allRecords.map(({ data }) =>
    data.SubmittedAt
      ? `sent ${data.FormName}`
      : ['begun', data.FormName, ...data.LocalFileUrls!.map(({ Url }) => Url)].join(' '),
  );
  expect(updates).toEqual(forms);
  // `Number` makes 1 of true and 0 of false, so a second comparison would fail too.
  expect(TaskRefresh.compare).toHaveBeenCalledTimes(Number(isCompared));
});
