/*
 * Checks how a link from another app fills in a form on the device, when it is refused and what
 * the crew is told. receive builds such a link, passes it to MobileApp, waits until the stored
 * link is gone and hands back the notifications that came. Before each test the device is emptied
 * and order a gets an open PoleCheck form, kept in update, with F3 old and F9 ROT, against which
 * changes are measured. The last test goes the other way and builds a link out of the client.
 */
import { app } from 'Mobile/app';
import { MobileApp } from 'Mobile/MobileApp';
import { ORDER_STATE } from 'Mobile/model/TaskDetailModel';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { ExternalInterface as AppLinks } from 'Morlan/mobile/common/ExternalInterface';
import { localValues } from 'Morlan/mobile/common/localValues';
import { ExternalInterface } from 'Morlan/mobile/logic/ExternalInterface';
import { formsBeingSent } from 'Morlan/mobile/logic/forms/formsBeingSent';
import { Task } from 'Morlan/mobile/logic/Task';
import { openForm, UpdateSubject } from 'Morlan/mobile/logic/update/openForm';
import type { Container } from 'framework/ui/Container';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { type } from '../forms/support';
import {
  activities,
  activity,
  answerActivities,
  answerDetails,
  details,
  emptyDevice,
  startOrders,
} from '../orders/support';
import { expectError } from '../support/setup';
import { bring, forgetForms, send } from '../updates/support';

const DEFECTS = 'PICKLIST_DEFECT';
const GOOD = 'Form PoleCheck has been updated';
const REFUSED = 'Invalid input from external app';

let root: Root;
let update: Update;
const banners: string[] = [];

beforeAll(async () => {
  await startOrders();
  root = new Root();
  for (const name of ['PICKLIST_ASSET', 'PICKLIST_DEFECT_CLASS', 'PICKLIST_INSULATOR']) {
    PickListUtil.setEntries(name, []);
  }
  // ROT belongs to the key POLE alone, so the class WIRE makes it an impossible defect.
  PickListUtil.setEntries(DEFECTS, [{ Code: 'ROT', FilterKey: 'POLE' }]);
  ExternalInterface.start();
  app.on('onReceiveNotification', (text) => banners.push(text));
});

beforeEach(async () => {
  forgetForms('a');
  const release = await emptyDevice();
  send('A', 'PoleCheck');
  Task.onsite(bring('a', { model: 'A' }));
  const values = { OrderNumber: 'a', ActivityNumber: '1', FormName: 'PoleCheck', F3: 'old', F9: 'ROT' };
  [update] = getStore('TaskUpdateStore').add({ ...values, FormId: 'f 1' }) as [Update];
  banners.length = 0;
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return release;
});

/** Another app opens the client with these values for the form. Gives what the crew is told. */
async function receive(data: unknown, { formId = 'f 1', formName = 'PoleCheck', word = 'updateform' } = {}) {
  // A string goes in as it is, which lets a test send broken JSON; stringify would turn it into a
  // valid quoted text.
  const json = encodeURIComponent(typeof data === 'string' ? data : JSON.stringify(data));
  const form = `formid=${encodeURIComponent(formId)}&formname=${formName}`;
  MobileApp.captureExternalInterfaceUrl(`trekwell://${word}?${form}&data=${json}`);
  await expect.poll(() => localValues.get('externalInterfaceURLScheme')).toBeNull();
  // Taking the banners out leaves the next call with only its own.
  return banners.splice(0);
}

const isDraft = () => getStore('SubmittedUpdateStore').findAllExact('FormName', 'PoleCheck')!.data.IsDraft;

test('a link waits for the orders and forms of the session', async () => {
  MobileApp.captureExternalInterfaceUrl(
    'trekwell://updateform?formid=f%201&formname=PoleCheck&data={"Pole.Tag":"1/2"}',
  );
  // The pause gives a link that doesn't wait the time to show itself, as F3 would then no longer
  // be old.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(update.get('F3' as never)).toBe('old');
  app.fire('taskDetailStoreSynced');
  app.fire('taskRefreshComplete', false, []);
  await expect.poll(() => update.get('F3' as never)).toBe('1/2');
  // One more pause, so that a second notification for the same link would be caught.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(banners).toEqual([GOOD]);
});

