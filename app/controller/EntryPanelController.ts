import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import type { EntryPanelConfig } from 'Mobile/view/orderEntries';
import { create } from 'framework/ui/factory';
import type { Panel } from 'framework/ui/Panel';
import { PanelController } from './PanelController';

/** Lets the crew say something in an `entryPanel`. One about an order goes when the order goes. */
export abstract class EntryPanelController extends PanelController {
  /** What the panel asks for. */
  protected abstract readonly entry: () => EntryPanelConfig;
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

  protected createPanel(): Panel {
    return create({ xtype: 'entryPanel', ...this.entry() });
  }

  protected isFor(orderNumber: string): boolean {
    return orderNumber === this.order?.data.OrderNumber;
  }
}
