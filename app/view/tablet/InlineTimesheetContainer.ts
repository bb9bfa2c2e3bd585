import { getStore } from 'Mobile/store/getStore';
import { text } from 'Morlan/mobile/common/Localization';
import { Container } from 'framework/ui/Container';
import { timeEntryPanes } from './timeEntryPanes';

/** The time entries that are in no timesheet yet, and the form of one of them. */
export class InlineTimesheetContainer extends Container {
  constructor() {
    super({
      id: 'inlineTimesheetContainer',
      cls: 'm-ts-panes',
      layout: 'hbox',
      items: timeEntryPanes({
        name: 'inlinetimesheet',
        store: getStore('InlineTimesheetEntryStore'),
        info: text('InlineTimesheetTitle'),
        actions: [
          { id: 'btninlinetimesheetdiscard', ui: 'secondary', text: text('ButtonDiscard') },
          { id: 'btninlinetimesheetsave', ui: 'primary', text: text('ButtonSave') },
        ],
      }),
    });
  }
}
