import { addMapView } from 'Mobile/view/addMapView';
import { Container } from 'framework/ui/Container';
import { OrderCarousel } from './OrderCarousel';

declare module 'framework/ui/ids' {
  interface Ids {
    ordersMap: OrdersMap;
    ordersMapSummary: OrderCarousel;
  }
}

/** All orders on the map, with the selected one above it. */
export class OrdersMap extends Container {
  constructor() {
    super({
      id: 'ordersMap',
      layout: 'fit',
      items: [new OrderCarousel({ id: 'ordersMapSummary', docked: 'top', hidden: true })],
    });
    addMapView(this, { hasPopups: false });
  }
}
