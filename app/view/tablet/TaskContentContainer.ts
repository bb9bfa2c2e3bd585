/*
 * Builds the home screen as two panes side by side, each a stack of cards. At the left are the job
 * list, the checklist of forms and a place for self dispatch; at the right the map, the order's
 * details, the update forms and the activities. Each pane has a card layout of its own, so a
 * change of card at one side doesn't bring one at the other. What belongs together has to be
 * switched on both sides by whoever drives the screen.
 */
import type { TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { ActivitiesContainer } from 'Mobile/view/ActivitiesContainer';
import { AttachmentsButton } from 'Mobile/view/AttachmentsButton';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import type { ItemConfig } from 'framework/ui/factory';
import type { List } from 'framework/ui/List';
import type { Toolbar } from 'framework/ui/Toolbar';
import { MapPane } from './MapPane';
import { SubmittedUpdates } from './SubmittedUpdates';
import { TaskUpdatePane } from './TaskUpdatePane';

declare module 'framework/ui/ids' {
  interface Ids {
    taskcontentcontainer: TaskContentContainer;
    leftpane: Container;
    /**
     * Has flex 1 while the left pane has none, so it takes the width which that one leaves.
     */
    rightpane: Container;
    taskListContainer: Container;
    tasklist: List<TaskDetailData>;
    wfsubmittedupdates: SubmittedUpdates;
    /**
     * Starts as an empty container, unlike the other two cards of the left pane, which are built
     * along with the screen.
     */
    selfDispatchListContainer: Container;
    /**
     * Holds no more than its docked toolbar at first; the details themselves aren't part of the
     * initial layout.
     */
    righttaskdetailspane: Container;
    detailspanetoolbar: Toolbar;
    /**
     * Starts hidden, while the attachments button beside it has no such setting.
     */
    workhistorybtn: Button;
    orderattachmentbtn: AttachmentsButton;
  }
}

/**
 * A function, not a constant, so that each screen gets a fresh configuration and the texts are
 * looked up when the screen is built, not when the module loads. The sort box is docked over the
 * list and starts hidden, without options to choose from.
 */
const taskList = (): ItemConfig => ({
  xtype: 'container',
  id: 'taskListContainer',
  layout: 'fit',
  items: [
    {
      xtype: 'container',
      id: 'taskSortFilterContainer',
      cls: 'tov-tw-task-sortFilterContainer',
      docked: 'top',
      hidden: true,
      items: [
        {
          xtype: 'fieldselect',
          id: 'sortList',
          cls: 'tov-tw-task-sortList',
          placeholder: filledText('SortBy', ''),
          displayField: 'label',
          valueField: 'name',
          width: '100%',
        },
      ],
    },
    {
      xtype: 'list',
      id: 'tasklist',
      cls: 'task-list-main',
      emptyText: text('NoJobs'),
      grouped: true,
      pinHeaders: false,
      pullRefresh: true,
    },
  ],
});

/** What else there is about the order whose details show. */
const detailsBar = (): ItemConfig => ({
  xtype: 'toolbar',
  id: 'detailspanetoolbar',
  docked: 'top',
  pack: 'end',
  items: [
    { xtype: 'button', id: 'workhistorybtn', iconCls: 'kep-icon-history', text: text('WorkHistory'), hidden: true },
    new AttachmentsButton({ id: 'orderattachmentbtn', text: text('PhoneAttachmentsTitle') }),
  ],
});

/** The tablet's home screen: the orders at the left, and what is to be seen of one at the right. */
export class TaskContentContainer extends Container {
  /**
   * The children come in two forms, configurations with an xtype and ready instances such as
   * MapPane; items takes both. The ids are fixed, so a second screen alive at the same time would
   * repeat them.
   */
  constructor() {
    super({
      id: 'taskcontentcontainer',
      layout: 'hbox',
      items: [
        {
          xtype: 'container',
          id: 'leftpane',
          cls: 'm-left-pane',
          layout: 'card',
          items: [
            taskList(),
            new SubmittedUpdates({ id: 'wfsubmittedupdates' }),
            // Filled when it is first opened.
            { xtype: 'container', id: 'selfDispatchListContainer', layout: 'fit' },
          ],
        },
        {
          xtype: 'container',
          id: 'rightpane',
          cls: 'm-right-pane',
          layout: 'card',
          flex: 1,
          items: [
            new MapPane(),
            {
              xtype: 'container',
              id: 'righttaskdetailspane',
              cls: 'm-panel-taskdetails',
              layout: 'card',
              items: [detailsBar()],
            },
            new TaskUpdatePane(),
            new ActivitiesContainer(),
          ],
        },
      ],
    });
  }
}
