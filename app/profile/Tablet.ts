import { ServerInfoController } from 'Mobile/controller/ServerInfoController';
import { TaskController } from 'Mobile/controller/TaskController';
import { UserController } from 'Mobile/controller/tablet/UserController';
import { MainPane } from 'Mobile/view/tablet/MainPane';
import { TaskPane } from 'Mobile/view/tablet/TaskPane';
import { Logger } from 'Morlan/mobile/common/Logger';
import { device } from 'platform/Device';
import { Base } from './Base';

/** Serves tablets and desktops. */
export class Tablet extends Base {
  readonly name = 'Tablet';
  override readonly controllers = [ServerInfoController, TaskController, UserController];
  override readonly views = { mainPane: MainPane, taskPane: TaskPane };

  isActive = () => device.type !== 'Phone';
  getProfileScreenOrientation = () => 'landscape' as const;

  override launch(): void {
    Logger.info('Starting up using Tablet profile');
    super.launch();
  }
}
