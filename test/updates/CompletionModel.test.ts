/*
 * Runs the download of completion models against a sample server, and the form workflows that grow
 * out of them. An order is brought to the device and set on site, which looks up its model and
 * asks the server where none fits. While the queue is held, a test can look at the state before
 * the answer; answered() then lets the queue go and reports what was asked. Events land in a
 * shared list that is emptied before each test, together with the device and the server's record
 * of requests.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { Task } from 'Morlan/mobile/logic/Task';
import { getActivityNumbers } from 'Morlan/mobile/logic/task/activities';
import { isDue } from 'Morlan/mobile/logic/task/orders';
import type { Release } from 'framework/events/Observable';
import { beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { desk } from '../configuration/sample';
import { activity, answerActivities, answerDetails, details, emptyDevice, startOrders } from '../orders/support';
import { expectError } from '../support/setup';
import { bring, forgetForms, send, workflowOf } from './support';

const MODELS = '/ZVWeb/resources/orders/completionmodels/';
const UNAVAILABLE = 'Completion Model is unavailable. Model name: ';

let release: Release;
const heard: string[] = [];

beforeAll(async () => {
  await startOrders();
  Comm.saveAuthentication({ Authorization: `Basic ${btoa('crew1:crew1')}` });
  app.on('formsPrepared', ({ data }) => heard.push(`prepared ${data.OrderNumber}`));
  app.on('AllCompletionModelsDownloaded', () => heard.push('all downloaded'));
});

beforeEach(async () => {
  forgetForms('a', 'b', '7');
  release = await emptyDevice();
  await desk.reset();
  heard.length = 0;
  // Vitest calls a function that beforeEach returns once the test is over, so the queue is let go
  // even where a test never calls answered().
  return release;
});

/** Lets the queue go, and waits until all of it was answered. */
async function answered(): Promise<string[]> {
  // The queue has to be free before its timer is restarted. The list returned holds the requests
  // since the last reset of the server, not just those of this call, so a second call in the same
  // test repeats the earlier ones.
  release();
  Comm.restartTimer();
  await expect.poll(() => CompletionModel.hasOutstandingRequests()).toBe(false);
  // Gives callbacks that are already queued as microtasks a turn after the last request is
  // settled.
  await null;
  return (await desk.requests()).map(({ path, status }) => `${path.replace(MODELS, '')} ${status}`);
}

describe('a model', () => {
  test('serves orders that ask for its version or an earlier one, until another copy comes', () => {
    send('A', 'One Two!', { Version: 3, IsOneStep: true });
    const serves = (name: string, ...versions: (number | undefined)[]) =>
      versions.map((version) => !!CompletionModel.getCompletionModel(name, version));
    // The copy has version 3, so it serves 2 and 3 but not 4. An order that names no version gets
    // no model.
    expect(serves('A', 2, 3, 4, undefined)).toEqual([true, true, false, false]);
    const { isOneStepCompletion, completionModelHasMandatory } = CompletionModel;
    expect([2, 4].map((version) => isOneStepCompletion('A', version))).toEqual([true, false]);
    expect([2, 4].map((version) => completionModelHasMandatory('A', version))).toEqual([true, false]);
    // The newer copy replaces the one before even though its version is lower: from now on 2 is no
    // longer served, and a single record remains in the store.
    send('A', 'One', { Version: 1 });
    expect([serves('A', 1, 2), completionModelHasMandatory('A', 1)]).toEqual([[true, false], false]);
    expect(getStore('CompletionModelStore').getAllCount()).toBe(1);
  });

  test('is asked for once, and gives the crew that has arrived before it its forms', async () => {
    const [early] = [bring('a'), bring('b')];
    expectError(`${UNAVAILABLE}REPAIR`);
    // Both orders are on the device, but the crew arrives at the first alone. That is why b still
    // has no workflow after the model has come.
    Task.onsite(early, false);
    expect([workflowOf('a'), CompletionModel.hasOutstandingRequests()]).toEqual([undefined, true]);
    expect(await answered()).toEqual(['REPAIR 200']);
    expect(heard).toEqual(['prepared a', 'all downloaded']);
    expect(workflowOf('a')).toMatchObject({ state: 'SiteSafety', mandatoryForms: ['SiteSafety', 'JobReport'] });
    expect(workflowOf('b')).toBeUndefined();
  });

  test.each([
    { answer: 'that refuses it', fault: { status: 500 }, error: 'Failed response' },
    { answer: 'that nobody can read', fault: { status: 200, body: 'no model' }, error: 'getCompletionModel' },
  ])('no longer counts as on its way after an answer $answer, and is asked for again', async ({ fault, error }) => {
    await desk.fault({ path: MODELS, ...fault });
    const order = bring('a');
    for (const text of [UNAVAILABLE, error]) expectError(text);
    // A refused request is reported by the sending layer as well; an unreadable answer arrives
    // with status 200 and fails later, when it is parsed.
    if (fault.status === 500) expectError('Comm.onSendFailure');
    Task.onsite(order, false);
    await answered();
    // The download counts as finished although it failed, yet no forms were prepared. Asking for
    // them here returns false and puts a new request in the queue, which the next answered() lets
    // through: for the refusal the list then reads 500, 200.
    expect([heard, CompletionModel.prepareForms(order)]).toEqual([['all downloaded'], false]);
    expect(await answered()).toEqual([`REPAIR ${fault.status}`, 'REPAIR 200']);
    expect([workflowOf('a')?.state, CompletionModel.prepareForms(order)]).toEqual(['SiteSafety', true]);
  });

  test('that the server has only in an older version is not asked for without end', async () => {
    // The order wants version 7 and the answer brings a lower one. It is still unusable for the
    // order, so asking again on each answer would go on forever; one request and an empty queue
    // show that it ends.
    const order = bring('a', { version: 7 });
    expectError(UNAVAILABLE);
    Task.onsite(order, false);
    expect(await answered()).toEqual(['REPAIR 200']);
    expect([heard, CompletionModel.hasOutstandingRequests()]).toEqual([['all downloaded'], false]);
  });
});

