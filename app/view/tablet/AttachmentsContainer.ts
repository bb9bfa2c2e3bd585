/*
 * Shows the shared attachments store as a list above a toolbar with a button to download
 * everything. How far a file has got is asked of `AttachmentManager`, not read from a field of the
 * record, so the list is redrawn on the manager's 'changed' event.
 */
import type { AttachmentsData } from 'Mobile/model/AttachmentsModel';
import { getStore } from 'Mobile/store/getStore';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { text } from 'Morlan/mobile/common/Localization';
import { genAttachmentsItemTpl } from 'Morlan/ux/configured/listRows';
import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import { List } from 'framework/ui/List';
import type { Toolbar } from 'framework/ui/Toolbar';

declare module 'framework/ui/ids' {
  interface Ids {
    attachmentscontainer: AttachmentsContainer;
    attachmentslist: List<AttachmentsData>;
    attachmentlisttoolbar: Toolbar;
    btndownloadall: Button;
  }
}

/** The documents of an order, an activity or an earlier form, or the photos of a form that is filled in. */
export class AttachmentsContainer extends Container {
  constructor() {
    const store = getStore('AttachmentsStore');
    const list = new List({
      itemId: 'attachmentslist',
      rowTemplate: genAttachmentsItemTpl(),
      selectable: false,
      store,
    });
    super({
      id: 'attachmentscontainer',
      cls: 'm-attachmentsContainer',
      layout: 'fit',
      items: [
        list,
        {
          xtype: 'toolbar',
          itemId: 'attachmentlisttoolbar',
          docked: 'bottom',
          pack: 'end',
          items: [
            {
              xtype: 'button',
              itemId: 'btndownloadall',
              iconCls: 'kep-icon-download-all',
              text: text('BtnDownloadAll'),
            },
          ],
        },
      ],
    });
    // `AttachmentManager` is shared by the whole program and can outlast this container, so the
    // subscription is handed over to be kept no longer than the container itself.
    this.keepUntilEnd(
      AttachmentManager.on('changed', () => {
        list.redraw();
        // Only the first loading record in store order is brought into view: if the second and
        // third of three are loading, it is the second. If none is, the list stays where it was
        // scrolled to.
        const loading = store.records.find(({ data }) => AttachmentManager.stateOf(data) === 'loading');
        if (loading) list.bringIntoView(loading);
      }),
    );
  }
}
