/*
 * Checks what a screen reader would say for order rows, buttons, page dots and a pane, by showing
 * each and working out its accessible name. Each case brings up its own element through a
 * function. The device is not emptied between cases, which is why every order has a number of its
 * own.
 */
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Task } from 'Morlan/mobile/logic/Task';
import { Logic } from 'Morlan/ux/repeatinggroup/Logic';
import { Carousel } from 'framework/ui/Carousel';
import { find } from 'framework/ui/registry';
import 'resources/icons/icons.css';
import { beforeAll, expect, test, vi } from 'vitest';
import { bring } from '../orders/support';
import { nameOf } from '../support/spoken';
import { element, row, startPhone } from './support';

const { UNACKNOWLEDGED, DISPATCHED, ENROUTE, ONSITE } = Task.ORDER_STATE;

beforeAll(startPhone);

/** Shows an order in its list, in this state. */
async function rowOf(orderNumber: string, state: Partial<Order['data']>, isActive = false): Promise<Element> {
  // A state that says nothing of an emergency counts as a regular order.
  const isEmergency = !!state.IsEmergency;
  // The state is spread last, so a case can undo the read flag, as the one for b does.
  bring(orderNumber, { isEmergency }).set({ MyIsReadFlag: true, ...state });
  // Being en route or on site does not make a row active by itself; the current order has to be
  // recorded as well.
  if (isActive) getStore('CurrentOrderStateStore').updateCurrentOrderState(orderNumber, state.MyOrderState!);
  // The list that holds the order has to be in front for its row to be looked up. waitUntil hands
  // back the row once it is there.
  find('#taskTabPanel')!.activeItem = find(isEmergency ? '#emergencyTabPanel' : '#regularTabPanel');
  return vi.waitUntil(() => row(orderNumber));
}

function dot(): Element {
  // Three empty pages are enough: the first dot is then named Page 1 of 3.
  const pages = new Carousel({ items: [{ xtype: 'container' }, { xtype: 'container' }, { xtype: 'container' }] });
  document.body.append(pages.element);
  return pages.element.querySelector('.ui-dots > button')!;
}

function groupPane(): Element {
  Logic.showRepeatingGroupPane([{ name: 'Parts', title: 'Parts used', header: '{Kind}', detail: [] }]);
  Logic.showRepeatingGroupList('Parts', [{ Kind: 'Bolt' }], true);
  return document.querySelector('.m-rg-pane')!;
}

function menuWithNews(): Element {
  // Setting the class alone is what has to add News to the name.
  find('#mainMenu')!.addCls('m-main-menu-badge');
  return element('mainMenu');
}

function cloud(): Element {
  find('#btnpendingqueuemessage')!.badgeText = '3';
  return element('btnpendingqueuemessage');
}

// The functions run inside each test and not while the table is built, since the app is only
// started in beforeAll.
test.each<[name: string, show: () => Element | Promise<Element>]>([
  ['a', () => rowOf('a', { MyOrderState: DISPATCHED })],
  ['Unread, b', () => rowOf('b', { MyOrderState: DISPATCHED, MyIsReadFlag: false })],
  ['Suspended, c', () => rowOf('c', { MyOrderState: DISPATCHED, WasSuspended: true })],
  ['Emergency, d', () => rowOf('d', { MyOrderState: UNACKNOWLEDGED, IsEmergency: true })],
  ['Emergency, e Acknowledged,', () => rowOf('e', { MyOrderState: DISPATCHED, IsEmergency: true })],
  ['Active, f En route,', () => rowOf('f', { MyOrderState: ENROUTE }, true)],
  ['Active, g On site,', () => rowOf('g', { MyOrderState: ONSITE }, true)],
  ['Menu News,', menuWithNews],
  ['Waiting messages 3', cloud],
  ['Page 1 of 3', dot],
  ['Parts used', groupPane],
])('a screen reader says "%s"', async (name, show) => {
  const shown = await show();
  await expect.poll(() => nameOf(shown)).toBe(name);
});
