/*
 * Builds two frames of one kind from plain configurations: one with a menu button and a label, the
 * other with a further class, two buttons and a sign-in form. The imports without names are there
 * for what loading them does, so they have to stay although nothing refers to them.
 */
import 'Morlan/ux/kinds';
import 'Morlan/ux/frameCard.css';
import 'resources/icons/icons.css';
import type { Section } from './section';

export const frame: Section = {
  name: 'frame',
  title: 'Frame',
  // None of these buttons gets a tap handler here.
  items: () => [
    {
      xtype: 'tovframe',
      cls: 'gallery-half',
      navigationItems: [{ xtype: 'button', iconCls: 'menu', label: 'Main menu' }],
      contentItems: [{ xtype: 'label', text: 'Jobs', padding: 16 }],
    },
    {
      xtype: 'tovframe',
      cls: 'kep-frame-card gallery-half',
      navigationItems: [
        { xtype: 'button', iconCls: 'menu', label: 'Main menu' },
        { xtype: 'button', iconCls: 'kep-icon-user', label: 'User menu' },
      ],
      contentItems: [
        {
          xtype: 'container',
          cls: 'gallery-form',
          items: [
            { xtype: 'textfield', placeholder: 'Username' },
            { xtype: 'passwordfield', placeholder: 'Password' },
            { xtype: 'button', text: 'Sign in', ui: 'hero' },
            { xtype: 'button', text: 'Server Information', ui: 'plain' },
          ],
        },
      ],
    },
  ],
};
