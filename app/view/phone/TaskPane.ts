/*
 * Puts together the screen for signed-in users: a title bar docked at the top, and four cards for
 * no jobs, the lists, one order and the map. The title bar carries the menu, refresh and
 * pending-messages buttons, and those that lead from one view to another. Which card and which
 * buttons show isn't decided here; the class only sets the state at the start.
 */
import { pendingMessagesButton } from 'Mobile/view/pendingMessagesButton';
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import type { ItemConfig } from 'framework/ui/factory';
import type { TitleBar } from 'framework/ui/TitleBar';
import { OrdersMap } from './OrdersMap';
import { TaskDetailsPane } from './TaskDetailsPane';
import { TaskListPanel } from './TaskListPanel';
import './TaskPane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    taskPane: Container;
    /**
     * TaskUpdatePane uses the same name as an `itemId` for its own bar, so search from the pane
     * whose bar is meant.
     */
    topTitleBar: TitleBar;
    /**
     * The button in the title bar, not the menu itself, which goes by `menu`.
     */
    mainMenu: Button;
    refreshButton: Button;
    noJobsContainer: Container;
    /**
     * This and the three buttons after it come from `viewButton`, which hides them, so each has to
     * be shown when its view can be reached.
     */
    updateFormButton: Button;
    mapButton: Button;
    listButton: Button;
    detailButton: Button;
  }
}

/** Leads to another view of the orders, or of the one that is open. */
const viewButton = (id: string, iconCls: string, label: string): ItemConfig => ({
  xtype: 'button',
  id,
  docked: 'right',
  iconCls,
  label: text(label),
  hidden: true,
});

/** The phone's home screen once a user has signed in: the crew's orders, in lists or on the map, or one of them. */
export class TaskPane extends Container {
  /**
   * The three child panes are constructed while the argument of `super()` is put together, so they
   * exist before this container does. TaskDetailsPane in turn makes TaskUpdateList, which calls
   * `getStore` at once: the stores must be available before a TaskPane is made.
   */
  constructor() {
    super({
      id: 'taskPane',
      cls: 'm-phone-taskpane',
      layout: 'card',
      items: [
        {
          xtype: 'titlebar',
          id: 'topTitleBar',
          docked: 'top',
          title: text('Jobs'),
          items: [
            { xtype: 'button', id: 'mainMenu', docked: 'left', iconCls: 'menu', label: text('MainMenuTitle') },
            {
              xtype: 'button',
              id: 'refreshButton',
              docked: 'left',
              iconCls: 'kep-icon-refresh-01',
              label: text('RefreshJobs'),
            },
            {
              xtype: 'button',
              id: 'btnresortlist',
              docked: 'left',
              iconCls: 'kep-icon-resort',
              label: text('ResequenceJobs'),
              hidden: true,
            },
            pendingMessagesButton(),
            viewButton('updateFormButton', 'kep-icon-update-forms', 'UpdateForms'),
            viewButton('mapButton', 'kep-icon-map', 'Map'),
            viewButton('listButton', 'kep-icon-list', 'JobList'),
            viewButton('detailButton', 'kep-icon-file-01', 'ButtonDetails'),
          ],
        },
        {
          xtype: 'container',
          id: 'noJobsContainer',
          layout: 'vbox',
          align: 'center',
          pack: 'center',
          items: [{ xtype: 'label', text: text('NoJobs') }],
        },
        new TaskListPanel(),
        new TaskDetailsPane(),
        new OrdersMap(),
      ],
    });
  }
}
