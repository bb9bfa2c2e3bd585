/*
 * A floating panel with a fixed size and a read-only text field that starts empty. Whoever opens
 * it has to fill rejectnotes first.
 */
import { FloatingPanelBase } from 'Mobile/view/FloatingPanelBase';
import { text } from 'Morlan/mobile/common/Localization';

/** Says why a timesheet was rejected. */
export class TimesheetRejectNotes extends FloatingPanelBase {
  /**
   * The title bar and the close button are docked and the notes scroll between them, so a long
   * text doesn't push the button out of view.
   */
  constructor() {
    super({
      id: 'rejectnotespanel',
      left: '35%',
      top: '25%',
      width: 300,
      height: 340,
      items: [
        { xtype: 'titlebar', docked: 'top', title: text('TsRejectNotesTitle') },
        {
          xtype: 'container',
          scrollable: 'vertical',
          padding: 'var(--space-4)',
          items: [{ xtype: 'textareafield', id: 'rejectnotes', label: text('TempNotesLabel'), readOnly: true }],
        },
        {
          xtype: 'container',
          docked: 'bottom',
          layout: 'hbox',
          pack: 'end',
          padding: 'var(--space-3) var(--space-4)',
          items: [{ xtype: 'button', id: 'rejectnotesclosebtn', ui: 'primary', text: text('ButtonCloseView') }],
        },
      ],
    });
  }
}
