/*
 * Sets up the timesheet screen by handing timeEntryPanes what is particular to it: the entry
 * store, a bar for choosing a timesheet, a notice, and the submit and save buttons. The two panes
 * that come back stand side by side, and the panel with the reject notes is added as a third item.
 * The name timesheet is the stem of the shared ids, as in timesheetentrylist and
 * btntimesheetaddentry.
 */
import { getStore } from 'Mobile/store/getStore';
import { text } from 'Morlan/mobile/common/Localization';
import { Features } from 'Morlan/mobile/logic/Features';
import { Container } from 'framework/ui/Container';
import { TimesheetRejectNotes } from './TimesheetRejectNotes';
import { timeEntryPanes } from './timeEntryPanes';

/** The timesheets of the crew member: one of them with its entries, and the form of one entry. */
export class TimesheetContainer extends Container {
  /**
   * The feature Timesheet_v2 is read once, during construction; if it is off, the bar with the
   * selector and the previous and next buttons is still built, but hidden. The actions have no
   * xtype, since timeEntryPanes adds it.
   */
  constructor() {
    super({
      cls: 'm-ts-panes',
      layout: 'hbox',
      items: [
        ...timeEntryPanes({
          name: 'timesheet',
          store: getStore('TimesheetEntryStore'),
          top: {
            xtype: 'container',
            id: 'timesheettoptoolbar',
            docked: 'top',
            cls: 'm-ts-bar',
            layout: 'hbox',
            align: 'center',
            hidden: !Features.enabled.Timesheet_v2,
            items: [
              { xtype: 'fieldselect', id: 'timesheetselector', width: 245, placeholder: text('NoTimesheets') },
              {
                xtype: 'button',
                id: 'rejectnotesbtn',
                iconCls: 'banner-icon-circle_info',
                label: text('TsRejectNotesTitle'),
                hidden: true,
              },
              { xtype: 'spacer' },
              { xtype: 'button', id: 'previousts', iconCls: 'kep-icon-chevron-left', label: text('ButtonPrevious') },
              { xtype: 'button', id: 'nextts', iconCls: 'kep-icon-chevron-right', label: text('ButtonNext') },
            ],
          },
          info: text('TimesheetSending'),
          actions: [
            { id: 'btntimesheetsubmit', ui: 'primary', text: text('ButtonSubmit') },
            { id: 'btntimesheetsave', ui: 'primary', text: text('ButtonSave') },
          ],
        }),
        new TimesheetRejectNotes(),
      ],
    });
  }
}
