/*
 * Checks how the templates of order and step lists choose icons, CSS classes and users from the
 * data of a row. Most of the functions need only the row itself, while the active order and the
 * read flag come from stores that the tests fill first. Where several properties of a row compete,
 * the cases fix which one wins.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { isOrderStateClosed } from 'Morlan/mobile/common/utilities/isOrderStateClosed';
import { Task } from 'Morlan/mobile/logic/Task';
import {
  getAssignedOrPreviousAssignedMobileUserId,
  getItemReadClass,
  setListItemIndicator,
  setListItemSwitchingOrderIndicator,
  updateCheckboxIcon,
  updateStateIcon,
  updateStepDivClassValue,
} from 'Morlan/ux/configured/templateOperations';
import { RecordType } from 'framework/data/RecordType';
import { beforeEach, expect, test } from 'vitest';

const { DISPATCHED, UNACKNOWLEDGED, ENROUTE, ONSITE } = Task.ORDER_STATE;

beforeEach(() => {
  createStores();
});

test('the icon of an order tells how far it is', () => {
  // Suspension outranks emergency. An emergency has icons of its own while the order is dispatched
  // or unacknowledged, and shows the usual icon of the state once the crew is en route. The copied
  // ENROUTE has to match as well, so states cannot be compared by identity.
  const cases: [order: object | undefined, icon: string | undefined][] = [
    [{ WasSuspended: true, IsEmergency: true, MyOrderState: UNACKNOWLEDGED }, 'm-list-item-suspend-icon'],
    [{ IsEmergency: true, MyOrderState: DISPATCHED }, 'm-list-item-emergency-ack-icon'],
    [{ IsEmergency: true, MyOrderState: UNACKNOWLEDGED }, 'm-list-item-emergency-icon'],
    [{ IsEmergency: true, MyOrderState: { ...ENROUTE } }, 'm-list-item-enroute-icon'],
    [{ MyOrderState: ONSITE }, 'm-list-item-onsite-icon'],
    [{ MyOrderState: DISPATCHED }, undefined],
    [{ IsEmergency: true }, undefined],
    [undefined, undefined],
  ];
  for (const [order, icon] of cases) {
    // Without an icon the function returns nothing, and both sides are undefined.
    expect(updateStateIcon(order)?.source).toBe(icon && `<div class="${icon}"></div>`);
  }
});

test('the mark of an order tells the active one from the others', () => {
  getStore('CurrentOrderStateStore').updateCurrentOrderState('7', ENROUTE);
  // Order 7 is the current one. Suspension still outranks that, but being active outranks an
  // emergency, which shows only on order 8. A missing row gets no class at all, not even the plain
  // one.
  const cases: [order: object | undefined, mark: string | undefined][] = [
    [{ OrderNumber: '7', WasSuspended: true }, 'm-suspend-list-item'],
    [{ OrderNumber: '7', IsEmergency: true }, 'm-active-list-item'],
    [{ OrderNumber: '8', IsEmergency: true }, 'm-emergency-list-item'],
    [{ OrderNumber: '8' }, 'm-list-item'],
    [undefined, undefined],
  ];
  for (const [order, mark] of cases) expect(setListItemIndicator(order)).toBe(mark);
});

test("the mark of a switching order tells how soon it is the crew's turn", () => {
  // More than 10 steps ahead is far, 10 down to 1 is close, 0 is the crew's turn, and below 0 it
  // is over. The empty text needs care: JavaScript converts it to 0, which would mark the order as
  // active.
  const cases: [steps: number | '', mark: string][] = [
    [11, 'm-far-work-order-list-item'],
    [10, 'm-close-work-order-list-item'],
    [1, 'm-close-work-order-list-item'],
    [0, 'm-active-work-order-list-item'],
    [-2, 'm-list-item'],
    ['', 'm-list-item'],
  ];
  for (const [numberOfStepsBeforeActive, mark] of cases) {
    expect(setListItemSwitchingOrderIndicator({ numberOfStepsBeforeActive })).toBe(mark);
  }
});

test('the dot of an order tells whether it was opened, also where filters hide the order', () => {
  const orders = getStore('TaskDetailStore');
  orders.type = new RecordType({ name: 'Order', idField: 'OrderNumber' });
  orders.add([{ OrderNumber: '7', MyIsReadFlag: true }, { OrderNumber: '8' }]);
  // This filter hides every order, yet 7 must still be found as read. Order 8 has no flag and 9 is
  // not in the store; both count as unread.
  orders.filters = [() => false];
  expect(['7', '8', '9'].map(getItemReadClass)).toEqual(['m-item-read', 'm-item-unread', 'm-item-unread']);
});

test('a closed order or step shows as closed, with whoever had it last', () => {
  const users = { CurrentAssignedMobileUserId: 'crew1', PreviousAssignedMobileUserId: 'crew2' };
  const userOf = getAssignedOrPreviousAssignedMobileUserId;
  expect(userOf({ OrderState: '4', ...users })).toBe('crew1');
  expect(userOf({ OrderState: '5', ...users })).toBe('crew2');
  // A closed order without a previous user gives an empty text and does not fall back on the
  // current one.
  expect(userOf({ OrderState: '6', CurrentAssignedMobileUserId: 'crew1' })).toBe('');
  // The first step is closed and active at once, and closed wins.
  const steps = [{ OrderState: '5', isActiveStep: true }, { OrderState: '4', isActiveStep: true }, { OrderState: '4' }];
  expect(steps.map(updateStepDivClassValue)).toEqual(['closed-step', 'active-step', '']);
  // States are compared as strings, so the number 5 does not count as closed.
  expect(['5', '6', '4', 5].filter(isOrderStateClosed)).toEqual(['5', '6']);
});

test('only what says true is ticked', () => {
  // The template literal turns whatever the function returns into text that can be searched.
  const isTicked = (value: unknown) => `${updateCheckboxIcon(value)}`.includes('m-boolean-true');
  // Case does not matter for the text, but other truthy values, such as 1 and 'yes', stay without
  // a tick.
  expect([true, 'TRUE', 'true', 1, 'yes', false, undefined].filter(isTicked)).toEqual([true, 'TRUE', 'true']);
});
