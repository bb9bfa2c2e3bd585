import { ActionsMenuController } from 'Mobile/controller/ActionsMenuController';
import { AvailabilityController } from 'Mobile/controller/AvailabilityController';
import { ETCController } from 'Mobile/controller/ETCController';
import { PhotoController } from 'Mobile/controller/PhotoController';
import { ActionController } from 'Mobile/controller/phone/ActionController';
import { AttachmentsController } from 'Mobile/controller/phone/AttachmentsController';
import { EmergencyController } from 'Mobile/controller/phone/EmergencyController';
import { MainMenuController } from 'Mobile/controller/phone/MainMenuController';
import { MapController } from 'Mobile/controller/phone/MapController';
import { ServerInfoController } from 'Mobile/controller/phone/ServerInfoController';
import { TaskController } from 'Mobile/controller/phone/TaskController';
import { TaskDetailController } from 'Mobile/controller/phone/TaskDetailController';
import { TaskSortController } from 'Mobile/controller/phone/TaskSortController';
import { TaskUpdateController } from 'Mobile/controller/phone/TaskUpdateController';
import { WorkHistoryController } from 'Mobile/controller/phone/WorkHistoryController';
import { RejectController } from 'Mobile/controller/RejectController';
import { SuspendController } from 'Mobile/controller/SuspendController';
import { EmergencyPanel } from 'Mobile/view/phone/EmergencyPanel';
import { EntryPanel } from 'Mobile/view/phone/EntryPanel';
import { LockScreenPane } from 'Mobile/view/phone/LockScreenPane';
import { MainPane } from 'Mobile/view/phone/MainPane';
import { TaskPane } from 'Mobile/view/phone/TaskPane';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Base } from './Base';

export class Phone extends Base {
  readonly name = 'Phone';
  override readonly controllers = [
    ServerInfoController,
    TaskController,
    TaskSortController,
    TaskDetailController,
    MapController,
    TaskUpdateController,
    ActionController,
    ActionsMenuController,
    RejectController,
    SuspendController,
    ETCController,
    WorkHistoryController,
    AttachmentsController,
    PhotoController,
    AvailabilityController,
    EmergencyController,
    MainMenuController,
  ];
  override readonly views = {
    mainPane: MainPane,
    taskPane: TaskPane,
    entryPanel: EntryPanel,
    emergencyPanel: EmergencyPanel,
    lockScreen: LockScreenPane,
  };

  getProfileScreenOrientation = () => 'portrait' as const;

  override launch(): void {
    Logger.info('Starting up using Phone profile');
    super.launch();
  }
}
