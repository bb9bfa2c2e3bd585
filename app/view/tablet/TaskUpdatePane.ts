/*
 * Adds the tablet's toolbar to the update pane shared with other layouts, which is imported as
 * Shared because both classes have the same name. The bar holds refresh and the photo buttons at
 * one end, host validation and sending at the other. The card layout starts without a form in it.
 */
import { photoButtons } from 'Mobile/view/photoButtons';
import { TaskUpdatePane as Shared } from 'Mobile/view/TaskUpdatePane';
import { text } from 'Morlan/mobile/common/Localization';
import type { TapHoldButton } from 'Morlan/ux/TapHoldButton';
import type { Button } from 'framework/ui/Button';
import './TaskUpdatePane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    wftaskupdatepane: TaskUpdatePane;
    /**
     * Made from the xtype tapholdbutton, hence not typed as a plain Button. It starts disabled.
     */
    btnsubmit: TapHoldButton;
    btnhostvalidate: Button;
  }
}

/** The tablet's pane for update forms, beside the list of those that the order asks for. */
export class TaskUpdatePane extends Shared {
  /**
   * The buttons start in their most restricted state: refresh and send disabled, host validation
   * hidden. The photo buttons come as an object and are spread in the order of its keys, so that
   * order is the one on screen.
   */
  constructor() {
    super({
      id: 'wftaskupdatepane',
      layout: 'card',
      flex: 1,
      items: [
        {
          xtype: 'toolbar',
          docked: 'top',
          cls: 'm-tablet-updatepane-bar',
          items: [
            {
              xtype: 'button',
              itemId: 'btnrefresh',
              iconCls: 'kep-icon-refresh-01',
              label: text('RefreshForm'),
              badgeCls: 'm-update-form-refresh-available-badge',
              disabled: true,
            },
            ...Object.values(photoButtons()),
            { xtype: 'spacer' },
            {
              xtype: 'button',
              itemId: 'btnhostvalidate',
              cls: 'm-host-validate',
              ui: 'secondary',
              text: text('HostValidateButton'),
              hidden: true,
            },
            {
              xtype: 'tapholdbutton',
              itemId: 'btnsubmit',
              ui: 'hero',
              iconCls: 'kep-icon-message-out',
              text: text('ButtonSend'),
              disabled: true,
            },
          ],
        },
      ],
    });
  }
}
