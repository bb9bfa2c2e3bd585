import { ActionsMenuController } from 'Mobile/controller/ActionsMenuController';
import { ETCController } from 'Mobile/controller/ETCController';
import { ActionController } from 'Mobile/controller/phone/ActionController';
import { MainMenuController } from 'Mobile/controller/phone/MainMenuController';
import { ServerInfoController } from 'Mobile/controller/phone/ServerInfoController';
import { TaskController } from 'Mobile/controller/phone/TaskController';
import { TaskDetailController } from 'Mobile/controller/phone/TaskDetailController';
import { TaskSortController } from 'Mobile/controller/phone/TaskSortController';
import { TaskUpdateController } from 'Mobile/controller/phone/TaskUpdateController';
import { WorkHistoryController } from 'Mobile/controller/phone/WorkHistoryController';
import { RejectController } from 'Mobile/controller/RejectController';
import { SuspendController } from 'Mobile/controller/SuspendController';
import { EntryPanel } from 'Mobile/view/phone/EntryPanel';
import { MainPane } from 'Mobile/view/phone/MainPane';
import { TaskPane } from 'Mobile/view/phone/TaskPane';
import { Logger } from 'Morlan/mobile/common/Logger';
import { device } from 'platform/Device';
import { Base } from './Base';

export class Phone extends Base {
  readonly name = 'Phone';
  override readonly controllers = [
    ServerInfoController,
    TaskController,
    TaskSortController,
    TaskDetailController,
    TaskUpdateController,
    ActionController,
    ActionsMenuController,
    RejectController,
    SuspendController,
    ETCController,
    WorkHistoryController,
    MainMenuController,
  ];
  override readonly views = {
    mainPane: MainPane,
    taskPane: TaskPane,
    entryPanel: EntryPanel,
  };

  isActive = () => device.type === 'Phone';
  getProfileScreenOrientation = () => 'portrait' as const;

  override launch(): void {
    Logger.info('Starting up using Phone profile');
    super.launch();
  }
}
