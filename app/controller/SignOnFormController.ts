import type { SignOnForm } from 'Morlan/mobile/logic/SignOnForm';
import { EntryFormController } from './EntryFormController';

/** Has a crew member fill in the form with which a day begins or ends. */
export abstract class SignOnFormController extends EntryFormController {
  protected abstract override readonly logic: SignOnForm;

  override init(): void {
    super.init();
    this.logic.on('due', () => this.showPanel());
    this.logic.on('closed', () => this.close());
  }

  /** Between two attempts to sign in the configuration can change. */
  override showPanel(): void {
    super.showPanel();
    this.panel()!.down('titlebar')!.title = this.logic.title;
  }
}
