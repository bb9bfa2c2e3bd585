import { RejectController as Shared } from 'Mobile/controller/RejectController';

/** A tablet can show every order: whoever hands the selected one back has a reason of their own. */
export class RejectController extends Shared {
  protected override buildForm(): Promise<void> {
    return super.buildForm();
  }
}
