/*
 * Runs the phone's screens in a browser to check how update forms follow the state of their order:
 * which buttons are offered, when sending a form also completes the order, and what reaches the
 * database. Orders are moved by firing orderStateUpdated through becomes, and a form is opened by
 * its row through openFirstForm. What emptyDevice returns is kept in a variable shared by the
 * tests and called after each of them, so they have to run one after another.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { openForm } from 'Morlan/mobile/logic/update/openForm';
import type { FormSubject } from 'Morlan/ux/InputForm';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type } from '../forms/support';
import { emptyDevice, queued } from '../orders/support';
import { bring, forgetForms, send } from '../updates/support';
import { element, list, shown, startPhone } from './support';

let release: Release;

beforeAll(startPhone);
beforeEach(async () => {
  release = await emptyDevice();
  forgetForms('a', 'b');
  app.fire('showRegularTaskList');
});
afterEach(() => release());

/**
 * Sends a list of one update. ENR leads to en route, ONS to on site and STD back to dispatched.
 * Tests read the screen on the very next line, so the listeners have to be done when fire returns.
 */
const becomes = (orderNumber: string, state: 'ENR' | 'ONS' | 'STD') =>
  app.fire('orderStateUpdated', [{ orderNumber, state }]);

/**
 * Needs an order on site, with its list of forms on screen. The row is looked up anew on each poll
 * and again for the click, so an element that was replaced meanwhile is not used. The last wait
 * matters because callers read openForm.form or the send button right away.
 */
async function openFirstForm(): Promise<void> {
  const row = () => element('updateFormList').querySelector<HTMLElement>('.ui-list-row');
  await expect.poll(row).toBeTruthy();
  row()!.click();
  await expect.poll(() => openForm.isReady).toBe(true);
}

test('an order that opens by itself offers no forms of the one before', () => {
  send('A', 'SiteSafety!');
  for (const number of ['a', 'b']) bring(number, { model: 'A' });
  becomes('a', 'ONS');
  element('detailButton').click();
  // The form button takes the place of the detail button for a, which is on site. Once b goes en
  // route and opens by itself, the pair has to be the other way round.
  expect([shown('detailButton'), shown('updateFormButton')]).toEqual([undefined, expect.anything()]);
  becomes('b', 'ENR');
  expect([shown('detailButton'), shown('updateFormButton')]).toEqual([expect.anything(), undefined]);
});

test('a form has to be held down as soon as it is known that it completes its order', async () => {
  send('A', 'SiteSafety!');
  const order = bring('a', { model: 'A' });
  becomes('a', 'ONS');
  // The order now asks for version 2, which has not arrived yet, so the button still says Send and
  // needs no hold. Version 2 comes while the form is open, and the button has to change in place.
  order.set({ CompletionModelVersion: 2 });
  await openFirstForm();
  const button = find('#sendButton')!;
  expect([button.text, button._tapHoldEnabled]).toEqual(['Send', false]);
  send('A', 'SiteSafety!', { Version: 2, IsOneStep: true });
  await expect.poll(() => [button.text, button._tapHoldEnabled]).toEqual(['Send + Complete', true]);
});

test('a form is left when the desk takes the crew off its order, and what was begun is there the next time', async () => {
  send('A', 'SiteSafety!');
  const order = bring('a', { model: 'A' });
  becomes('a', 'ONS');
  await openFirstForm();
  const form = openForm.form!;
  const line = find('#taskUpdatePane #orderLine')!;
  expect(line.record).toBe(order);
  app.fire('onReceiveNotification', 'News shows below it');
  const news = element('notificationpane').getBoundingClientRect();
  // The news may start at the lower edge of the order line but not above it, or it would cover
  // which order the form is for.
  expect(news.top).toBeGreaterThanOrEqual(line.element.getBoundingClientRect().bottom);
  element('notificationpane').click();
  type(form.field('SafetyNotes')!, 'Gas');
  becomes('a', 'STD');
  expect([shown('taskUpdatePane'), list(), openForm.subject]).toEqual([undefined, 'emergencyTabPanel', undefined]);
  becomes('a', 'ONS');
  await openFirstForm();
  // Reads through the form object taken before the order left, so 'Gas' has to be in that same
  // object after the form was opened again.
  expect([form.field('SafetyNotes')!.value, order.data.MyOrderState]).toEqual(['Gas', Task.ORDER_STATE.ONSITE]);
});

test.for([
  {
    question: 'warnings',
    raise: () => {
      const check: FormSubject['check'] = ({ warnings }) => warnings.push({ field: 'SafetyNotes', message: 'None?' });
      Object.assign(openForm.subject!, { check });
    },
  },
  {
    question: 'other forms',
    raise: () => SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', true, 'a', '1', 'JobReport'),
  },
])(
  'a form goes after a question about $question, but completes no order that the desk has taken',
  async ({ raise }) => {
    // Two forms are named because the second case makes a draft of JobReport while the first form
    // is being sent.
    send('A', 'SiteSafety! JobReport', { IsOneStep: true });
    const order = bring('a', { model: 'A' });
    becomes('a', 'ONS');
    await openFirstForm();
    raise();
    const button = find('#sendButton')!;
    // Fires the end of the hold directly, so no second has to pass.
    button.fire('tapholdend', button);
    const message = page.getByRole('alertdialog');
    await expect.element(message).toBeVisible();
    // The order is taken away between the question and its answer. Yes then still queues the form,
    // but the order stays dispatched and the crew is told why.
    becomes('a', 'STD');
    await userEvent.click(message.getByRole('button', { name: 'Yes' }));
    await expect.element(message).toHaveTextContent('Order a was not completed: you are no longer on site with it.');
    await userEvent.click(message.getByRole('button', { name: 'OK' }));
    expect([queued(), order.data.MyOrderState, list()]).toEqual([
      ['PUT orders/a/update OrderUpdate'],
      Task.ORDER_STATE.DISPATCHED,
      'emergencyTabPanel',
    ]);
  },
);

test('a form and the completion of its order are stored together, so that neither gets lost alone', async () => {
  send('A', 'SiteSafety', { IsOneStep: true });
  const [order] = [bring('a', { model: 'A' }), bring('b')];
  becomes('a', 'ONS');
  await openFirstForm();
  // Earlier writes are finished before the spy is set, so the map holds only what sending causes.
  await Promise.all([TaskPersist.flush(), getStore('TaskUpdateStore').load()]);
  const written = new Map<string, IDBTransaction>();
  const { put } = IDBObjectStore.prototype;
  // Has to be a function with its own this, which is the store being written to. A queued request
  // is noted by the part of its url after /resources/, such as orders/a/update, and other rows by
  // the store's name. The original put was taken out beforehand, as calling it by name here would
  // lead back into the spy.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, row) {
    written.set(row.url?.split('/resources/')[1] ?? this.name, this.transaction);
    return put.call(this, row);
  });
  const button = find('#sendButton')!;
  button.fire('tapholdend', button);
  await expect.poll(list).toBeTruthy();
  // Waits for the order's own writes while the spy is still in place.
  await TaskPersist.flush();
  vi.restoreAllMocks();
  expect(order.data.MyOrderState).toEqual(Task.ORDER_STATE.COMPLETED);
  const places = ['orders/a/update', 'SubmittedUpdateModel', 'orders/a/state', 'TaskDetailPersistModel'];
  // The set shrinks to one entry only if all four writes share a transaction. A place that was
  // never written gives undefined and fails the test too.
  expect([...new Set(places.map((place) => written.get(place)))]).toEqual([expect.any(IDBTransaction)]);
});
