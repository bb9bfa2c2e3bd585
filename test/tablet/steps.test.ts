/*
 * Checks how the tablet leads a crew through a switching order, whose steps are orders of their
 * own but share one row in the task list. Two selections are compared throughout: the row in
 * #tasklist, which is that of the first step on the device, and the order in TaskDetailStore,
 * which is the step that has its turn, if it is the crew's. Each test begins with "step 2" and
 * "step 3" and no list of steps; answerSteps then plays the server, and screen() tells what the
 * crew member sees.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Step } from 'Morlan/mobile/logic/Step';
import { Task } from 'Morlan/mobile/logic/Task';
import { templateOf } from 'Morlan/ux/configured/templates';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { answerSteps, bring, bringStep, queued, signIn } from '../orders/support';
import { nameOf } from '../support/spoken';
import { activeOrder, choose, emptyTablet, screen, startTablet, stateOf, tap } from './support';

let release: Release;

beforeAll(startTablet);
beforeEach(async () => {
  release = await emptyTablet();
  signIn();
  bringStep(2);
  bringStep(3);
});
afterEach(() => release());

const HOME = 'taskListContainer | mappane';
/**
 * The suffix "(off)" is what screen() adds for a disabled button: the crew sees the next operation
 * but can't start it yet.
 */
const WAITING = `- | En route (off) | ${HOME}`;
const READY = `- | En route | ${HOME}`;

/**
 * Undefined while no step of the crew has its turn, even though a row is selected.
 */
const selected = () => getStore('TaskDetailStore').getSelectedOrderNumber();
const row = () => find('#tasklist')!.selected?.id;
const open = () => choose(Task.getOrderRecord('step 2')!);
/**
 * Each call goes one operation further: from ready to en route, then to on site, then to complete.
 * With "Resume" on the button it leads back into the step under way.
 */
const work = () => app.getController('ActionController')!.processNextOperation();

describe('a switching order that is selected', () => {
  test('offers the step of the crew once that has its turn, wherever the crew was meanwhile', () => {
    open();
    expect([screen(), selected(), queued()]).toEqual([
      WAITING,
      undefined,
      ['GET advancedoutage/switchingorders/SO/steps'],
    ]);
    // An entry names a step and the crew that still has to do it; one without a crew stands for a
    // step that is done. Here step 1 of crew2 comes first, so crew1 has to wait.
    answerSteps(['1 crew2', '2 crew1', '3 crew1']);
    app.fire('openScreen', find('#hostcontainer')!);
    app.fire('closeActiveScreen');
    expect([screen(), selected(), row()]).toEqual([WAITING, undefined, 'step 2']);
    // The details update only the steps they name. With step 1 done, step 2 is next in the list
    // kept from before, and the button comes on.
    answerSteps(['1'], 'loadStepDetailsResponse');
    expect([screen(), selected(), row()]).toEqual([READY, 'step 2', 'step 2']);
    app.fire('openScreen', find('#hostcontainer')!);
    // The turn is lost while another screen is open. The button must not appear over that screen,
    // and the return must show the waiting state.
    answerSteps(['2 crew2'], 'loadStepDetailsResponse');
    expect(find('#btnnextoperation')!.isVisible).toBe(false);
    app.fire('closeActiveScreen');
    expect([screen(), selected()]).toEqual([WAITING, undefined]);
  });

  test('says in its row how far the turn of the crew is', async () => {
    open();
    const list = find('#tasklist')!;
    const names = [];
    // In the first list a step of crew2 is ahead, in the second none is, which turns "Your turn
    // soon" into "Your turn".
    for (const steps of [['1 crew2', '2 crew1'], ['2 crew1']]) {
      answerSteps(steps);
      names.push(await nameOf(list.rowOf(list.selected!)!));
    }
    expect(names).toEqual(['Your turn soon, Switching: SO', 'Your turn, Switching: SO']);
  });

  test('offers nothing once the desk has done the last step', () => {
    open();
    answerSteps(['2 crew1']);
    expect([screen(), selected()]).toEqual([READY, 'step 2']);
    answerSteps(['2'], 'loadStepDetailsResponse');
    expect([screen(), selected()]).toEqual([WAITING, undefined]);
  });

  test('has the details and the history of the step that has its turn, and is named by that on the way', () => {
    const asked: string[] = [];
    const stop = app.on('getWorkHistory', (orderNumber) => asked.push(orderNumber));
    // The two descriptions differ only by the step, so the text in the details pane tells which
    // one is shown.
    for (const step of ['step 2', 'step 3']) Task.getOrderRecord(step)!.set({ JobDescription: `Do ${step}` } as object);
    const details = () => /Do step ./.exec(find('#righttaskdetailspane')!.element.textContent)?.[0];
    open();
    tap('btndetails');
    expect(details()).toBe('Do step 2');
    answerSteps(['2 crew2', '3 crew1']);
    // With step 2 done the turn passes to step 3. The details follow it although the row is still
    // that of step 2, and the history is asked for step 3 too.
    answerSteps(['2'], 'loadStepDetailsResponse');
    expect([selected(), row(), details()]).toEqual(['step 3', 'step 2', 'Do step 3']);
    tap('workhistorybtn');
    stop();
    work();
    expect([asked, find('#maintoolbarorder')!.element.textContent]).toEqual([
      ['step 3'],
      expect.stringContaining('step 3'),
    ]);
  });

  test('stays so after a step, and when its first step goes', async () => {
    open();
    answerSteps(['2 crew1', '3 crew1', '4 crew2']);
    // Two operations, en route and on site, so that completing is what comes next.
    for (let step = 0; step < 2; step++) work();
    expect(screen()).toContain('On site | Complete');
    expect(await app.getController('ActionController')!.complete(Task.getOrderRecord('step 2')!)).toBe(true);
    expect([screen(), selected(), row()]).toEqual([READY, 'step 3', 'step 3']);
    bringStep(5);
    // Step 3 now belongs to crew2 and step 4 did before, so step 5 of crew1 has to wait. Once step
    // 3 is removed from the device, the row passes to step 5, but the button stays off.
    answerSteps(['3 crew2', '5 crew1'], 'loadStepDetailsResponse');
    Task.removeTasks(['step 3']);
    expect([screen(), selected(), row()]).toEqual([WAITING, undefined, 'step 5']);
    Task.removeTasks(['step 5']);
    expect([screen(), row()]).toEqual([`- | - | ${HOME}`, undefined]);
  });

  test('can resume its step from the menu, and gives it up by the job list', async () => {
    open();
    answerSteps(['2 crew1', '3 crew1']);
    work();
    // Going to the home screen leaves the step active, hence "Resume"; the job list button below
    // makes it dispatched again and leaves no active order.
    app.fire('showHomeScreen');
    expect([screen(), activeOrder()]).toEqual([`- | Resume | ${HOME}`, 'step 2']);
    work();
    expect(screen()).toContain('En route | On site');
    tap('btnshowjoblist');
    await vi.waitFor(() => expect(screen()).toBe(`- | - | ${HOME}`));
    expect([activeOrder(), stateOf(Task.getOrderRecord('step 2')!), queued().at(-1)]).toEqual([
      undefined,
      'dispatched',
      'PUT orders/step%202/state Enroute',
    ]);
  });
});

