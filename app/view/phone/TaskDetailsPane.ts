/*
 * Sets up the frame for one order: a summary button docked at the top, an action toolbar docked at
 * the bottom, and three cards between them for details, map and forms. The details and map
 * containers are created empty, while TaskUpdateList brings its own contents. No order is passed
 * in, so the pane can be built before one is chosen.
 */
import { AttachmentsButton } from 'Mobile/view/AttachmentsButton';
import { text } from 'Morlan/mobile/common/Localization';
import type { TapHoldButton } from 'Morlan/ux/TapHoldButton';
import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import type { Toolbar } from 'framework/ui/Toolbar';
import { TaskUpdateList } from './TaskUpdateList';
import './TaskDetailsPane.css';

declare module 'framework/ui/ids' {
  interface Ids {
    taskDetailsPane: Container;
    /**
     * Gets its look here but no text or record, so it says nothing of an order until it is given
     * one.
     */
    taskSummary: Button;
    /**
     * A card container inside a card container: the outer one chooses between details, map and
     * forms, this one between the cards put into it.
     */
    taskDetailsCardContainer: Container;
    selectedOrderMap: Container;
    actionToolbar: Toolbar;
    /**
     * Starts without a text. It asks for the full width of a toolbar that it shares with the
     * attachments and menu buttons.
     */
    actionButton: TapHoldButton;
    orderAttachmentsButton: AttachmentsButton;
    actionMenuButton: Button;
  }
}

/**
 * One order on the phone: what it is, which leads back to the others, its details, its place or its forms, and what
 * to do next.
 */
export class TaskDetailsPane extends Container {
  constructor() {
    super({
      id: 'taskDetailsPane',
      layout: 'card',
      items: [
        {
          xtype: 'button',
          id: 'taskSummary',
          docked: 'top',
          ui: 'plain',
          cls: 'm-tasksummary m-tasksummary-back m-top-bar',
        },
        { xtype: 'container', id: 'taskDetailsCardContainer', cls: 'm-phone-panel-details-form', layout: 'card' },
        { xtype: 'container', id: 'selectedOrderMap', layout: 'fit' },
        new TaskUpdateList(),
        {
          xtype: 'toolbar',
          id: 'actionToolbar',
          cls: 'm-action-toolbar',
          docked: 'bottom',
          pack: 'center',
          items: [
            { xtype: 'tapholdbutton', id: 'actionButton', cls: 'm-action-button', ui: 'hero', width: '100%' },
            new AttachmentsButton({ id: 'orderAttachmentsButton', cls: 'm-action-menu-button' }),
            {
              xtype: 'button',
              id: 'actionMenuButton',
              cls: 'm-action-menu-button',
              iconCls: 'kep-phone-icon-ellipses-vertical-bold',
              label: text('ButtonActions'),
            },
          ],
        },
      ],
    });
  }
}
