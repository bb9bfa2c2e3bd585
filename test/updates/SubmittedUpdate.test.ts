/*
 * Follows the list of forms that each activity has to send, from the model that creates it to the
 * check whether an order can be completed. Building the list fills one store with a row per form
 * and a second one with what the screens show. Stamps and draft marks then change those rows, and
 * the activity's own state record follows the latest sending. Model, order and list have to come
 * in that sequence, since the later calls look up rows that already exist.
 */
import { getStore } from 'Mobile/store/getStore';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { Task } from 'Morlan/mobile/logic/Task';
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { emptyDevice, startOrders } from '../orders/support';
import { expectError, lines } from '../support/setup';
import { bring, forgetForms, send } from './support';

beforeAll(startOrders);
beforeEach(async () => {
  // Undoes the faked clock of the test before, ahead of the asynchronous work on the device.
  vi.useRealTimers();
  forgetForms('a', 'b');
  await emptyDevice();
});

const shown = () =>
  getStore('SubmittedUpdateViewStore').records.map(({ data }) => `${data.OrderNumber} ${data.FormTitle}`);
const row = (formName: string) => getStore('SubmittedUpdateStore').findAllExact('FormName', formName)!.data;

test('the forms of an activity are listed once, by their titles, and the screens show them in their order', () => {
  // The ordinals come out as 3, 2 and 1, so the last entry ranks first. The two entries named
  // Unknown end up as one row, shown by its bare name because it has no title of its own.
  const forms = ['Unknown', 'PoleCheck', 'Unknown'].map((Name, i) => ({ Name, IsMandatory: 'true', Ordinal: 3 - i }));
  send('A', '', { Forms: { Form: forms } });
  send('B', '', { Forms: { Form: { Name: 'JobReport', IsMandatory: 'false', Ordinal: 1 } } });
  const [first, second] = [bring('a', { model: 'A' }), bring('b', { model: 'B' })];
  expect(shown()).toEqual([]);
  SubmittedUpdate.buildSubmittedUpdates(first);
  expect(shown()).toEqual(['a Unknown', 'a Pole check']);
  // The model changes after the list of the first order was built. Building that list again below
  // still gives the old forms: rows that exist are kept, and the screens switch to the order built
  // last.
  send('A', 'Other');
  SubmittedUpdate.buildSubmittedUpdates(second);
  expect(shown()).toEqual(['b Job report']);
  SubmittedUpdate.buildSubmittedUpdates(first);
  expect(shown()).toEqual(['a Unknown', 'a Pole check']);
});

test('a form is a draft from the first change until it is sent, and keeps the times of sending, newest first', () => {
  // Only Date is faked; real timers keep running for whatever waits on them.
  vi.useFakeTimers({ toFake: ['Date'] });
  send('A', 'One! Two');
  SubmittedUpdate.buildSubmittedUpdates(bring('a', { model: 'A' }));
  const state = () => ({
    isDraft: SubmittedUpdate.hasUnsubmittedDraftRecord('a', '1'),
    isNeeded: SubmittedUpdate.hasUnsubmittedMandatoryRecord('a', '1'),
  });
  // A form that was never sent has an empty string here rather than an empty list, so code that
  // reads the sendings must cope with both.
  expect([state(), row('One').SubmittedData]).toEqual([{ isDraft: false, isNeeded: true }, '']);
  const [first, second] = [new Date(2026, 2, 10, 9), new Date(2026, 2, 10, 10)];
  // Each round makes a draft and sends it. The hour serves as the id of the form, so the ids 9 and
  // 10 tell the two sendings apart, and 10 has to come out first.
  for (const now of [first, second]) {
    vi.setSystemTime(now);
    SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', true, 'a', '1', 'One');
    expect(state().isDraft).toBe(true);
    SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', false, 'a', '1', 'One');
    SubmittedUpdate.addSubmittedTimestamp('a', '1', 'One', `${now.getHours()}`);
  }
  expect([state(), row('One').SubmittedData]).toEqual([
    { isDraft: false, isNeeded: false },
    [
      { TimeStamp: second, FormId: '10' },
      { TimeStamp: first, FormId: '9' },
    ],
  ]);
  expect(getStore('ActivityStateStore').getActivityStateRecord('a', '1')!.data).toMatchObject({
    LastFormSent: second,
    ReviewState: 'Pending',
  });
});

