/*
 * Lays out a pane in which a form is picked for an order: two selects at the top, an area of cards
 * in the middle, two buttons at the bottom and a modal panel for the text of the record. It builds
 * the frame alone: the selects get no options, the cards no forms and the buttons no handlers.
 * Whoever holds the pane supplies these and reaches the parts by their ids.
 */
import { text } from 'Morlan/mobile/common/Localization';
import type { FieldSelect } from 'Morlan/ux/FieldSelect';
import type { Button } from 'framework/ui/Button';
import { Container } from 'framework/ui/Container';
import type { Label } from 'framework/ui/Label';
import type { Panel } from 'framework/ui/Panel';
import './SampleFormsPane.css';

/**
 * Gives each id the type of its component. These are types alone, so an id that is renamed has to
 * change here and in the constructor alike.
 */
declare module 'framework/ui/ids' {
  interface Ids {
    sampleFormsPane: Container;
    sampleOrder: FieldSelect;
    sampleForm: FieldSelect;
    sampleFormCards: Container;
    sampleRecord: Panel;
    sampleRecordText: Label;
    closeRecordButton: Button;
    showRecordButton: Button;
    sendFormButton: Button;
  }
}

/** A form of the deployment, chosen and filled in for an order. */
export class SampleFormsPane extends Container {
  constructor() {
    // With `hideOnMaskTap` a tap beside the record panel hides it too, so what must happen on
    // closing can't hang on `closeRecordButton` alone.
    super({
      id: 'sampleFormsPane',
      layout: 'fit',
      items: [
        {
          xtype: 'container',
          docked: 'top',
          cls: 'm-sample-choice',
          layout: 'hbox',
          items: [
            { xtype: 'fieldselect', id: 'sampleOrder', label: 'Order' },
            { xtype: 'fieldselect', id: 'sampleForm', label: 'Form' },
          ],
        },
        { xtype: 'container', id: 'sampleFormCards', layout: 'card' },
        {
          xtype: 'toolbar',
          docked: 'bottom',
          pack: 'center',
          items: [
            {
              xtype: 'container',
              cls: 'ui-equal',
              items: [
                { xtype: 'button', id: 'showRecordButton', ui: 'secondary', text: 'Show record' },
                { xtype: 'button', id: 'sendFormButton', ui: 'hero', text: 'Send' },
              ],
            },
          ],
        },
        {
          xtype: 'panel',
          id: 'sampleRecord',
          modal: true,
          hideOnMaskTap: true,
          layout: 'fit',
          width: '90%',
          height: '80%',
          items: [
            {
              xtype: 'titlebar',
              docked: 'top',
              title: 'Record',
              items: [{ xtype: 'button', id: 'closeRecordButton', docked: 'right', text: text('ButtonDone') }],
            },
            {
              xtype: 'container',
              cls: 'm-sample-record',
              scrollable: 'vertical',
              items: [{ xtype: 'label', id: 'sampleRecordText' }],
            },
          ],
        },
      ],
    });
  }
}
