/*
 * Puts an order bar, a grid of attachments and a toolbar with the download-all button on a
 * full-screen panel. The grid follows its store by itself, so the panel passes it nothing but a
 * name. The panel's own part is to stop unfinished work when it is hidden.
 */
import { FullScreenPanel } from 'Mobile/view/FullScreenPanel';
import { orderBar } from 'Mobile/view/phone/orderBar';
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { TitleBar } from 'framework/ui/TitleBar';
import { AttachmentsGrid } from './AttachmentsGrid';
import { slideDownButton } from './slideDownButton';

declare module 'framework/ui/ids' {
  interface Ids {
    attachmentsPanel: AttachmentsPanel;
    attachmentsTitle: TitleBar;
    attachmentsGrid: AttachmentsGrid;
    attachmentsDownloadAll: Button;
  }
}

/** The documents of an order or an earlier form, on the phone's whole screen. */
export class AttachmentsPanel extends FullScreenPanel {
  constructor() {
    super({
      id: 'attachmentsPanel',
      items: [
        orderBar({ itemId: 'attachmentsTitle', items: [slideDownButton()] }),
        new AttachmentsGrid('attachmentsGrid'),
        {
          xtype: 'toolbar',
          docked: 'bottom',
          cls: 'm-action-toolbar',
          pack: 'end',
          items: [
            {
              xtype: 'button',
              itemId: 'attachmentsDownloadAll',
              iconCls: 'kep-icon-glyphicons-182-download-alt',
              text: text('PhoneAttachmentsDownloadAll'),
            },
          ],
        },
      ],
    });
    // Ends the reading of pictures that haven't loaded and forgets their paths, so that the grid's
    // next `painted` starts them again. Pictures that have loaded stay. The lookup relies on the
    // name given to AttachmentsGrid above; if the two differed, `!` would hide the mistake from
    // the compiler and hiding the panel would fail.
    this.on('hide', () => {
      for (const cell of this.down('#attachmentsGrid')!.cells) cell.leave();
    });
  }
}
