import type { Order } from 'Mobile/model/TaskDetailModel';
import type { Reference } from 'framework/application/Controller';
import type { Container } from 'framework/ui/Container';
import { showMask } from 'framework/ui/masks';
import { OrderPanelController } from './OrderPanelController';

/** Lets the crew say why it doesn't go on with an order. */
export abstract class ReasonController extends OrderPanelController {
  protected abstract readonly form: Reference<Container>;

  /** Gives whether there is a form to be sent. */
  protected abstract buildForm(container: Container, order: Order): Promise<boolean>;

  /** The panel shows at once, and its form as soon as that is there. */
  override async showPanel(order: Order): Promise<void> {
    super.showPanel(order);
    const [container, submitButton] = [this.form()!, this.submitButton()!];
    showMask(container, { text: '' });
    submitButton.disabled = true;
    submitButton.disabled = !(await this.buildForm(container, order));
  }
}
