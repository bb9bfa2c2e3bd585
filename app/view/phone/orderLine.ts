import { OrderLine } from 'Mobile/view/OrderLine';

declare module 'framework/ui/ids' {
  interface Ids {
    orderLine: OrderLine;
  }
}

/** Stands below the title of a screen that can be about an order. Whoever opens the screen gives it that. */
export const orderLine = () => new OrderLine({ itemId: 'orderLine', docked: 'bottom' });
