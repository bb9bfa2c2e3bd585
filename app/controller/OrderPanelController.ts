import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { PanelController } from './PanelController';

/** Lets the crew say something about one order, in a panel that goes when the order goes. */
export abstract class OrderPanelController extends PanelController {
  /** The one that the crew was asked about last. */
  protected order: Order | undefined;

  override init(): void {
    super.init();
    app.on('orderRemoved', (orderNumber) => {
      if (this.isOpen && this.isFor(orderNumber)) this.close();
    });
  }

  /** What concerns no order stays until one of its buttons is tapped. */
  override showPanel(order?: Order): void {
    this.order = order;
    super.showPanel();
    // A tablet's panel floats beside the order.
    const line = this.panel()!.down('#orderLine');
    if (line) line.record = order;
  }

  protected isFor(orderNumber: string): boolean {
    return orderNumber === this.order?.data.OrderNumber;
  }
}
