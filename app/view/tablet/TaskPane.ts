import { pendingMessagesButton } from 'Mobile/view/pendingMessagesButton';
import { text } from 'Morlan/mobile/common/Localization';
import { Container } from 'framework/ui/Container';

/** What the tablet shows once a user has signed in. */
export class TaskPane extends Container {
  constructor() {
    super({
      id: 'taskpane',
      layout: 'fit',
      items: [{ xtype: 'titlebar', docked: 'top', title: text('AppTitle'), items: [pendingMessagesButton()] }],
    });
  }
}
