/*
 * Describes the gallery's section of title bars, tool bars, a row of two buttons and a tab panel,
 * purely as configuration: no component is made here, and no button has a handler. The kinds are
 * named by xtype strings, so nothing here imports the classes behind them; the first import binds
 * no name and counts only for what loading it does. The contents range from short to long, with
 * German and Turkish texts, icons with and without text, and badges.
 */
import 'Morlan/ux/kinds';
import 'resources/icons/icons.css';
import type { Section } from './section';

export const bars: Section = {
  name: 'bars',
  title: 'Bars',
  // A function rather than an array, so each call gives new objects and no two uses share a
  // configuration. Buttons with an icon alone carry a label in place of text; keep that when
  // adding one, or nothing here says in words what it does. Some entries are edge cases to
  // preserve: the last tab has a badge of 0 beside those of 2 and 14, and one segmented button has
  // a pressed and a disabled choice side by side.
  items: () => [
    {
      xtype: 'titlebar',
      title: 'Jobs (12)',
      items: [
        { xtype: 'button', docked: 'left', iconCls: 'menu', label: 'Menu' },
        { xtype: 'button', docked: 'left', iconCls: 'kep-icon-refresh-01', label: 'Refresh' },
        { xtype: 'button', docked: 'right', iconCls: 'kep-icon-sync', label: 'Waiting messages', badgeText: 3 },
        { xtype: 'button', docked: 'right', iconCls: 'm-icon-off-line', label: 'Off line. Waiting messages' },
      ],
    },
    {
      xtype: 'titlebar',
      title: 'Zählerwechsel Mehrfamilienhaus Lindenstraße 14 bis 18',
      items: [
        { xtype: 'button', docked: 'left', iconCls: 'kep-icon-chevron-left', text: 'Zurück zur Auftragsliste' },
        { xtype: 'button', docked: 'right', text: 'Bearbeiten' },
      ],
    },
    { xtype: 'titlebar', title: 'Ana menü', pack: 'start' },
    {
      xtype: 'toolbar',
      items: [
        { xtype: 'button', docked: 'left', iconCls: 'camera', label: 'Take a picture' },
        { xtype: 'button', docked: 'left', iconCls: 'kep-icon-select-photo', label: 'Choose a picture' },
        { xtype: 'button', ui: 'hero', text: 'Send', minWidth: 100 },
        { xtype: 'button', docked: 'right', iconCls: 'kep-icon-attachment', label: 'Attachments', badgeText: 2 },
      ],
    },
    {
      xtype: 'toolbar',
      pack: 'center',
      items: [{ xtype: 'tapholdbutton', ui: 'hero', iconCls: 'kep-icon-ic_enroute', text: 'Hold to go en route' }],
    },
    {
      xtype: 'toolbar',
      items: [
        { xtype: 'button', text: 'Ablehnen' },
        { xtype: 'button', text: 'Arbeit unterbrechen' },
        { xtype: 'spacer' },
        { xtype: 'button', text: 'Fertigstellungszeit', ui: 'secondary' },
        { xtype: 'button', text: 'Übernehmen', ui: 'primary' },
      ],
    },
    {
      xtype: 'toolbar',
      items: [
        {
          xtype: 'segmentedbutton',
          items: [
            { xtype: 'button', iconCls: 'details', text: 'Details' },
            { xtype: 'button', iconCls: 'globe', text: 'Map', pressed: true },
            { xtype: 'button', iconCls: 'kep-icon-to-be-completed', text: 'Henüz incelenmedi' },
            { xtype: 'button', iconCls: 'kep-icon-activity-issue', text: 'Sorunlu', disabled: true },
          ],
        },
        { xtype: 'button', docked: 'right', iconCls: 'kep-icon-share', label: 'Actions' },
      ],
    },
    {
      xtype: 'container',
      cls: 'ui-equal',
      items: [
        { xtype: 'button', text: 'OK', ui: 'primary' },
        { xtype: 'button', text: 'Remind me tomorrow' },
      ],
    },
    {
      xtype: 'tabpanel',
      height: 160,
      items: [
        { xtype: 'label', text: 'Two emergencies wait.', tab: { text: 'Emergency', badgeText: 2 } },
        { xtype: 'label', text: 'Regular orders.', tab: { text: 'Regular', badgeText: 14 } },
        { xtype: 'label', text: 'Nothing here.', tab: { text: 'İş geçmişi', badgeText: 0 } },
      ],
    },
  ],
};
