import { FloatingPanelBase } from 'Mobile/view/FloatingPanelBase';
import { text } from 'Morlan/mobile/common/Localization';

/** Covers all else until the crew member has seen to the time entries in it. They come when they are first needed. */
export class TimesheetInlinePanel extends FloatingPanelBase {
  constructor() {
    super({
      id: 'timesheetinlinepanel',
      isSteady: true,
      top: 32,
      bottom: 32,
      left: 26,
      right: 26,
      width: 'auto',
      height: 'auto',
      items: [{ xtype: 'titlebar', id: 'inlineTimesheetTitle', docked: 'top', title: text('Timesheet') }],
    });
  }
}
