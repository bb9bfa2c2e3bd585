import { app } from 'Mobile/app';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { changeSession } from 'Morlan/mobile/logic/login/session';
import { Controller } from 'framework/application/Controller';
import { hideAllBusyMask } from 'framework/ui/masks';

/** Gets the crew's work ready once it has signed in. */
export class TaskController extends Controller {
  static override readonly id: string = 'TaskController';

  override init(): void {
    app.on('appActivated', () => this.onAppActivated());
  }

  protected async onAppActivated(): Promise<void> {
    await changeSession({ LoggedOn: true });
    Comm.restartTimer();
    hideAllBusyMask();
  }
}
