/*
 * Gives the shared form pane its bars for the phone: an order bar with back and refresh buttons,
 * and a toolbar with the photo buttons around the send button. The shared class is imported as
 * `Shared` because this one bears the same name. Refresh and send start disabled and have to be
 * enabled once they can be used.
 */
import { photoButtons } from 'Mobile/view/photoButtons';
import { TaskUpdatePane as Shared } from 'Mobile/view/TaskUpdatePane';
import { text } from 'Morlan/mobile/common/Localization';
import type { TapHoldButton } from 'Morlan/ux/TapHoldButton';
import type { Button } from 'framework/ui/Button';
import { backButton } from './backButton';
import { orderBar } from './orderBar';

declare module 'framework/ui/ids' {
  interface Ids {
    /**
     * Found by its `id`, whereas the two buttons below have an `itemId` and are looked for inside
     * the pane.
     */
    taskUpdatePane: TaskUpdatePane;
    backButton: Button;
    sendButton: TapHoldButton;
  }
}

/** One update form on the phone's whole screen. */
export class TaskUpdatePane extends Shared {
  constructor() {
    // Taken apart because the buttons don't stand together: camera and album go before the send
    // button, photos after it.
    const { camera, album, photos } = photoButtons();
    super({
      id: 'taskUpdatePane',
      layout: 'card',
      items: [
        orderBar({
          itemId: 'topTitleBar',
          items: [
            backButton({ itemId: 'backButton' }),
            {
              xtype: 'button',
              itemId: 'btnrefresh',
              docked: 'right',
              iconCls: 'kep-icon-refresh-01',
              label: text('RefreshForm'),
              badgeCls: 'm-update-form-refresh-available-badge',
              disabled: true,
            },
          ],
        }),
        {
          xtype: 'toolbar',
          docked: 'bottom',
          cls: 'm-action-toolbar',
          pack: 'center',
          items: [
            camera,
            album,
            {
              xtype: 'tapholdbutton',
              itemId: 'sendButton',
              cls: 'm-action-button',
              ui: 'hero',
              width: '100%',
              text: text('ButtonSend'),
              disabled: true,
            },
            photos,
          ],
        },
      ],
    });
  }
}