test('a repair of the same work order is no step: both have a row, and the list leaves the repair under way', async () => {
  // The repair has the same work order number as the steps, so that number alone must not put an
  // order into their row.
  const repair = bring('repair', { workOrder: 'SO' });
  expect(find('#tasklist')!.store!.records.map(({ id }) => id)).toEqual(['repair', 'step 2']);
  Task.enroute(repair, false);
  open();
  answerSteps(['1 crew2', '2 crew1']);
  expect([screen(), repair.data.numberOfStepsBeforeActive]).toEqual([WAITING, '']);
  tap('btnshowjoblist');
  // The selection goes, but the repair remains en route, unlike a step that is given up by the
  // same button.
  await vi.waitFor(() => expect(row()).toBeUndefined());
  expect([activeOrder(), stateOf(repair)]).toEqual(['repair', 'enroute']);
});

test('the steps are up to date when the crew gets another one, though it had none left to do', async () => {
  Task.removeTasks(['step 3'], true);
  open();
  answerSteps(['2 crew1', '3 crew2']);
  for (let step = 0; step < 2; step++) work();
  await app.getController('ActionController')!.complete(Task.getOrderRecord('step 2')!);
  // Empties the queue, so that the expectation below sees only the request made by
  // loadStepDetails.
  getStore('MessageLoStore').removeAll();
  Step.loadStepDetails(['step 3']);
  expect(queued()).toEqual(['GET advancedoutage/switchingorders/step%203/stepdetails']);
  answerSteps(['3'], 'loadStepDetailsResponse');
  // Both answers come while the crew has no step left to do. Were they dropped, step 4 would not
  // be ready as soon as it is chosen.
  answerSteps(['4 crew1'], 'loadStepDetailsResponse');
  choose(bringStep(4));
  expect([screen(), selected()]).toEqual([READY, 'step 4']);
});

