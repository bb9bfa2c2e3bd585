/*
 * Describes the panels in which the crew rejects or suspends an order, estimates its time or
 * writes notes. Each function returns the ids and texts together with the part to fill in,
 * `entry`, and a panel class builds its bar and buttons from them. They are functions so that
 * texts are looked up and components made anew on each call.
 */
import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { Container } from 'framework/ui/Container';
import type { Item } from 'framework/ui/factory';
import type { Panel, PanelConfig } from 'framework/ui/Panel';
import type { TextAreaField } from 'framework/ui/TextAreaField';
import { EstimatedTimeField } from './EstimatedTimeField';
import { OrderLine } from './OrderLine';

declare module 'framework/ui/ids' {
  interface Ids {
    rejectpanel: Panel;
    rejectFormContainer: Container;
    btnrejectcancel: Button;
    btnrejectsend: Button;
    panelsuspend: Panel;
    suspendFormContainer: Container;
    btncancel: Button;
    btnsuspendsend: Button;
    panelETC: Panel;
    btnETCCancel: Button;
    btnETCSubmit: Button;
    notespanel: Panel;
    notesactivity: OrderLine;
    notesfield: TextAreaField;
    btncancelnotes: Button;
    btnsavenotes: Button;
  }
}

/** A panel for something to be filled in and sent. */
export interface EntryPanelConfig extends PanelConfig {
  /**
   * May be left out, as the notes do, which name their subject with an `OrderLine` inside the
   * entry.
   */
  title?: string;
  /** Without it the panel has no Cancel. */
  cancelId?: string;
  submitId: string;
  /** What the button says where nothing is submitted. */
  submitText?: string;
  /** What is filled in. */
  entry: Item;
}

// What the crew can say about an order. Phone and tablet each have a panel of their own around it.

export const rejectEntry = (): EntryPanelConfig => ({
  id: 'rejectpanel',
  title: text('RejectRequest'),
  cancelId: 'btnrejectcancel',
  submitId: 'btnrejectsend',
  entry: { xtype: 'container', id: 'rejectFormContainer', layout: 'card' },
});

/**
 * As with rejecting, the card container starts empty, so the form has to be put into
 * `suspendFormContainer` before there is anything to fill in.
 */
export const suspendEntry = (): EntryPanelConfig => ({
  id: 'panelsuspend',
  title: text('SuspendRequest'),
  cancelId: 'btncancel',
  submitId: 'btnsuspendsend',
  entry: { xtype: 'container', id: 'suspendFormContainer', layout: 'card' },
});

/**
 * The field is a finished component, not a config, so one result serves one panel. Two panels
 * built from the same result would be handed the same field.
 */
export const estimatedTimeEntry = (): EntryPanelConfig => ({
  id: 'panelETC',
  title: text('ETCTitle'),
  cancelId: 'btnETCCancel',
  submitId: 'btnETCSubmit',
  entry: {
    xtype: 'container',
    layout: 'vbox',
    align: 'center',
    scrollable: 'vertical',
    padding: 16,
    items: [{ xtype: 'label', id: 'etcLabel', text: text('ETCLabel') }, new EstimatedTimeField()],
  },
});

/**
 * The height is the smaller of the two: at 16px to the rem, 24rem is 384px, so a parent 500px high
 * gives 350px and one 800px high gives 384px.
 */
export const notesEntry = (): EntryPanelConfig => ({
  id: 'notespanel',
  height: 'min(24rem, 70%)',
  cancelId: 'btncancelnotes',
  submitId: 'btnsavenotes',
  submitText: text('ButtonSave'),
  entry: {
    xtype: 'container',
    layout: 'fit',
    padding: 16,
    items: [
      new OrderLine({ id: 'notesactivity', docked: 'top', margin: '0 0 var(--space-2)' }),
      { xtype: 'textareafield', id: 'notesfield', label: text('TempNotesLabel') },
    ],
  },
});
