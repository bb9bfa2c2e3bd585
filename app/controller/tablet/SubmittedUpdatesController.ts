import { getStore } from 'Mobile/store/getStore';
import type { SubmittedUpdateItem } from 'Mobile/view/tablet/SubmittedUpdateItem';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { Controller } from 'framework/application/Controller';

/** Shows the checklist of the forms on a tablet, from which the crew picks one. */
export class SubmittedUpdatesController extends Controller {
  protected readonly checklist = this.reference('submittedUpdates');
  protected readonly formButton = this.reference('submittedUpdateItem #updateformbtn');

  override init(): void {
    this.control(this.checklist, 'initialize', (checklist) => {
      checklist.store = getStore('SubmittedUpdateViewStore');
    });
    this.control(this.formButton, 'tap', ({ parent }) => this.onFormButtonTap(parent as SubmittedUpdateItem));
  }

  /** From now on the crew member goes from form to form by hand. */
  protected onFormButtonTap(item: SubmittedUpdateItem): void {
    const { OrderNumber, ActivityNumber, FormName } = item.record!.data;
    for (const checklist of this.checklist.all()) checklist.selectedForm = FormName;
    const workflow = CompletionModel.getCompletionModelWorkflow(OrderNumber, ActivityNumber);
    workflow?.select(FormName);
    item.fire('loadSelectedUpdateForm', item, workflow?.state ?? FormName);
  }
}
