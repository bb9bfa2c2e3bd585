import { UserController } from 'Mobile/controller/tablet/UserController';
import { MainPane } from 'Mobile/view/tablet/MainPane';
import { Logger } from 'Morlan/mobile/common/Logger';
import { device } from 'platform/Device';
import { Base } from './Base';

/** Serves tablets and desktops. */
export class Tablet extends Base {
  readonly name = 'Tablet';
  override readonly controllers = [UserController];
  override readonly views = { mainPane: MainPane };

  isActive = () => device.type !== 'Phone';
  getProfileScreenOrientation = () => 'landscape' as const;

  override launch(): void {
    Logger.info('Starting up using Tablet profile');
    super.launch();
  }
}
