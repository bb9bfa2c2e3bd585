/*
 * Lays out a floating panel with a title, one toggle and a Save and a Cancel button. It neither
 * reads nor stores the choice and handles no taps, which is left to whoever opens it.
 */
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { ToggleField } from 'framework/ui/ToggleField';
import { FloatingPanelBase } from './FloatingPanelBase';

declare module 'framework/ui/ids' {
  interface Ids {
    userpreferpanel: UserPreferencePanel;
    /**
     * This is an `itemId` in the constructor, while the panel and its buttons have an `id`.
     */
    tglQuickNotes: ToggleField;
    btnsaveuserprefer: Button;
    btncanceluserprefer: Button;
  }
}

/** The settings that the crew member chooses on the device. */
export class UserPreferencePanel extends FloatingPanelBase {
  constructor() {
    // A left edge at 30% and a width of 40% leave 30% on the right, so the panel stands in the
    // middle. The toggle starts as on, whatever was chosen before.
    super({
      id: 'userpreferpanel',
      width: '40%',
      height: '40%',
      left: '30%',
      layout: 'vbox',
      align: 'center',
      items: [
        { xtype: 'titlebar', docked: 'top', title: text('UserPreference') },
        {
          xtype: 'togglefield',
          itemId: 'tglQuickNotes',
          label: text('TempNotes'),
          value: true,
          width: '100%',
          padding: 16,
        },
        {
          xtype: 'container',
          docked: 'bottom',
          cls: 'ui-equal',
          margin: '0 auto 16px',
          items: [
            { xtype: 'button', id: 'btnsaveuserprefer', ui: 'primary', text: text('ButtonSave') },
            { xtype: 'button', id: 'btncanceluserprefer', ui: 'secondary', text: text('Cancel') },
          ],
        },
      ],
    });
  }
}
