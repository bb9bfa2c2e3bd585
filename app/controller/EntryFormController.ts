import type { Order } from 'Mobile/model/TaskDetailModel';
import type { FormSession, SessionSubject } from 'Morlan/mobile/logic/FormSession';
import type { Reference } from 'framework/application/Controller';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Container } from 'framework/ui/Container';
import { EntryPanelController } from './EntryPanelController';

/** Has a form that is empty each time that it opens, and knows what it means to send it. */
interface FormLogic {
  readonly session: FormSession<DataRecord, SessionSubject>;
  build(container: Container, order?: Order): Promise<void>;
  send(): Promise<void>;
}

/** Lets the crew fill in the form of this logic. */
export abstract class EntryFormController extends EntryPanelController {
  protected abstract readonly logic: FormLogic;
  protected abstract readonly form: Reference<Container>;

  override init(): void {
    super.init();
    this.logic.session.on('ready', () => this.#followForm());
  }

  /** The panel shows at once, and its form as soon as that is there. */
  override showPanel(order?: Order): void {
    super.showPanel(order);
    this.buildForm(order);
    this.#followForm();
  }

  protected buildForm(order?: Order): Promise<void> {
    return this.logic.build(this.form()!, order);
  }

  protected submit(): Promise<void> {
    return this.logic.send();
  }

  #followForm(): void {
    this.submitButton()!.disabled = !this.logic.session.isReady;
  }
}
