import { app } from 'Mobile/app';
import { AuthController } from 'Mobile/controller/AuthController';
import { NotificationController } from 'Mobile/controller/NotificationController';
import { UserBusinessController } from 'Mobile/controller/UserBusinessController';
import { Phone } from 'Mobile/profile/Phone';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { Root } from 'framework/ui/Root';
import { findById } from 'framework/ui/registry';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import 'resources/styles/configured.css';
import { startOrders } from '../orders/support';

/** Shows the phone's screens as they are right after a sign-in, with the orders that a test brings. */
export async function startPhone(): Promise<void> {
  document.documentElement.style.setProperty('--slide', '0ms');
  await startOrders();
  loadLocalizedStrings();
  app.start({
    profile: new Phone(),
    controllers: [AuthController, UserBusinessController, NotificationController],
  });
  const mainPane = new Root().add({ xtype: 'mainPane' });
  mainPane.activeItem = mainPane.add({ xtype: 'taskPane' });
}

/** What can be seen of a screen: its text, or nothing. */
export function shown(id: string): string | undefined {
  const component = findById(id);
  // biome-ignore lint/performance/useDomNodeTextContent: cards that wait have a text too
  return component?.isVisible ? component.element.innerText.trim().replaceAll(/\s+/g, ' ') : undefined;
}

/** The list that is in front, if the lists show. */
export const list = () => ['emergencyTabPanel', 'regularTabPanel'].find((id) => findById(id)!.isVisible);

export const element = (id: string) => findById(id)!.element;

/** The row of an order in its list. */
export function row(orderNumber: string): HTMLElement {
  const rows = [...document.querySelectorAll<HTMLElement>('#taskTabPanel .ui-list-row')];
  return rows.find((row) => row.querySelector('b')?.textContent === orderNumber)!;
}
