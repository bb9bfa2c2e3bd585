/*
 * Checks which step of a switching order has its turn, how far the crew's own step is from it, and
 * when the list of steps is requested again. Answers are handed to the client directly, and the
 * effects are read from the step store, the order record, the banners and the queue. A whole list
 * replaces the stored steps, while a details answer changes single ones. The end of a refresh is
 * where a missing list is noticed.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { Step } from 'Morlan/mobile/logic/Step';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import type { Observable } from 'framework/events/Observable';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';
import { answerSteps, bring, bringStep, emptyDevice, queued, startOrders } from './support';

const LIST = 'GET advancedoutage/switchingorders/SO/steps';

const banners: string[] = [];
/** The step that is marked as the one that has its turn. */
const active = () =>
  getStore('SwitchingOrderStepStore').allRecords.flatMap((step) => (step.data.isActiveStep ? step.id : []));
/**
 * Positive while others come first, 0 when it is the crew's turn, negative once the turn has
 * passed it.
 */
const distance = () => Task.getOrderRecord('step 2')?.data.numberOfStepsBeforeActive;
const refreshed = () => app.fire('taskRefreshComplete', false, []);

beforeAll(async () => {
  await startOrders();
  loadLocalizedStrings();
  TaskUpdate.start();
  app.on('onReceiveNotification', (text) => banners.push(text));
});
beforeEach(async () => {
  await emptyDevice();
  bringStep(2);
  banners.length = 0;
  // Keeps a refresh from adding its own requests, so that `queued()` shows those for steps alone.
  vi.spyOn(TaskRefresh, 'compare').mockReturnValue();
});
afterEach(() => {
  Task.removeTasks(['step 2', 'step 3'], true);
  vi.restoreAllMocks();
});

// An entry without a crew is not open. The turn goes by step number and not by place in the list,
// so `3 crew2` in front doesn't win over step 2. With the turn at step 3 the distance is 2 - 3 =
// -1, and `crew10` is not mistaken for `crew1`.
test.for([
  { steps: ['1 crew2', '2 crew1'], turn: 'step 1', before: 1 },
  { steps: ['3 crew2', '2 CREW1', '1'], turn: 'step 2', before: 0, isTold: true },
  { steps: ['1', '2', '3 crew10', '4 crew2'], turn: 'step 3', before: -1 },
])('the first open step of $steps has its turn', ({ steps, turn, before, isTold = false }) => {
  answerSteps(steps);
  expect([active(), distance(), banners.length]).toEqual([[turn], before, Number(isTold)]);
  refreshed();
  expect([queued(), banners.length]).toEqual([[], Number(isTold)]);
});

test('a changed step moves the turn on, and a whole list leaves nothing of the last one', () => {
  answerSteps(['1 crew2', '2 crew1', '4 crew2']);
  // Only step 1 is in this answer; steps 2 and 4 must survive it, so that step 2 gets the turn.
  answerSteps(['1'], 'loadStepDetailsResponse');
  expect([active(), distance(), banners]).toEqual([['step 2'], 0, [expect.stringContaining('SO')]]);
  answerSteps(['2 crew1', '3 crew2']);
  expect(getStore('SwitchingOrderStepStore').records.map(({ id }) => id)).toEqual(['step 2', 'step 3']);
});

test('a switching order whose number is written as one has its steps', () => {
  bring('step 2', { workOrder: '17', data: { OrderClass: '3', SequenceNumber: 2 } });
  // The order holds the text '17' and the answer the number 17; a strict comparison would find no
  // steps.
  answerSteps(['1 crew2', '2 crew1'], 'loadStepResponse', 17);
  expect([active(), distance()]).toEqual([['step 1'], 1]);
});

test('a list that lacks a step tells nobody that it is their turn, and is asked for again', () => {
  expectError('An exception occurred loading the steps');
  const steps = getStore('SwitchingOrderStepStore');
  const { type } = steps;
  // Reading the first step fails, so only step 2 is stored. Taken as complete, this list would
  // wrongly give the crew the turn.
  vi.spyOn(type!, 'read').mockImplementationOnce(() => {
    throw new Error('broken');
  });
  answerSteps(['1 crew2', '2 crew1']);
  expect([active(), banners, steps.count]).toEqual([[], [], 1]);
  // The second refresh finds the request still waiting and must not add another.
  for (let time = 0; time < 2; time++) refreshed();
  expect(queued()).toEqual([LIST]);
});

test('one step is not taken for the whole list, which is asked for again', () => {
  answerSteps(['2 crew1'], 'loadStepDetailsResponse');
  expect([active(), queued()]).toEqual([[], [LIST]]);
});

test.for([
  { status: 500, isDue: true },
  // Three tries have held up all messages by then.
  { status: 404, isDue: false },
])('a list that is refused with $status is asked for again by itself: $isDue', ({ status, isDue }) => {
  const compareLater = vi.spyOn(TaskRefresh, 'compareLater').mockReturnValue();
  refreshed();
  const { failureEvent } = getStore('MessageLoStore').first!.data;
  // The request carries the name of the event for its own failure, so firing that reaches the
  // handler without a server.
  (Comm as Observable).fire(failureEvent, { status, statusText: '', responseText: '' });
  expect(compareLater).toHaveBeenCalledTimes(Number(isDue));
});

test('steps are fetched for switching orders on the job list alone', () => {
  Step.loadStepDetails(['step/1']);
  expect(queued()).toEqual(['GET advancedoutage/switchingorders/step%2F1/stepdetails']);
  Task.removeTasks(['step 2'], true);
  bring('a');
  Step.loadStepDetails(['step 1']);
  refreshed();
  answerSteps(['2 crew1']);
  expect([queued(), getStore('SwitchingOrderStepStore').getAllCount()]).toEqual([[], 0]);
});

test('a step that has no details any more has its list fetched anew', () => {
  answerSteps(['1 crew2', '2 crew1']);
  Step.loadStepDetails(['step 1']);
  const [message] = getStore('MessageLoStore').allRecords;
  // Both calls are needed to play a refusal: the event tells the listeners, and then the message
  // leaves the queue.
  Comm.fire('messageRefused', message!);
  Queue.dequeueMessage(message!);
  expect([queued(), active()]).toEqual([[LIST], []]);
});

test('a step that the crew has done stays done, until the server refuses that', () => {
  const order = bringStep(2);
  bringStep(3);
  answerSteps(['2 crew1', '3 crew1']);
  Task.onsite(order, false);
  TaskUpdate.completeOrder(order);
  expect([active(), Step.getOwnActiveStep('SO')?.id]).toEqual([['step 3'], 'step 3']);
  // The server still lists step 2 as open because the completion is only queued. The crew's own
  // work counts, so the turn stays at step 3.
  answerSteps(['2 crew1', '3 crew1']);
  expect(active()).toEqual(['step 3']);
  const message = getStore('MessageLoStore').allRecords.at(-1)!;
  Comm.fire('messageRefused', message);
  Queue.dequeueMessage(message);
  // After the refusal neither step is marked until a new list has come, which then gives the turn
  // back to step 2.
  expect([active(), Step.getOwnActiveStep('SO'), queued().at(-1)]).toEqual([[], null, LIST]);
  answerSteps(['2 crew1', '3 crew1']);
  expect([active(), Step.getOwnActiveStep('SO')]).toEqual([['step 2'], order]);
});
