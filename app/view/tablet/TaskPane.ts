/*
 * Builds the frame that stays around the screens once somebody has signed in: menu buttons for
 * navigation, a top bar, a bottom bar, and between them a stack of cards. The helpers topBar,
 * bottomBar and viewButton return plain configurations, which the constructor of TaskPane puts
 * together. Many buttons start hidden, and none gets a handler, so the code that drives a screen
 * finds them by id and shows those that suit it. That makes the ids the contract between this
 * layout and its controllers.
 */
import { OrderLine } from 'Mobile/view/OrderLine';
import { pendingMessagesButton } from 'Mobile/view/pendingMessagesButton';
import { text } from 'Morlan/mobile/common/Localization';
import { TovFrame } from 'Morlan/ux/TovFrame';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import type { ItemConfig } from 'framework/ui/factory';
import type { Label } from 'framework/ui/Label';
import type { SegmentedButton } from 'framework/ui/SegmentedButton';
import type { Toolbar } from 'framework/ui/Toolbar';
import { NextOperationButton } from './NextOperationButton';
import { TaskContentContainer } from './TaskContentContainer';
import { UpdateFormContainer } from './UpdateFormContainer';
import './TaskPane.css';

/**
 * Gives the ids their component types. A button that changes its kind in the layout has to change
 * its type in this table too, as the compiler doesn't compare the two.
 */
declare module 'framework/ui/ids' {
  interface Ids {
    tasksPane: TaskPane;
    btnmainmenu: Button;
    btnusermenu: Button;
    maintoptoolbarleft: Container;
    /**
     * Holds the self dispatch title and starts hidden, at the place where the job list button
     * shows at first.
     */
    leftToolBarTitle: Label;
    btnshowjoblist: Button;
    /**
     * Hidden at first, beside the job list button.
     */
    btnbackcloseform: Button;
    /**
     * Wraps the buttons for resequencing and refreshing, so that the pair can be shown or hidden
     * in one step while each keeps its own hidden state.
     */
    tasklistbuttons: Container;
    btnrefreshlist: Button;
    maintoolbartitle: Label;
    /**
     * Docked to the bottom of the top bar, so the order gets a line of its own under the title and
     * the buttons.
     */
    maintoolbarorder: OrderLine;
    /**
     * Has the same icon and label as btnrefreshlist, but sits in the right group and starts
     * hidden. The id is what tells them apart.
     */
    btntimesheetretrieve: Button;
    maintoptoolbarright: Container;
    mainbottomtoolbar: Toolbar;
    tasksegmentedbtn: SegmentedButton;
    btndetails: Button;
    btnmap: Button;
    btnupdateforms: Button;
    btnactivitylist: Button;
    btngoodactivitylist: Button;
    btnissueactivitylist: Button;
    btnactions: Button;
    /**
     * The stack of screens. One card is the orders, one the forms of an activity, and two are
     * containers to be filled later.
     */
    contentcontainer: Container;
    hostcontainer: Container;
    timesheetcontainer: Container;
  }
}

/**
 * The bar has a left group, a title, the order's line and a right group. The shared button for
 * pending messages is copied and its docked set to undefined after the spread; in the other order,
 * a docked value from the shared configuration would win and could take the button out of the row.
 */
