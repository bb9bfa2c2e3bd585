import { IssueNotesTab } from 'Mobile/view/IssueNotesTab';
import { text } from 'Morlan/mobile/common/Localization';
import { Container } from 'framework/ui/Container';
import type { TabPanel } from 'framework/ui/TabPanel';
import './UpdateFormContainer.css';

declare module 'framework/ui/ids' {
  interface Ids {
    updateformcontainer: UpdateFormContainer;
    updateformtabs: TabPanel;
    updateformchecklist: Container;
  }
}

/** The forms of an activity, which is the record of this screen while it is open. List and pane are those of orders. */
export class UpdateFormContainer extends Container {
  constructor() {
    super({
      id: 'updateformcontainer',
      layout: 'hbox',
      items: [
        {
          xtype: 'tabpanel',
          itemId: 'updateformtabs',
          cls: 'm-update-form-tabs',
          items: [
            { xtype: 'container', itemId: 'updateformchecklist', layout: 'fit', tab: { text: text('Forms') } },
            new IssueNotesTab(),
          ],
        },
      ],
    });
  }
}
