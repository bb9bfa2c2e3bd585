/*
 * Stacks a hidden sort bar over a tab panel with two lists, one for emergencies and one for
 * regular orders. Both tabs come from the helper `tab`, so a change there reaches both lists. The
 * lists get no store or row template here, and the sort field gets no options. The tab panel has
 * the `flex`, so it takes the height that the sort bar leaves.
 */
import type { TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { Container } from 'framework/ui/Container';
import type { ItemConfig } from 'framework/ui/factory';
import type { List } from 'framework/ui/List';
import type { TabPanel } from 'framework/ui/TabPanel';
import './TaskListPanel.css';

declare module 'framework/ui/ids' {
  interface Ids {
    taskListPanel: Container;
    taskTabPanel: TabPanel;
    emergencyTabPanel: Container;
    /**
     * Holds the same kind of data as `regularTaskList`; the two differ in grouping, which is off
     * here and on there.
     */
    emergencyTaskList: List<TaskDetailData>;
    regularTabPanel: Container;
    regularTaskList: List<TaskDetailData>;
  }
}

/** The phone's lists of orders, emergencies apart. */
export class TaskListPanel extends Container {
  constructor() {
    super({
      id: 'taskListPanel',
      cls: 'm-tasklistpanel',
      layout: 'vbox',
      items: [
        {
          xtype: 'container',
          id: 'taskSortFilterContainer',
          cls: 'tov-tw-task-sortFilterContainer',
          hidden: true,
          items: [
            {
              xtype: 'fieldselect',
              id: 'sortList',
              cls: 'tov-tw-task-sortList',
              placeholder: filledText('SortBy', ''),
              displayField: 'label',
              valueField: 'name',
            },
          ],
        },
        {
          xtype: 'tabpanel',
          id: 'taskTabPanel',
          flex: 1,
          items: [
            tab('emergencyTabPanel', 'Emergency', 'emergencyTaskList'),
            tab('regularTabPanel', 'RegularTaskList', 'regularTaskList', { grouped: true }),
          ],
        },
      ],
    });
  }
}

/**
 * Makes a tab with one list that fills it. `title` is a key to translate, and the two ids go to
 * the container and its list. With no fourth argument `grouped` is false, as for the emergencies;
 * `{ grouped: true }` groups the regular list. Being a `const` below the class, it exists only
 * once the module has run to here, so a panel can't be constructed while the module is still
 * loading.
 */
const tab = (id: string, title: string, listId: string, { grouped = false } = {}): ItemConfig => ({
  xtype: 'container',
  id,
  layout: 'fit',
  tab: { text: text(title), badgeCls: 'm-jobcount-badge' },
  items: [
    {
      xtype: 'list',
      id: listId,
      cls: 'task-list-main',
      grouped,
      pinHeaders: false,
      selectable: false,
      disclosure: true,
    },
  ],
});
