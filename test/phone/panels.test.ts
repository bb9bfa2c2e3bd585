/*
 * Drives the phone's order panels in a real browser: the action button with its menu, the
 * estimated time, handing an order back and putting it aside. One app is started for all tests,
 * and before each of them the device is emptied and the regular list called up. A test then brings
 * orders, opens them by a row or by an event and presses the buttons that the crew would press.
 * What counts at the end is what can be seen, together with the messages that wait in the queue.
 * The app, its stores and its components are shared, so a test has to bring the orders it needs
 * and cannot count on those of another.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import { Task } from 'Morlan/mobile/logic/Task';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { synchronizeValidation } from 'Morlan/mobile/logic/ValidationDownload';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { connect } from '../configuration/sample';
import { bring, emptyDevice, queued, signIn } from '../orders/support';
import { element, list, row, shown, startPhone } from './support';

const { UNACKNOWLEDGED, DISPATCHED, ENROUTE, ALLOCATED } = Task.ORDER_STATE;

/**
 * Replaced before each test by what emptyDevice returns, and called after it.
 */
let release: Release;

beforeAll(async () => {
  await startPhone();
  // Both reason lists get the same single entry. Its code SKILL is the one that submit later puts
  // into the reason field, so the two must stay equal.
  for (const reason of ['REFER', 'SUSPEND']) {
    PickListUtil.setEntries(`PICKLIST_${reason}_REASON`, [
      { Code: 'SKILL', Description: 'Needs other skills', leaf: true },
    ]);
  }
  // Awaited one after the other: the two singletons start only when the validation download is
  // through.
  await connect();
  await synchronizeValidation();
  for (const singleton of [RepeatingGroupValidation, Validation]) singleton.start();
});

beforeEach(async () => {
  // Has to be set again for each test, because afterEach restores all mocks.
  vi.spyOn(NotificationHandler, 'retrieveNotification').mockResolvedValue();
  release = await emptyDevice();
  app.fire('showRegularTaskList');
});

afterEach(() => {
  release();
  vi.restoreAllMocks();
});

/** What the menu offers, if there is one. */
function offered(): string | undefined {
  // A hidden button gives undefined, which tells "no menu" from a menu without entries; that one
  // would give an empty string.
  if (find('#actionMenuButton')!.hidden) return undefined;
  element('actionMenuButton').click();
  // The menu is closed before its entries are read. They stay in the list's store, and the test
  // goes on without an open menu in front.
  find('#actionsmenu')!.hide();
  return find('#actionlist')!
    .store!.records.map(({ data }) => data.text)
    .join(', ');
}

async function open(orderNumber: string): Promise<void> {
  // The list may draw its rows after the order has come, so the click waits for the row and then
  // looks it up afresh.
  await expect.poll(() => row(orderNumber)).toBeTruthy();
  row(orderNumber).click();
}

async function choose(action: string): Promise<void> {
  element('actionMenuButton').click();
  // The text matches as a part and in any letter case, so the action has to fit one entry of the
  // menu only.
  await userEvent.click(page.elementLocator(element('actionlist')).getByText(action));
}

const alert = () => document.querySelector('dialog')?.textContent;
/**
 * Needs an open dialog; without one the click throws.
 */
const dismiss = () => document.querySelector<HTMLElement>('dialog button')!.click();

// A menu of undefined means that its button is hidden, and "(off)" marks an action button that
// shows but is disabled. With two activities an order en route has both limits: ON SITE is off,
// and the menu lacks the time to complete.
test.each([
  { title: 'unacknowledged', state: UNACKNOWLEDGED, action: 'ACKNOWLEDGE', menu: undefined },
  { title: 'dispatched', state: DISPATCHED, action: 'EN ROUTE', menu: 'Reject, Suspend, Time to complete' },
  { title: 'suspended', state: DISPATCHED, suspended: true, action: 'EN ROUTE', menu: 'Reject, Time to complete' },
  { title: 'allocated', state: ALLOCATED, action: undefined, menu: 'Reject, Suspend, Time to complete' },
  {
    title: 'en route, with activities,',
    state: ENROUTE,
    activities: 2,
    action: 'ON SITE (off)',
    menu: 'Reject, Suspend',
  },
])('an order that is $title offers $action and $menu', ({ state, suspended = false, activities, action, menu }) => {
  const order = bring('a', { activities });
  order.set({ MyOrderState: state, WasSuspended: suspended });
  // Selected first and shown second, straight through the store and the event, so the case does
  // not depend on the list having a row for the order.
  getStore('TaskDetailStore').setSelectedOrder('a');
  app.fire('showTaskInfo', order);
  const { disabled } = find('#actionButton')!;
  // For a hidden button shown gives undefined and the optional call skips the suffix, so the
  // allocated order compares as undefined even if the button is disabled.
  expect([shown('actionButton')?.concat(disabled ? ' (off)' : ''), offered()]).toEqual([action, menu]);
});

