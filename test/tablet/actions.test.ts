/*
 * Checks the actions menu of the tablet and the panels it opens for rejecting, suspending and
 * estimating an order. The client is started once and emptied before each test. A test brings an
 * order, selects it, opens the menu and taps an entry; it then compares the visible panels, the
 * screen and the queued requests. `start` covers the way from the selection to a loaded panel, and
 * `fill` enters what the reject and suspend forms need.
 */
import type { Order } from 'Mobile/model/TaskDetailModel';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { find, findAll } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { bring, bringStep, fetchChanged, queued } from '../orders/support';
import { activeOrder, choose, emptyTablet, screen, startTablet, stateOf, tap } from './support';

let release: Release;

beforeAll(async () => {
  await startTablet();
  const entries = [{ Code: 'PARTS', Description: 'Waiting for parts' }];
  // Both forms get the same single reason, whose code `fill` selects.
  for (const reason of ['REFER', 'SUSPEND']) PickListUtil.setEntries(`PICKLIST_${reason}_REASON`, entries);
});
beforeEach(async () => {
  release = await emptyTablet();
});
// What `emptyTablet` returned is called even after a failed test, so nothing of it reaches the
// next one.
afterEach(() => release());

/**
 * What `screen()` gives when no order is open: the list and the map, with no next operation in the
 * second place.
 */
const HOME = '- | - | taskListContainer | mappane';
/**
 * An invisible panel adds an empty array, which `flatMap` drops, so the ids of visible panels
 * remain.
 */
const shownPanels = () => findAll('floatingPanelBase').flatMap(({ id, isVisible }) => (isVisible ? id! : []));

const rows = () =>
  [...document.querySelectorAll<HTMLElement>('#actionlist .ui-list-row')].filter((row) => row.checkVisibility());
async function openMenu(): Promise<string[]> {
  tap('btnactions');
  // The rows appear some time after the tap; read at once, the list could still be empty.
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
  return rows().map(({ textContent }) => textContent.trim());
}

/** Opens the panel of an action, and waits for its form. */
async function start(text: string, order?: Order): Promise<void> {
  if (order) choose(order);
  await openMenu();
  rows()
    .find(({ textContent }) => textContent.trim() === text)!
    .click();
  // The mask covers the panel while its form loads, and fields can't be filled before it is gone.
  await vi.waitFor(() => expect(document.querySelector('.ui-panel .ui-mask')).toBeNull());
}

function fill(prefix: 'Refer' | 'Suspend'): void {
  const form = find(prefix === 'Refer' ? '#rejectFormContainer' : '#suspendFormContainer')!.down('inputform')!;
  form.field(`${prefix}ReasonCode`)!.value = 'PARTS';
  form.field(`${prefix}ReasonNotes`)!.value = 'On Monday';
}

test('the menu has what can be done with the selected order', async () => {
  const button = find('#btnactions')!;
  const looks = () => [button.hidden, button.disabled, button.pressed];
  expect(looks()[0]).toBe(true);
  choose(bringStep(2));
  expect(looks()).toEqual([false, false, false]);
  expect(await openMenu()).toEqual(['Steps']);
  find('#actionsmenu')!.hide();
  // An emergency in state '2' has to be acknowledged first: the button is visible but disabled
  // until the next operation is done.
  choose(bring('e', { state: '2', isEmergency: true }));
  expect(looks()).toEqual([false, true, false]);
  tap('btnnextoperation');
  await vi.waitFor(() => expect(looks()).toEqual([false, false, false]));
  expect(await openMenu()).toEqual(['Reject', 'Suspend', 'Time to complete']);
  // The button stays pressed as long as the menu is open.
  expect(looks()).toEqual([false, false, true]);
  const besideMenu = find('#actionsmenu')!.element.parentElement!;
  // A click beside the menu closes it and releases the button.
  besideMenu.click();
  expect(looks()).toEqual([false, false, false]);
  const several = bring('m', { activities: 2 });
  // Compared with the order before, two activities and an earlier suspension leave nothing but the
  // rejection.
  several.set({ WasSuspended: true });
  choose(several);
  expect(await openMenu()).toEqual(['Reject']);
  find('#actionsmenu')!.hide();
});

