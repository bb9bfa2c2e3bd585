import type { UserSessionData } from 'Mobile/model/UserSessionModel';
import { getStore } from 'Mobile/store/getStore';
import { orderGrouper } from 'Mobile/store/orderGrouper';
import { text } from 'Morlan/mobile/common/Localization';
import { changeSession } from 'Morlan/mobile/logic/login/session';
import { configureTaskList } from 'Morlan/ux/configured/templates';
import { Controller } from 'framework/application/Controller';
import type { Direction } from 'framework/data/StoreBase';
import type { ChoiceField } from 'framework/ui/ChoiceField';
import type { List } from 'framework/ui/List';

declare module 'framework/application/Application' {
  interface Controllers {
    TaskSortController: TaskSortController;
  }
}

type SortName = Exclude<UserSessionData['TaskListSortOrder'], ''>;

const DEFAULT = 'Default';

/** Lets the crew member choose how orders are sorted. Phone and tablet each apply it to their lists. */
export class TaskSortController extends Controller {
  protected readonly sortList = this.reference('#sortList');

  override init(): void {
    this.control(this.sortList, 'initialize', (sortList) => this.onInitialize(sortList));
  }

  /** The field shows each `label` and has the `name` as its value. */
  protected onInitialize(sortList: ChoiceField): void {
    sortList.options = [
      { name: DEFAULT, label: `(${text('TaskSortDefault')})` },
      { name: 'SlrSequenceNumber', label: text('TaskSortSlr') },
    ];
    if (!sortList.selection) sortList.setSilently(DEFAULT);
  }

  protected getSortSelected(): SortName {
    return this.sortList()?.selection?.name ?? DEFAULT;
  }

  protected isDefaultSelected(): boolean {
    return this.getSortSelected() === DEFAULT;
  }

  /** Only the configured order has groups. To be called before `setSort`, which gives them their direction. */
  protected setGrouping(list: List): void {
    const isGrouped = this.isDefaultSelected();
    list.store!.grouper = isGrouped ? orderGrouper() : undefined;
    list.grouped = isGrouped;
  }

  /** Sorts the list by a field, emergencies first, or as the deployment wants it. The next session begins with that. */
  protected setSort(list: List, property: SortName, direction: Direction = 'ASC'): void {
    changeSession({ TaskListSortOrder: property });
    if (property === DEFAULT) configureTaskList(list);
    else
      list.store!.sorters = [
        { property: 'IsEmergency', direction: 'DESC' },
        { property, direction },
      ];
  }

  protected scrollToSelected(list: List): void {
    const row = getStore('TaskDetailStore').getSelectedRow();
    if (row) list.scrollToSelected(row);
  }
}
