/*
 * Derives the toolbar's look afresh from what is visible at each call and keeps no state, so
 * repeated 'updateToolbarLeftUI' events do no harm.
 */
import { app } from 'Mobile/app';
import { Controller } from 'framework/application/Controller';

/** Has the left part of the tablet's top bar belong to what lies under it. */
export class TaskPaneController extends Controller {
  protected readonly tasksPane = this.reference('#tasksPane');
  protected readonly mainTopToolbarLeft = this.reference('#maintoptoolbarleft');
  protected readonly taskListContainer = this.reference('#taskListContainer');
  protected readonly responseList = this.reference('#hostresponselist');
  protected readonly taskListButtons = this.reference('#tasklistbuttons');

  override init(): void {
    this.control(this.tasksPane, 'show', () => this.updateToolbarLeftUI());
    app.on('updateToolbarLeftUI', () => this.updateToolbarLeftUI());
  }

  protected updateToolbarLeftUI(): void {
    // A response list that doesn't exist counts as not visible, whereas the container and toolbar
    // parts below must exist.
    const isOverResponses = !!this.responseList()?.isVisible;
    // Responses in view give buttons and both classes, the task list alone buttons and border,
    // neither of them nothing.
    const isOverList = isOverResponses || this.taskListContainer()!.isVisible;
    this.taskListButtons()!.hidden = !isOverList;
    this.taskListButtons()!.toggleCls('m-over-responses', isOverResponses);
    this.mainTopToolbarLeft()!.toggleCls('m-taskspane-toolbar-top-rightbordered', isOverList);
  }
}
