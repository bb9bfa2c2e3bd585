import { OrderLine } from 'Mobile/view/OrderLine';
import type { ItemConfig } from 'framework/ui/factory';
import type { TitleBarConfig } from 'framework/ui/TitleBar';

declare module 'framework/ui/ids' {
  interface Ids {
    orderLine: OrderLine;
  }
}

/** The top of a screen that can be about an order, which it names below the title. Whoever opens the screen gives it that. */
export const orderBar = ({ items = [], ...config }: TitleBarConfig): ItemConfig => ({
  xtype: 'titlebar',
  docked: 'top',
  cls: 'm-top-bar',
  items: [items, new OrderLine({ itemId: 'orderLine', docked: 'bottom' })].flat(),
  ...config,
});
