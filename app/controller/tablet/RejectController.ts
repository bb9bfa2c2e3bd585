import { RejectController as Shared } from 'Mobile/controller/RejectController';
import { TaskRefer } from 'Morlan/mobile/logic/TaskRefer';
import type { Container } from 'framework/ui/Container';

/** A tablet can show every order: whoever hands the selected one back has a reason of their own. */
export class RejectController extends Shared {
  protected override buildForm(container: Container): Promise<void> {
    return TaskRefer.buildReferForm(container);
  }
}
