import { MobileApp } from 'Mobile/MobileApp';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Controller } from 'framework/application/Controller';

/** Drives the sign-in cards. */
export class AuthController extends Controller {
  static override readonly id: string = 'AuthController';

  protected readonly loginPane = this.reference('#loginpane');

  override init(): void {
    this.control(this.loginPane, 'painted', () => this.onLoginPaneShow());
  }

  protected onLoginPaneShow(): void {
    Logger.verbose('login pane shown');
    MobileApp.hideTovFrame();
  }
}
