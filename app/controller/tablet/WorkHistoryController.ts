/*
 * Fits the shared work history to a tablet, where the list and the chosen form are seen together.
 * The shared class gets its view and panes from here, and the detail is emptied whenever the form
 * it shows no longer goes with the list.
 */
import { app } from 'Mobile/app';
import { type SentForm, WorkHistoryController as Shared } from 'Mobile/controller/WorkHistoryController';
import { text } from 'Morlan/mobile/common/Localization';
import type { Container } from 'framework/ui/Container';

/** On a tablet a form shows beside the list. */
export class WorkHistoryController extends Shared {
  protected readonly taskList = this.reference('#tasklist');
  protected readonly orderDetails = this.reference('#righttaskdetailspane');
  protected readonly contentContainer = this.reference('#contentcontainer');

  override init(): void {
    super.init();
    this.control(this.taskList, 'select', () => this.giveUp());
    // A refresh replaces all rows, the selected one too.
    this.control(this.list, 'selectionchange', (_, forms) => forms.length || this.showDetail());
  }

  /**
   * Imported on demand, so the view's code is loaded only when it is needed.
   */
  protected loadView = async () => (await import('Mobile/view/tablet/WorkHistoryContainer')).WorkHistoryContainer;
  protected getOrderPart = () => this.orderDetails()!;
  protected getDetailPart = () => this.detailContainer()!;

  protected openScreen(View: new () => Container): void {
    // The screen is built once and reused, so the selection and detail of the last visit have to
    // be cleared.
    const screen = this.screen() ?? this.contentContainer()!.add(new View());
    this.list()!.selected = undefined;
    this.showDetail();
    app.fire('openScreen', screen, this.orderNumber);
    app.getController('ScreenNavigationController')!.setTitle(screen, text('WorkHistory'));
  }

  protected override onWorkHistoryItemTap(form: SentForm): Promise<void> {
    // Empties the pane first, so the previous form doesn't stand beside the newly tapped row.
    this.showDetail();
    return super.onWorkHistoryItemTap(form);
  }
}