describe('the forms of an order', () => {
  test('follow one another until the crew picks one', () => {
    send('A', 'One! Two Three!');
    Task.onsite(bring('a', { model: 'A' }), false);
    const workflow = workflowOf('a')!;
    // From One, the first submit leads to Two and the second to Three. The third has nowhere
    // further to go and stays at Three, with the automatic lead still on.
    const states = ['submit', 'submit', 'submit'].map(() => {
      workflow.submit();
      return workflow.state;
    });
    expect([states, workflow.autoPilot]).toEqual([['Two', 'Three', 'Three'], true]);
    workflow.select('Two');
    expect([workflow.state, workflow.autoPilot]).toEqual(['Two', false]);
    // Arriving again must keep the workflow object, or the form that the crew picked would be
    // lost.
    Task.onsite(Task.getOrderRecord('a')!, false);
    expect(workflowOf('a')).toBe(workflow);
  });

  test('are those of a server that calls orders, activities and models by numbers', () => {
    send(30, 'One!');
    // Order, activity and model numbers are numbers here, while the lookups below use the strings
    // '7' and '1'. They match only if the numbers are turned into text on the way in.
    answerDetails({ Order: { ...details('7').Order, OrderNumber: 7 } });
    const BusinessRuleData = { CompletionModel: 30, CompletionModelVersion: 1 };
    const Activity = { ...activity(1), ActivityNumber: 1, ActivityData: { BusinessRuleData } };
    answerActivities({ Order: { OrderNumber: 7, Activities: { Activity } } });
    const order = Task.getOrderRecord('7')!;
    Task.onsite(order, false);
    expect([workflowOf('7')?.state, isDue(order), getActivityNumbers(order)]).toEqual(['One', false, new Set(['1'])]);
  });

  test('are all that the model names', () => {
    // Entries without a usable name are passed over: an empty object, null, and a name that is
    // itself an empty object. A name may be plain text or an object with its text in content.
    const Form = [{}, null, { Name: {}, IsMandatory: 'true' }, { Name: 'One' }, { Name: { content: 'Two' } }];
    send('A', '', { Forms: { Form } });
    Task.onsite(bring('a', { model: 'A' }), false);
    const names = CompletionModel.findSubmittedUpdateRecords('a', '1').map(({ data }) => data.FormName);
    expect(names).toEqual(['One', 'Two']);
  });

  test('are there after a restart in the order in which the crew is led through them, less what was sent', async () => {
    // Twelve forms are enough to tell the order of the model from an order by text, which would
    // put Form10 before Form2.
    const names = Array.from({ length: 12 }, (_, index) => `Form${index}`);
    send('A', `${names.join('! ')}!`);
    const order = bring('a', { model: 'A' });
    Task.onsite(order, false);
    SubmittedUpdate.addSubmittedTimestamp('a', '1', 'Form3', '');
    // The rows must be written to the device before createStores() replaces the stores in memory;
    // otherwise the sending of Form3 would be gone after the restart.
    await getStore('SubmittedUpdateStore').sync();
    CompletionModel.removeCompletionModelWorkflow('a');
    // Taken from the old store, as the new one starts without it. The event fired further down is
    // what makes the workflow be built again from the loaded rows.
    const { type } = getStore('TaskDetailStore');
    createStores();
    await getStore('SubmittedUpdateStore').load();
    Object.assign(getStore('TaskDetailStore'), { type }).add(order);
    app.fire('taskDetailStoreSynced');
    expect(workflowOf('a')!.mandatoryForms).toEqual(names.filter((name) => name !== 'Form3'));
  });
});