const topBar = (): ItemConfig => ({
  xtype: 'toolbar',
  docked: 'top',
  cls: 'm-taskspane-toolbar-top m-top-bar',
  items: [
    {
      xtype: 'container',
      id: 'maintoptoolbarleft',
      docked: 'left',
      layout: 'hbox',
      align: 'center',
      items: [
        {
          xtype: 'label',
          id: 'leftToolBarTitle',
          cls: 'm-taskspane-toolbar-top-title',
          padding: '0 16px',
          text: text('SelfDispatch'),
          hidden: true,
        },
        {
          xtype: 'button',
          id: 'btnshowjoblist',
          cls: 'm-taskspane-joblist-btn',
          iconCls: 'kep-icon-list',
          text: text('JobList'),
        },
        {
          xtype: 'button',
          id: 'btnbackcloseform',
          cls: 'm-back-button',
          iconCls: 'kep-icon-chevron-left',
          text: text('ButtonBack'),
          hidden: true,
        },
        {
          xtype: 'container',
          id: 'tasklistbuttons',
          layout: 'hbox',
          items: [
            {
              xtype: 'button',
              id: 'btnresortlist',
              iconCls: 'kep-icon-resort',
              label: text('ResequenceJobs'),
              hidden: true,
            },
            {
              xtype: 'button',
              id: 'btnrefreshlist',
              iconCls: 'kep-icon-refresh-01',
              label: text('RefreshJobs'),
            },
          ],
        },
      ],
    },
    { xtype: 'label', id: 'maintoolbartitle', cls: 'm-taskspane-toolbar-top-title' },
    new OrderLine({ id: 'maintoolbarorder', docked: 'bottom' }),
    {
      xtype: 'container',
      id: 'maintoptoolbarright',
      docked: 'right',
      layout: 'hbox',
      align: 'center',
      items: [
        {
          xtype: 'button',
          id: 'btnworkhistoryrefresh',
          iconCls: 'kep-icon-refresh-01',
          label: text('RefreshJobs'),
          hidden: true,
        },
        {
          xtype: 'button',
          id: 'btntimesheetretrieve',
          iconCls: 'kep-icon-refresh-01',
          label: text('RefreshJobs'),
          hidden: true,
        },
        { ...pendingMessagesButton(), docked: undefined },
        new NextOperationButton(),
      ],
    },
  ],
});

/**
 * One segment of the switch in the bottom bar. It has neither text nor label, so the icon alone
 * tells the views apart: viewButton('btnmap', 'globe') gives a button with the id btnmap and the
 * icon globe.
 */
const viewButton = (id: string, iconCls: string): ItemConfig => ({
  xtype: 'button',
  id,
  cls: 'm-taskspane-tab-btn',
  iconCls,
});

/**
 * Both the segmented button and the actions button start hidden, so the bar is empty until one of
 * them is shown. The first is centred by pack, the second docked at the right and thus outside
 * that row.
 */
const bottomBar = (): ItemConfig => ({
  xtype: 'toolbar',
  id: 'mainbottomtoolbar',
  cls: 'm-taskspane-toolbar-bottom',
  docked: 'bottom',
  pack: 'center',
  items: [
    {
      xtype: 'segmentedbutton',
      id: 'tasksegmentedbtn',
      hidden: true,
      items: [
        viewButton('btndetails', 'details'),
        viewButton('btnmap', 'globe'),
        viewButton('btnupdateforms', 'kep-icon-folder-close'),
        viewButton('btnactivitylist', 'kep-icon-to-be-completed'),
        viewButton('btngoodactivitylist', 'kep-icon-activity-good'),
        viewButton('btnissueactivitylist', 'kep-icon-activity-issue'),
      ],
    },
    {
      xtype: 'button',
      id: 'btnactions',
      cls: 'm-taskspane-actions-btn',
      docked: 'right',
      iconCls: 'kep-icon-share',
      text: text('ButtonActions'),
      hidden: true,
    },
  ],
});

/** What the tablet shows once a user has signed in. Bars frame one of several screens, the orders at first. */
export class TaskPane extends TovFrame {
  /**
   * The orders and the activity's forms are built at once with the frame, the host screen and the
   * timesheets only as empty containers under their ids. The bars are docked, which leaves the
   * card container the space between them.
   */
  constructor() {
    super({
      id: 'tasksPane',
      cls: 'm-taskspane-frame',
      contentCls: 'm-taskspane',
      navigationItems: [
        { xtype: 'button', id: 'btnmainmenu', iconCls: 'menu', label: text('MainMenu') },
        { xtype: 'button', id: 'btnusermenu', iconCls: 'kep-icon-user', label: text('UserMenu') },
      ],
      contentItems: [
        topBar(),
        bottomBar(),
        {
          xtype: 'container',
          id: 'contentcontainer',
          cls: 'm-content-container',
          layout: 'card',
          items: [
            new TaskContentContainer(),
            // Filled when it is first opened, like that of timesheets.
            { xtype: 'container', id: 'hostcontainer', layout: 'fit' },
            new UpdateFormContainer(),
            { xtype: 'container', id: 'timesheetcontainer', layout: 'fit' },
          ],
        },
      ],
    });
  }
}
