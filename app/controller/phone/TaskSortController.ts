/*
 * Applies the chosen sort order to both lists when the choice changes, and renews the grouping of
 * one of them.
 */
import { TaskSortController as Shared } from 'Mobile/controller/TaskSortController';

/** Sorts both lists of the phone. Only the regular orders have groups. */
export class TaskSortController extends Shared {
  protected readonly emergencyList = this.reference('#emergencyTaskList');
  protected readonly regularList = this.reference('#regularTaskList');

  override init(): void {
    super.init();
    this.control(this.sortList, 'change', () => this.onSortListChange());
  }

  protected onSortListChange(): void {
    const [emergencies, regular] = [this.emergencyList(), this.regularList()];
    // Either list may still lack its store. Then neither is touched, so that the two don't end up
    // sorted differently.
    if (!emergencies?.store || !regular?.store) return;
    this.setSort(emergencies, this.getSortSelected());
    this.setGrouping(regular);
    this.setSort(regular, this.getSortSelected());
  }
}
