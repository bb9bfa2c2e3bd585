/*
 * Shows buttons in their styles and states, two rows of them and a label; all are plain
 * configuration except one, which is built in code because it needs a handler.
 */
import type { Button } from 'framework/ui/Button';
import { button, row } from './parts';
import type { Section } from './section';

/** Looks for news for three seconds after each tap. */
function waiting(): Button {
  // The handler names the constant that is still being assigned. That works because it runs on a
  // tap, after the assignment; run during the call, it would throw.
  const refresh = button('Refresh', () => refresh.busyUntil(new Promise((resolve) => setTimeout(resolve, 3000))));
  refresh.iconCls = 'kep-icon-refresh-01';
  return refresh;
}

export const buttons: Section = {
  name: 'buttons',
  title: 'Buttons',
  items: () => [
    row(
      { xtype: 'button', text: 'En route', ui: 'hero' },
      { xtype: 'button', text: 'Submit', ui: 'primary' },
      { xtype: 'button', text: 'Cancel' },
      { xtype: 'button', text: 'Details', ui: 'plain' },
      { xtype: 'button', text: 'Not now', disabled: true },
    ),
    row(
      { xtype: 'button', text: 'Messages', badgeText: 3 },
      { xtype: 'button', text: 'None waiting', badgeText: 0 },
      { xtype: 'button', text: 'Pressed', pressed: true },
      waiting(),
    ),
    { xtype: 'label', text: 'A label shows its text as it is: 5 < 6 & "quoted".<br>Only a line break breaks it.' },
  ],
};
