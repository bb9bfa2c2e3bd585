/*
 * Builds the menu panel in one pass from the user and connection it is given. A docked title bar
 * holds the close button, and below it a scrolling column holds the user's block and then groups
 * of rows under headings. The helpers `heading` and `row` turn words and keys into item configs.
 * No handlers are attached here, so the buttons are known to other code by their item ids.
 */
import { text } from 'Morlan/mobile/common/Localization';
import type { Button, ButtonConfig } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import type { ItemConfig } from 'framework/ui/factory';
import type { Label } from 'framework/ui/Label';
import { Panel } from 'framework/ui/Panel';
import './MainMenu.css';

/**
 * Types for finding these items by name. `menu` is the panel's `id`, while the other names are
 * `itemId`s, so renaming one means changing it here and in the constructor.
 */
declare module 'framework/ui/ids' {
  interface Ids {
    menu: MainMenu;
    menulist: Container;
    closebtn: Button;
    signOut: Button;
    messagesOutstanding: Label;
    emergencyJobs: Button;
    regularJobs: Button;
    available: Button;
    host: Button;
    emergency: Button;
    help: Button;
    about: Button;
    sendLog: Button;
  }
}

/** What the menu says of the session. */
export interface MainMenuConfig {
  /**
   * Read once in the constructor, as `connection` is. The class has no method to change either
   * label later, so another user or server calls for a new menu.
   */
  userId: string;
  /** Names the server. */
  connection: string;
}

/**
 * Takes finished words, not a key: the parameter hides the imported `text` function here, so
 * callers translate first. That also lets the diagnostics heading join a translated title and the
 * connection.
 */
const heading = (text: string): ItemConfig => ({ xtype: 'label', cls: 'tov-menu-header', text });
/**
 * Takes a key and translates it, unlike `heading`. `config` is spread last so that a caller can
 * add to or override the defaults: `row('available', 'Available', { iconLast: true })` keeps the
 * plain look and gains `iconLast`.
 */
const row = (itemId: string, key: string, config: ButtonConfig = {}): ItemConfig => ({
  xtype: 'button',
  itemId,
  ui: 'plain',
  cls: 'tov-menu-item',
  badgeCls: 'm-jobcount-badge',
  text: text(key),
  ...config,
});

/** The phone's way to all that is not on the screen. It slides in from the left. */
export class MainMenu extends Panel {
  constructor({ userId, connection }: MainMenuConfig) {
    super({
      id: 'menu',
      cls: 'tov-menu',
      layout: 'fit',
      modal: true,
      hideOnMaskTap: true,
      slide: 'left',
      top: 0,
      bottom: 0,
      left: 0,
      width: '90%',
      maxWidth: 420,
      items: [
        {
          xtype: 'titlebar',
          id: 'menutitle',
          docked: 'top',
          title: text('MainMenuTitle'),
          items: [
            {
              xtype: 'button',
              itemId: 'closebtn',
              docked: 'right',
              iconCls: 'kep-icon-close_menu',
              label: text('ButtonCloseView'),
            },
          ],
        },
        {
          xtype: 'container',
          itemId: 'menulist',
          layout: 'vbox',
          scrollable: 'vertical',
          items: [
            {
              xtype: 'container',
              cls: 'tov-menu-user',
              items: [
                { xtype: 'label', cls: 'tov-menu-userid', text: userId },
                { xtype: 'button', itemId: 'signOut', ui: 'hero', text: text('PhoneSignOut') },
                { xtype: 'label', itemId: 'messagesOutstanding', text: text('MessagesOutstanding') },
              ],
            },
            heading(text('PhoneJobListMenu')),
            row('emergencyJobs', 'EmergencyJobs'),
            row('regularJobs', 'RegularJobs'),
            heading(text('PhoneToolsMenu')),
            row('available', 'Available', { iconLast: true }),
            row('host', 'Host'),
            row('emergency', 'Emergency'),
            heading(text('PhoneHelpMenu')),
            row('help', 'Help'),
            row('about', 'About'),
            heading(`${text('PhoneDiagnosticsMenu')}<br>${connection}`),
            row('sendLog', 'SendLog'),
          ],
        },
      ],
    });
  }
}
