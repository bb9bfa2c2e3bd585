import { app } from 'Mobile/app';
import { AuthController } from 'Mobile/controller/AuthController';
import { NotificationController } from 'Mobile/controller/NotificationController';
import { UserBusinessController } from 'Mobile/controller/UserBusinessController';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { Tablet } from 'Mobile/profile/Tablet';
import { getStore } from 'Mobile/store/getStore';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Container } from 'framework/ui/Container';
import { Root } from 'framework/ui/Root';
import { find, findById } from 'framework/ui/registry';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import 'resources/styles/configured.css';
import 'resources/icons/icons.css';
import { page } from 'vitest/browser';
import { bring, emptyDevice, startOrders } from '../orders/support';

class Device extends Tablet {
  override launch(): void {}
}

/** Shows the tablet's task pane, as after a sign-in. */
export async function startTablet(): Promise<void> {
  await page.viewport(1180, 820);
  await startOrders();
  loadLocalizedStrings();
  app.start({
    profile: new Device(),
    controllers: [AuthController, UserBusinessController, NotificationController],
  });
  const mainPane = new Root().add({ xtype: 'container', id: 'mainpane', layout: 'card' }) as Container;
  mainPane.activeItem = mainPane.add({ xtype: 'taskPane' });
}

/** Leaves no order, and the list on the screen. */
export async function emptyTablet() {
  app.getController('ActionController')!.resetTask();
  return emptyDevice();
}

export const tap = (id: string) => findById(id)!.element.click();

export function choose(order: Order): void {
  find('#tasklist')!.selected = order;
}

/** Puts the crew on site with an order of three activities, to be reviewed in their sequence. */
export function arriveAtActivities(SimpleWorkflow = true): Order {
  const order = bring('a', { activities: 3 });
  order.set({ SimpleWorkflow });
  for (const one of Task.getActivitiesStore('a')!.records) one.set({ SimpleWorkflow });
  Task.onsite(order);
  getStore('TaskDetailStore').setSelectedOrder('a');
  app.fire('resumeWorkflow', order);
  return order;
}

/** What the crew member sees of the work: the title, the next step, and what stands in both panes. */
export function screen(): string {
  const next = find('#btnnextoperation')!;
  const step = next.hidden ? '-' : `${next.text}${next.disabled ? ' (off)' : ''}`;
  const left = find('#leftpane')!;
  const panes = [left.hidden ? '-' : left.activeItem!.id, find('#rightpane')!.activeItem!.id];
  return [find('#maintoolbartitle')!.text || '-', step, ...panes].join(' | ');
}

export const stateOf = ({ data }: Order) => data.MyOrderState?.name;
export const activeOrder = () => getStore('CurrentOrderStateStore').getActiveOrderNumber();
