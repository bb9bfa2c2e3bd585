import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { Controller, type Reference } from 'framework/application/Controller';
import type { Button } from 'framework/ui/Button';
import type { Panel } from 'framework/ui/Panel';

/** Lets the crew say something about one order, in a panel that goes when the order goes. */
export abstract class OrderPanelController extends Controller {
  protected readonly mainPane = this.reference('#mainpane');
  protected abstract readonly panel: Reference<Panel>;
  protected abstract readonly submitButton: Reference<Button>;
  protected abstract readonly cancelButton: Reference<Button>;

  #orderNumber: string | undefined;

  override init(): void {
    this.control(this.submitButton, 'tap', () => this.submit());
    this.control(this.cancelButton, 'tap', () => this.close());
    app.on('orderRemoved', (orderNumber) => {
      if (this.isFor(orderNumber)) this.panel()?.hide();
    });
  }

  showPanel(order: Order): void {
    this.#orderNumber = order.data.OrderNumber;
    (this.panel() ?? this.mainPane()!.add(this.createPanel())).show();
  }

  /** Is it this order that the crew was asked about last? */
  protected isFor(orderNumber: string | undefined): boolean {
    return orderNumber === this.#orderNumber;
  }

  protected abstract createPanel(): Panel;

  protected abstract submit(): unknown;

  protected close(): void {
    this.panel()!.hide();
  }
}
