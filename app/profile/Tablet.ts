/*
 * Describes one device profile as a subclass of `Base`: which controllers and views belong to it,
 * which orientation it gives, and one log line ahead of the launch. Both collections hold the
 * classes themselves, so nothing is constructed here. As instance fields they get their values
 * only once the constructor of `Base` has returned, so code in that constructor can't read them
 * yet.
 */
import { ActionsMenuController } from 'Mobile/controller/ActionsMenuController';
import { ActivitiesController } from 'Mobile/controller/ActivitiesController';
import { AvailabilityController } from 'Mobile/controller/AvailabilityController';
import { ETCController } from 'Mobile/controller/ETCController';
import { NotesController } from 'Mobile/controller/NotesController';
import { PhotoController } from 'Mobile/controller/PhotoController';
import { ServerInfoController } from 'Mobile/controller/ServerInfoController';
import { SuspendController } from 'Mobile/controller/SuspendController';
import { ActionController } from 'Mobile/controller/tablet/ActionController';
import { AttachmentsController } from 'Mobile/controller/tablet/AttachmentsController';
import { EmergencyController } from 'Mobile/controller/tablet/EmergencyController';
import { HostValidationController } from 'Mobile/controller/tablet/HostValidationController';
import { InlineTimesheetController } from 'Mobile/controller/tablet/InlineTimesheetController';
import { MapController } from 'Mobile/controller/tablet/MapController';
import { NavMenuController } from 'Mobile/controller/tablet/NavMenuController';
import { RejectController } from 'Mobile/controller/tablet/RejectController';
import { ScreenNavigationController } from 'Mobile/controller/tablet/ScreenNavigationController';
import { SubmittedUpdatesController } from 'Mobile/controller/tablet/SubmittedUpdatesController';
import { SwitchingOrderStepController } from 'Mobile/controller/tablet/SwitchingOrderStepController';
import { TaskController } from 'Mobile/controller/tablet/TaskController';
import { TaskDetailController } from 'Mobile/controller/tablet/TaskDetailController';
import { TaskPaneController } from 'Mobile/controller/tablet/TaskPaneController';
import { TaskSortController } from 'Mobile/controller/tablet/TaskSortController';
import { TaskUpdateController } from 'Mobile/controller/tablet/TaskUpdateController';
import { TimesheetController } from 'Mobile/controller/tablet/TimesheetController';
import { UserController } from 'Mobile/controller/tablet/UserController';
import { WorkFlowController } from 'Mobile/controller/tablet/WorkFlowController';
import { WorkHistoryController } from 'Mobile/controller/tablet/WorkHistoryController';
import { EmergencyPanel } from 'Mobile/view/tablet/EmergencyPanel';
import { EntryPanel } from 'Mobile/view/tablet/EntryPanel';
import { LockScreenPane } from 'Mobile/view/tablet/LockScreenPane';
import { MainPane } from 'Mobile/view/tablet/MainPane';
import { SubmittedUpdateItem } from 'Mobile/view/tablet/SubmittedUpdateItem';
import { SubmittedUpdates } from 'Mobile/view/tablet/SubmittedUpdates';
import { TaskPane } from 'Mobile/view/tablet/TaskPane';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Base } from './Base';

/** Serves tablets and desktops. */
export class Tablet extends Base {
  readonly name = 'Tablet';
  /**
   * Eight of the classes come from `Mobile/controller`, the others from its `tablet` folder. An
   * import alone adds nothing to the profile: a new controller must stand in this list too.
   */
  override readonly controllers = [
    ServerInfoController,
    ActionController,
    ActionsMenuController,
    RejectController,
    SuspendController,
    ETCController,
    AvailabilityController,
    EmergencyController,
    SwitchingOrderStepController,
    WorkFlowController,
    TaskPaneController,
    ScreenNavigationController,
    NavMenuController,
    TaskController,
    TaskSortController,
    TaskDetailController,
    MapController,
    ActivitiesController,
    NotesController,
    HostValidationController,
    TaskUpdateController,
    SubmittedUpdatesController,
    WorkHistoryController,
    AttachmentsController,
    PhotoController,
    TimesheetController,
    InlineTimesheetController,
    UserController,
  ];
  /**
   * The keys are independent of the class names: `lockScreen` stands for `LockScreenPane`. A
   * renamed key must also change wherever a view is looked up by it.
   */
  override readonly views = {
    mainPane: MainPane,
    taskPane: TaskPane,
    submittedUpdates: SubmittedUpdates,
    submittedUpdateItem: SubmittedUpdateItem,
    entryPanel: EntryPanel,
    emergencyPanel: EmergencyPanel,
    lockScreen: LockScreenPane,
  };

  /**
   * A field that holds a function, not a method on the prototype, so a subclass can't reach it
   * through `super`. Without `as const` the return type would widen from 'landscape' to any
   * string.
   */
  getProfileScreenOrientation = () => 'landscape' as const;

  /**
   * The line is logged before the base class goes to work, so the log names the profile even if
   * the launch fails there. Without the `super` call, nothing of the base launch would run.
   */
  override launch(): void {
    Logger.info('Starting up using Tablet profile');
    super.launch();
  }
}