describe('the estimated time', () => {
  const value = () => find('#etcField')!.value;

  beforeEach(async () => {
    // The panel is open for a when a test begins; b is there as the order that must not be mixed
    // up with it.
    bring('a');
    bring('b');
    await open('a');
    await choose('Time to complete');
  });

  // From 7 an increase leads to 12, a step of 5. From 3 a decrease ends at 0 instead of below it,
  // and an empty field goes to 0 first, not to 5.
  test.each([
    { from: 7, button: 'btnIncreaseETCTime', to: 12 },
    { from: 3, button: 'btnDecreaseETCTime', to: 0 },
    { from: null, button: 'btnIncreaseETCTime', to: 0 },
  ])('goes from $from to $to by $button', ({ from, button, to }) => {
    find('#etcField')!.value = from;
    element(button).click();
    expect(value()).toBe(to);
    // Cancelling also puts the field back to 0, so the number does not wait there for the next
    // order.
    element('btnETCCancel').click();
    expect([shown('panelETC'), value()]).toEqual([undefined, 0]);
  });

  test('takes digits alone, and is sent when it makes sense', async () => {
    const { input } = find('#etcField')!;
    // Three inputs outside 1 to 10000: zero, nothing, and a text whose digits alone count. From
    // -1.0a001 remain 1, 0, 0, 0 and 1, which is 10001, one more than allowed.
    for (const [typed, minutes] of [
      ['0', 0],
      ['', null],
      ['-1.0a001', 10_001],
    ] as const) {
      await userEvent.clear(input);
      // For the empty case the cleared field is the input itself, so nothing is typed.
      if (typed) await userEvent.type(input, typed);
      element('btnETCSubmit').click();
      // A refused number stays in the field for correction, the crew is told the range, and
      // nothing is queued.
      expect([value(), alert(), queued()]).toEqual([minutes, expect.stringContaining('1 to 10000 minutes'), []]);
      dismiss();
    }
    // Nothing is cleared here, and the field still holds 10001. The keys can only give an allowed
    // number if the click makes the old digits give way. 10000 is the upper limit and still
    // accepted.
    await userEvent.click(input);
    await userEvent.keyboard('10000');
    element('btnETCSubmit').click();
    expect([shown('panelETC'), value(), queued()]).toEqual([undefined, 0, ['PUT orders/a/state UpdateEtc']]);
  });

  test('is for the order that the crew was asked about, whichever opens by itself meanwhile', () => {
    find('#etcField')!.value = 15;
    // News about b arrives while the panel is open for a. The panel must keep its own order and
    // not follow the one that opens, or the minutes would be sent for b.
    app.fire('orderStateUpdated', [{ orderNumber: 'b', state: 'ENR' }]);
    expect([shown('panelETC') !== undefined, value()]).toEqual([true, 15]);
    expect(find('#panelETC #orderLine')!.record?.data.OrderNumber).toBe('a');
    element('btnETCSubmit').click();
    expect([shown('panelETC'), queued()]).toEqual([undefined, ['PUT orders/a/state UpdateEtc']]);
  });

  test('goes with its order, and with no other one', () => {
    // Removing b must leave the panel alone; removing a closes it and resets the field, since
    // there is nothing left to send the time for.
    Task.removeTasks(['b']);
    expect(shown('panelETC')).toBeDefined();
    find('#etcField')!.value = 15;
    Task.removeTasks(['a']);
    expect([shown('panelETC'), value()]).toEqual([undefined, 0]);
  });
});

/** Fills in the form of a panel and sends it. */
async function submit(reason: 'Refer' | 'Suspend', button: string): Promise<void> {
  // The send button can still be disabled when the panel comes up, and a click would then do
  // nothing.
  await expect.poll(() => find(`#${button}` as '#btnrejectsend')!.disabled).toBe(false);
  const form = find(`#${reason === 'Refer' ? 'rejectFormContainer' : 'suspendFormContainer'} inputform`)!;
  form.field(`${reason}ReasonCode`)!.value = 'SKILL';
  // Notes that are already there are kept. This lets a test check typed text after sending, and
  // send the same form a second time.
  form.field(`${reason}ReasonNotes`)!.value ||= 'Needs somebody who can climb';
  element(button).click();
}