test('the selected order can be acknowledged once it is an emergency, and rejected once it is none again', async () => {
  const offered = () => [screen(), find('#btnactions')!.disabled];
  choose(bring('a'));
  // The selected order itself changes, without being chosen again, and the buttons must follow.
  fetchChanged('a', { state: '2', isEmergency: true });
  expect(offered()).toEqual(['- | Acknowledge | taskListContainer | mappane', true]);
  fetchChanged('a', { state: '2' });
  expect(offered()).toEqual(['- | En route | taskListContainer | mappane', false]);
  expect(await openMenu()).toEqual(['Reject', 'Suspend', 'Time to complete']);
  find('#actionsmenu')!.hide();
});

test('an order that is rejected goes, and with it the panel', async () => {
  await start('Reject', bring('a', { activities: 2 }));
  const notes = find('#rejectFormContainer inputform')!.field('ReferReasonNotes')!;
  expect([shownPanels(), notes.value]).toEqual([['rejectpanel'], '']);
  // Cancelling closes the panel and sends nothing: the queue below has the request for b alone.
  tap('btnrejectcancel');
  expect(shownPanels()).toEqual([]);
  await start('Reject', bring('b'));
  fill('Refer');
  tap('btnrejectsend');
  await vi.waitFor(() => expect(queued()).toEqual(['PUT orders/b/state Refer']));
  // The order is removed on the device once its request is queued.
  expect([shownPanels(), screen(), Task.getOrderRecord('b')]).toEqual([[], HOME, null]);
});

test('a panel closes when its order is withdrawn, also if another one is selected by then', async () => {
  await start('Suspend', bring('a'));
  choose(bring('b'));
  // The open panel belongs to a, though b is selected. Removing a closes it and leaves the
  // selection alone.
  Task.removeTasks(['a'], true);
  expect([shownPanels(), find('#tasklist')!.selected?.data.OrderNumber]).toEqual([[], 'b']);
});

describe('an order that is suspended', () => {
  test('is no longer worked on, and the list is back', async () => {
    const order = bring('a');
    // Makes the order active, so that the suspension has something to undo: it falls back to
    // 'dispatched' and no order is active.
    Task.enroute(order, false);
    await start('Suspend', order);
    fill('Suspend');
    tap('btnsuspendsend');
    await vi.waitFor(() => expect(queued()).toEqual(['PUT orders/a/state Suspend']));
    expect([shownPanels(), screen(), stateOf(order), activeOrder()]).toEqual([[], HOME, 'dispatched', undefined]);
    expect(order.data.WasSuspended).toBe(true);
  });

  test('leaves the screen to another one that has opened meanwhile', async () => {
    const [suspended, other] = [bring('a'), bring('b')];
    await start('Suspend', suspended);
    fill('Suspend');
    // The panel keeps the order it was opened for: the request below names a, although b is
    // selected and under way when it is sent.
    choose(other);
    Task.enroute(other, false);
    tap('btnsuspendsend');
    await vi.waitFor(() => expect(queued()).toEqual(['PUT orders/a/state Suspend']));
    expect([stateOf(other), activeOrder(), find('#tasklist')!.selected]).toEqual(['enroute', 'b', other]);
  });
});

test('the time that an order will take is sent if it is sensible', async () => {
  await start('Time to complete', bring('a'));
  const field = find('#etcField')!;
  const submit = async (minutes: number | null) => {
    field.value = minutes;
    tap('btnETCSubmit');
    // A refused value leaves the panel open under an alert, which must be dismissed before the
    // next try.
    const isRefused = shownPanels().length > 0;
    if (isRefused) await userEvent.click(page.getByRole('alertdialog').getByRole('button', { name: 'OK' }));
    return isRefused;
  };
  // Refused are zero, an empty field, a fraction and 10,001 minutes, and none of them queues a
  // request.
  for (const minutes of [0, null, 0.5, 10_001]) expect([await submit(minutes), queued()]).toEqual([true, []]);
  field.value = 3;
  // Going down from 3 stops at 0 instead of turning negative.
  tap('btnDecreaseETCTime');
  expect(field.value).toBe(0);
  tap('btnIncreaseETCTime');
  field.focus();
  // The increase made it 5. Of the typed characters the field takes just the 0, which gives 50.
  await userEvent.keyboard('{End}x-0');
  // The value is read before `submit` runs, since sending sets the field back to 0.
  expect([field.value, await submit(field.value as number)]).toEqual([50, false]);
  expect([queued(), field.value]).toEqual([['PUT orders/a/state UpdateEtc'], 0]);
});