test('the device puts the active step of the crew en route, whose row is that of the first', () => {
  // Step 2 is done but still on the device, so the row is its own while step 3 is the one to go en
  // route.
  answerSteps(['2', '3 crew1']);
  app.fire('autoEnroute');
  expect([activeOrder(), row()]).toEqual(['step 3', 'step 2']);
  app.fire('showHomeScreen');
  app.fire('autoOnsite');
  expect([stateOf(Task.getOrderRecord('step 3')!), screen()]).toEqual(['onsite', expect.stringContaining('On site')]);
});

test('a step that the server has under way is followed before any list is here, and can be resumed', () => {
  // No list of steps has been answered yet, so the state sent by the server is all that makes step
  // 3 the active one.
  app.fire('orderStateUpdated', [{ orderNumber: 'step 3', state: 'ONS' }]);
  expect([activeOrder(), stateOf(Task.getOrderRecord('step 3')!)]).toEqual(['step 3', 'onsite']);
  app.fire('showHomeScreen');
  expect([screen(), selected()]).toEqual([`- | Resume | ${HOME}`, 'step 3']);
});

test('after a restart the step that is under way can be resumed, though the row is that of another one', () => {
  Task.onsite(Task.getOrderRecord('step 3')!, false);
  // Plays the moment after a restart when the stored orders are back. The step under way counts
  // here, not the first row.
  app.fire('taskDetailStoreSynced');
  expect([screen(), selected(), row()]).toEqual([`- | Resume | ${HOME}`, 'step 3', 'step 2']);
});

describe('the list of steps', () => {
  const steps = () => document.querySelectorAll('#switchingordersteplist .ui-list-row');
  const isMasked = () => !!document.querySelector('#switchingordersteplist .ui-mask');
  // Fires the list's event directly, in place of a pull with the finger.
  const pull = () => find('#switchingordersteplist')!.fire('latestfetched', find('#switchingordersteplist')!);

  async function openSteps(): Promise<void> {
    open();
    answerSteps(['1', '2 crew1', '3 crew1', '4 crew2']);
    tap('btnactions');
    await vi.waitFor(() => expect(document.querySelector('#actionlist .ui-list-row')).not.toBeNull());
    document.querySelector<HTMLElement>('#actionlist .ui-list-row')!.click();
    // Four rows, though only steps 2 and 3 are orders on this device: the others come from the
    // answer alone.
    await vi.waitFor(() => expect(steps()).toHaveLength(4));
  }

  test('has those of other crews, marks the active one and the own ones, and goes with its order', async () => {
    await openSteps();
    const marked = (selector: string) => [...steps()].map((step) => !!step.querySelector(selector));
    expect(marked('.active-step')).toEqual([false, true, false, false]);
    expect(marked('.assignedStepMarker')).toEqual([false, true, true, false]);
    expect(await nameOf(find('#switchingordersteplistpopup')!.element)).toBe('Steps');
    expect(await nameOf(steps()[1]!)).toBe('Active, Your step, ★ 2 crew1');
    const count = templateOf('{[Morlan.mobile.logic.Step.getStepCount(values)]}');
    expect(count({ WorkOrderNumber: 'SO' }).source).toBe('2');
    // With the last steps of the crew gone, the popup has no order to belong to and has to close
    // by itself.
    Task.removeTasks(['step 2', 'step 3'], true);
    expect(find('#switchingordersteplistpopup')!.hidden).toBe(true);
  });

  test('is masked after a pull until the first outcome, and only then tells of a failure', async () => {
    const failure = { status: 400, statusText: '', responseText: '{"Message": "Not now"}' };
    const told = () => document.querySelector('[role=alertdialog]')?.textContent;
    await openSteps();
    // Nobody has pulled yet, so this failure must pass without a message.
    Comm.fire('loadStepResponse', false, failure);
    expect(told()).toBeUndefined();
    pull();
    expect(isMasked()).toBe(true);
    Comm.fire('loadStepResponse', false, failure);
    expect([isMasked(), told()]).toEqual([false, expect.stringContaining('Not now')]);
    document.querySelector<HTMLElement>('[role=alertdialog] button')!.click();
    pull();
    // Losing the connection counts as an outcome as well; otherwise the mask would wait for an
    // answer that may not come.
    app.fire('connectivityChanged', false);
    expect(isMasked()).toBe(false);
    find('#switchingordersteplistpopup')!.hide();
  });

  test('says that they are still to come', () => {
    getStore('SwitchingOrderStepStore').removeAll();
    app.getController('SwitchingOrderStepController')!.showPanel(Task.getOrderRecord('step 2')!);
    expect(find('#switchingordersteplist')!.element.textContent).toContain('The steps come');
    find('#switchingordersteplistpopup')!.hide();
  });
});