test('an order with several activities can only be handed back, which leads on to the lists', async () => {
  bring('a', { activities: 2, isEmergency: true });
  bring('b');
  app.fire('showEmergencyTaskList');
  await open('a');
  // Such an order opens in the reject panel at once, and its details do not show.
  expect([shown('rejectpanel'), shown('taskDetailsPane')]).toEqual([expect.stringContaining('Reject'), undefined]);
  await submit('Refer', 'btnrejectsend');
  await expect.poll(() => shown('rejectpanel')).toBeUndefined();
  expect([list(), queued(), alert()]).toEqual(['emergencyTabPanel', ['PUT orders/a/state Refer'], undefined]);
});

test('an order is handed back with what was filled in and not sent only if the crew agrees', async () => {
  // Its activities are still to come.
  bring('a', { activities: 2 }).set({ Activities: null });
  // This draft is what the crew would lose, and so the reason for the question. The order with
  // several activities in the test before has none and is sent without a dialog.
  getStore('SubmittedUpdateStore').add({ OrderNumber: 'a', ActivityNumber: '2', FormName: 'Safety', IsDraft: true });
  await open('a');
  // The order matters: "No" must leave the order, its panel and the form in place, because the
  // second round sends from the same panel. Only "Yes" queues the message and removes the order.
  for (const [answer, messages] of [
    ['No', []],
    ['Yes', ['PUT orders/a/state Refer']],
  ] as const) {
    await submit('Refer', 'btnrejectsend');
    await expect.poll(alert).toContain('It will be deleted.');
    await userEvent.click(page.getByRole('alertdialog').getByRole('button', { name: answer }));
    await expect.poll(queued).toEqual(messages);
    expect(Task.getOrderRecord('a') === null).toBe(answer === 'Yes');
  }
});

test('an order that the desk has taken the crew off meanwhile can still be handed back', async () => {
  Task.enroute(bring('a'), false);
  await open('a');
  await choose('Reject');
  // The new state arrives between opening the panel and sending it, and must neither close the
  // panel nor block the button. The queue ends with the Refer message alone, so the enroute call
  // above adds none.
  app.fire('orderStateUpdated', [{ orderNumber: 'a', state: 'STD' }]);
  await submit('Refer', 'btnrejectsend');
  await expect.poll(() => shown('rejectpanel')).toBeUndefined();
  expect(queued()).toEqual(['PUT orders/a/state Refer']);
});

test('an order that is put aside gives way to its list, and offers that no more', async () => {
  const order = bring('a', { isEmergency: true });
  app.fire('showEmergencyTaskList');
  await open('a');
  await choose('Suspend');
  await submit('Suspend', 'btnsuspendsend');
  await expect.poll(() => shown('panelsuspend')).toBeUndefined();
  expect([list(), queued()]).toEqual(['emergencyTabPanel', ['PUT orders/a/state Suspend']]);
  // The order is still in its list after being put aside. Opening it again shows that the menu has
  // lost Suspend, while Reject and the time remain.
  await open('a');
  expect([order.data.WasSuspended, offered()]).toEqual([true, 'Reject, Time to complete']);
});

test('what the crew is typing about an order stays when the device takes the next step by itself', async () => {
  signIn();
  Task.enroute(bring('a'), false);
  await open('a');
  await choose('Suspend');
  await expect.poll(() => find('#btnsuspendsend')!.disabled).toBe(false);
  const notes = find('#suspendFormContainer inputform')!.field('SuspendReasonNotes')!;
  notes.value = 'Nobody opens';
  // The device moves the order to on site while the panel is open; the state changes, but panel
  // and notes must survive.
  app.fire('autoOnsite');
  expect([Task.getOrderRecordState('a')?.name, shown('panelsuspend') !== undefined, notes.value]).toEqual([
    'onsite',
    true,
    'Nobody opens',
  ]);
  await submit('Suspend', 'btnsuspendsend');
  await expect.poll(() => shown('panelsuspend')).toBeUndefined();
  expect(queued()).toEqual(['PUT orders/a/state Onsite', 'PUT orders/a/state Suspend']);
  // The order is put aside by now, so the next automatic step must not queue a third message.
  app.fire('autoEnroute');
  expect(queued()).toHaveLength(2);
});

test('an order that has opened by itself stays when another one is put aside', () => {
  const orders = [bring('a'), bring('b')];
  getStore('TaskDetailStore').setSelectedOrder('b');
  app.fire('showTaskInfo', orders[1]!);
  // The event is about a while b is in front, so it must not lead back to the lists.
  app.fire('orderSuspended', orders[0]!);
  expect(shown('taskDetailsPane')).toContain('Order b');
});
