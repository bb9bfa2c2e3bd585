import { TaskSortController as Shared } from 'Mobile/controller/TaskSortController';

/** Applies the sort that the crew member has chosen to the tablet's one list of orders. */
export class TaskSortController extends Shared {
  protected readonly taskList = this.reference('#tasklist');

  override init(): void {
    super.init();
    this.control(this.sortList, 'change', () => this.onSortListChange());
  }

  protected onSortListChange(): void {
    const list = this.taskList();
    if (!list?.store) return;
    this.setGrouping(list);
    this.setSort(list, this.getSortSelected());
    this.scrollToSelected(list);
  }
}
