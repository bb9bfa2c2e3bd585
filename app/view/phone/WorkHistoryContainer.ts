/*
 * Holds two cards: a list of the forms that were sent, and a detail card for one of them. Each has
 * its own order bar, with a button to close the history on the first and one to go back on the
 * second. The detail card is itself a card container and starts with just its bars. No order or
 * form is passed in, and the list gets no store here.
 */
import type { WorkHistorySummaryData } from 'Mobile/model/WorkHistorySummaryModel';
import { AttachmentsButton } from 'Mobile/view/AttachmentsButton';
import { text } from 'Morlan/mobile/common/Localization';
import { generateWorkHistorySummaryTpl } from 'Morlan/ux/configured/listRows';
import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import type { List } from 'framework/ui/List';
import type { TitleBar } from 'framework/ui/TitleBar';
import { backButton } from './backButton';
import { orderBar } from './orderBar';

declare module 'framework/ui/ids' {
  interface Ids {
    /**
     * The outer container, whose cards are `workhistorysummarycontainer` and
     * `workhistorydetailcontainer`.
     */
    workhistorycontainer: Container;
    workhistorysummarycontainer: Container;
    /**
     * Stands in the list's bar and has a downward chevron in place of the icon that `backButton`
     * would give. `btnworkhistoryback` is the other one, in the bar of the detail card.
     */
    btnworkhistoryclose: Button;
    btnworkhistoryrefresh: Button;
    workhistorylist: List<WorkHistorySummaryData>;
    /**
     * Has the same `card` layout as its parent, so changing the card here switches between forms
     * and leaves the list's card alone.
     */
    workhistorydetailcontainer: Container;
    /**
     * Created without a title, unlike the list's bar, which says `WorkHistory` from the start.
     */
    workhistorydetailtitle: TitleBar;
    btnworkhistoryback: Button;
    workhistoryattachmentbtn: AttachmentsButton;
  }
}

/** The forms that were sent for an order, or one of them, on the phone's whole screen. */
export class WorkHistoryContainer extends Container {
  /**
   * `generateWorkHistorySummaryTpl()` is called here and its result handed to the list, so the row
   * template is made once for each container, not for each row.
   */
  constructor() {
    super({
      id: 'workhistorycontainer',
      layout: 'card',
      items: [
        {
          xtype: 'container',
          id: 'workhistorysummarycontainer',
          cls: 'm-tasklistpanel',
          layout: 'fit',
          items: [
            orderBar({
              title: text('WorkHistory'),
              items: [
                backButton({ id: 'btnworkhistoryclose', iconCls: 'kep-icon-down_chevron' }),
                {
                  xtype: 'button',
                  id: 'btnworkhistoryrefresh',
                  docked: 'right',
                  iconCls: 'kep-icon-refresh-01',
                  label: text('RefreshJobs'),
                },
              ],
            }),
            {
              xtype: 'list',
              id: 'workhistorylist',
              cls: 'task-list-main',
              rowTemplate: generateWorkHistorySummaryTpl(),
              emptyText: text('NoWorkHistory'),
              grouped: true,
              pinHeaders: false,
              selectable: false,
            },
          ],
        },
        {
          xtype: 'container',
          id: 'workhistorydetailcontainer',
          cls: 'm-phone-panel-details-form',
          layout: 'card',
          items: [
            orderBar({ id: 'workhistorydetailtitle', items: [backButton({ id: 'btnworkhistoryback' })] }),
            {
              xtype: 'toolbar',
              docked: 'bottom',
              pack: 'end',
              items: [new AttachmentsButton({ id: 'workhistoryattachmentbtn' })],
            },
          ],
        },
      ],
    });
  }
}