test('a send that the server refuses never was: others of the form, and of its activity, count as before', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  send('A', 'One! Two');
  SubmittedUpdate.buildSubmittedUpdates(bring('a', { model: 'A' }));
  // One is sent at hour 0 and again at hour 2, Two at hour 1, each with its hour as the id.
  for (const [hour, formName] of ['One', 'Two', 'One'].entries()) {
    vi.setSystemTime(new Date(2026, 2, 10, hour));
    SubmittedUpdate.addSubmittedTimestamp('a', '1', formName, `${hour}`);
  }
  const sendsOf = (name: string) => (row(name).SubmittedData || []).map(({ FormId }) => FormId);
  const left = () => ({
    sends: [sendsOf('One'), sendsOf('Two')],
    last: getStore('ActivityStateStore').getActivityStateRecord('a', '1')!.data.LastFormSent?.getHours(),
    isNeeded: SubmittedUpdate.hasUnsubmittedMandatoryRecord('a', '1'),
  });
  // The steps build on one another. An unknown id changes nothing; taking back 2 makes Two's hour
  // 1 the last sending of the activity; taking back 1 leaves hour 0. Only when 0 goes too is the
  // mandatory form One needed again.
  const found = ['unknown', '2', '1', '0'].map((formId) => {
    SubmittedUpdate.removeSubmittedTimestamp('a', formId);
    return left();
  });
  expect(found).toEqual([
    { sends: [['2', '0'], ['1']], last: 2, isNeeded: false },
    { sends: [['0'], ['1']], last: 1, isNeeded: false },
    { sends: [['0'], []], last: 0, isNeeded: false },
    { sends: [[], []], last: undefined, isNeeded: true },
  ]);
});

test('a form that is on no list is neither stamped nor marked', () => {
  const message = 'Cannot find the SubmittedUpdate record for Order a Activity 1 FormName One';
  expectError(message);
  SubmittedUpdate.addSubmittedTimestamp('a', '1', 'One', '');
  SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', true, 'a', '1', 'One');
  // Both calls log the same message, but a lost stamp is an error and a lost draft mark a mere
  // warning.
  expect(lines.filter((line) => line.message === message).map(({ level }) => level)).toEqual(['ERROR', 'WARN']);
  expect(getStore('ActivityStateStore').getActivityStateRecord('a', '1')).toBeUndefined();
});

describe('an order with a single activity can be completed', () => {
  // The stamps add up from left to right, so the column Two means that One was sent as well. A
  // mandatory form must always be sent. Without one, an ordinary model asks for nothing, while a
  // one-step model still wants one form: One is enough in the third row, but not in the fourth,
  // where Two is mandatory.
  test.each([
    { forms: 'One! Two!', IsOneStep: false, after: { nothing: false, One: false, Two: true } },
    { forms: 'One Two', IsOneStep: false, after: { nothing: true, One: true, Two: true } },
    { forms: 'One Two', IsOneStep: true, after: { nothing: false, One: true, Two: true } },
    { forms: 'One Two!', IsOneStep: true, after: { nothing: false, One: false, Two: true } },
  ])('once what $forms asks for is sent (one-step: $IsOneStep)', ({ forms, IsOneStep, after }) => {
    send('A', forms, { IsOneStep });
    const order = bring('a', { model: 'A' });
    // Before the crew is on site the answer is no, even for a model without mandatory forms.
    expect(Task.isOrderCompletable(order)).toBe(false);
    Task.onsite(order, false);
    // New details have come, and the activity hasn't.
    order.set({ Activities: null });
    const found = Object.keys(after).map((formName) => {
      if (formName !== 'nothing') SubmittedUpdate.addSubmittedTimestamp('a', '1', formName, '');
      return [formName, Task.isOrderCompletable(order)];
    });
    expect(Object.fromEntries(found)).toEqual(after);
  });
});
