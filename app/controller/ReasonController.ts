import type { Order } from 'Mobile/model/TaskDetailModel';
import type { OrderReason } from 'Morlan/mobile/logic/OrderReason';
import type { Reference } from 'framework/application/Controller';
import type { Container } from 'framework/ui/Container';
import { OrderPanelController } from './OrderPanelController';

/** Lets the crew say why it doesn't go on with an order. */
export abstract class ReasonController extends OrderPanelController {
  protected abstract readonly logic: OrderReason;
  protected abstract readonly form: Reference<Container>;

  protected abstract buildForm(container: Container, order: Order): Promise<void>;

  override init(): void {
    super.init();
    this.logic.session.on('ready', () => this.#followForm());
  }

  /** The panel shows at once, and its form as soon as that is there. */
  override showPanel(order: Order): void {
    super.showPanel(order);
    this.buildForm(this.form()!, order);
    this.#followForm();
  }

  #followForm(): void {
    this.submitButton()!.disabled = !this.logic.session.isReady;
  }
}