test('it sets the fields that the form has, as if the crew had typed them', async () => {
  // A sent copy of the same form, which has to be gone once the open one has changed.
  getStore('TaskUpdateStore').add({ ...update.data, FormId: 'sent', SubmittedAt: '2026-01-01T00:00:00Z' });
  const data = {
    'Pole.Height': '12.5',
    'Pole.IsClimbable': true,
    'Defect.Class': 'WIRE',
    'Pole.Tag': { no: 'text' },
    Tag: 'no whole path',
    Crossarms: 'a group',
  };
  expect(await receive(data, { word: 'UpdateForm' })).toEqual([GOOD]);
  // The text 12.5 becomes a number, while the object meant for F3 and the names that lead to no
  // field change nothing.
  expect(update.data).toMatchObject({ F1: 12.5, F5: true, F8: 'WIRE', F3: 'old', G1: null });
  // That defect isn't one of wires.
  expect(update.data).toMatchObject({ F9: null, ModifiedHVFields: ['F1', 'F5', 'F8'] });
  expect([isDraft(), getStore('TaskUpdateStore').getById('sent')]).toEqual([true, undefined]);
  // Where no value can be taken there is neither a change nor a notification. An empty text, on
  // the other hand, counts as a value and clears the number.
  expect(await receive({ Nothing: 1 })).toEqual([]);
  expect([await receive({ 'Pole.Height': 'too high' }), update.get('F1' as never)]).toEqual([[], 12.5]);
  expect([await receive({ 'Pole.Height': '' }), update.get('F1' as never)]).toEqual([[GOOD], null]);
});

test('an open form shows what has come, and keeps what is being typed', async () => {
  const pane = root.add({ xtype: 'container', layout: 'card' }) as Container;
  await openForm.open(pane, new UpdateSubject(Task.getOrderRecord('a')!, 'PoleCheck'));
  const form = openForm.form!;
  // F12 is typed before the link sets F3. Afterwards the form has the new F3, and the typed text
  // is found in the record.
  type(form.field('F12')!, 'typed');
  await receive({ 'Pole.Tag': 'new' });
  expect([form.values.F3, update.get('F12' as never)]).toEqual(['new', 'typed']);
  openForm.close();
});

test('it fills in a request that belongs to no order', async () => {
  const [request] = getStore('HostRequestStore').add({ FormName: 'PartRequest', FormId: 'r' });
  const named = { word: 'hostrequest', formName: 'PartRequest', formId: 'r' };
  expect(await receive({ PartNumber: 'P/7' }, named)).toEqual(['Form PartRequest has been updated']);
  expect(request!.data).toMatchObject({ PartNumber: 'P/7', IsDraft: true });
});

// Each row gives the end of the title, a step that puts the form in that state, part of the
// message and, where needed, what differs in the link. The step is a function because update is
// filled only before each test, after the table has been built.
test.each<[string, () => unknown, string, Parameters<typeof receive>[1]?]>([
  ['that is not there', () => {}, REFUSED, { formId: 'f' }],
  ['of another name', () => {}, REFUSED, { formName: 'SiteSafety' }],
  ['that was sent', () => update.set({ SubmittedAt: '2026-01-01T00:00:00Z' }), REFUSED],
  ['that is being sent', () => formsBeingSent.add(update), REFUSED],
  ['of a completed order', () => Task.getOrderRecord('a')!.set({ MyOrderState: ORDER_STATE.COMPLETED }), REFUSED],
  ['that the host is checking', () => update.set({ Validating: true }), 'External input not allowed while'],
  [
    'that the host has passed',
    () => update.set({ LastHostValidationStatus: 1, HostValidationId: 'h' }),
    'Validation completed. Unlock form',
  ],
])('a form %s takes nothing', async (_, prepare, told, named) => {
  prepare();
  expect(await receive({ 'Pole.Tag': 'new' }, named)).toEqual([expect.stringContaining(told)]);
  expect(update.get('F3' as never)).toBe('old');
});

test.each(['{', 'null'])('what can’t be read, %s, changes nothing and is told', async (data) => {
  // The text null is valid JSON but holds no fields, so it has to end like the broken one.
  expectError('Error handling external interface URL scheme launch');
  expect(await receive(data)).toEqual(['Error handling launch from external app']);
});

test('another app learns where an activity is, however the server writes that', () => {
  // One coordinate comes wrapped in an object with content, the other as plain text. They are put
  // in activity 1, the one that the form names.
  const BusinessRuleData = { PositionLatitude: { content: 54.5 }, PositionLongitude: '-2.6' };
  answerDetails(details('a', { activities: 2 }));
  answerActivities(activities('a', { ...activity(1), ActivityData: { BusinessRuleData } }, activity(2)));
  expect(AppLinks.buildAppURL('otherapp://open', 'a', update)).toContain('latitude=54.5&longitude=-2.6');
});
