/*
 * Puts the list of sent forms beside a detail pane. The list gets its row template from the
 * configured layouts but no store, and the detail pane starts with just a docked toolbar, so both
 * wait for their content to be supplied by id.
 */
import { AttachmentsButton } from 'Mobile/view/AttachmentsButton';
import { text } from 'Morlan/mobile/common/Localization';
import { generateWorkHistorySummaryTpl } from 'Morlan/ux/configured/listRows';
import { Container } from 'framework/ui/Container';

declare module 'framework/ui/ids' {
  interface Ids {
    workhistoryattachmentbtn: AttachmentsButton;
  }
}

/** The forms that were sent for an order at the left, and what one of them says at the right. */
export class WorkHistoryContainer extends Container {
  /**
   * The right pane has flex 1 and takes the width that the list leaves. The toolbar is docked, so
   * it stays at the bottom whichever detail card is shown.
   */
  constructor() {
    super({
      id: 'workhistorycontainer',
      layout: 'hbox',
      items: [
        {
          xtype: 'list',
          id: 'workhistorylist',
          cls: 'm-left-pane',
          rowTemplate: generateWorkHistorySummaryTpl(),
          emptyText: text('NoWorkHistory'),
          grouped: true,
          pinHeaders: false,
        },
        {
          xtype: 'container',
          id: 'workhistorydetailcontainer',
          cls: 'm-panel-taskdetails',
          layout: 'card',
          flex: 1,
          items: [
            {
              xtype: 'toolbar',
              docked: 'bottom',
              pack: 'end',
              items: [new AttachmentsButton({ id: 'workhistoryattachmentbtn', text: text('PhoneAttachmentsTitle') })],
            },
          ],
        },
      ],
    });
  }
}
