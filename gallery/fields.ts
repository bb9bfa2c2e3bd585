/*
 * Builds a gallery page with one form in two field sets: one whose named fields match those of a
 * sample record, and one that shows fields in particular states. The record and the sort choices
 * are made once, when the module loads, while the configurations and the marked components are
 * made anew by every call of items. A component that needs a mark is built as an object and passed
 * through marked, since its mark has to wait for an event.
 */
import 'Morlan/ux/kinds';
import { RecordType } from 'framework/data/RecordType';
import { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import type { Field } from 'framework/ui/Field';
import type { Mark } from 'framework/ui/marking';
import { NumberField } from 'framework/ui/NumberField';
import { TextField } from 'framework/ui/TextField';
import type { Section } from './section';

/**
 * The field names here have to match the name of each input in the first field set. Notes holds
 * nine lines, as trim takes off the last line feed, and Photo is declared but gets no value.
 */
const visit = new RecordType({
  name: 'Gallery.Visit',
  fields: [
    { name: 'Meter', type: 'string' },
    { name: 'Reading', type: 'float' },
    { name: 'Notes', type: 'string' },
    { name: 'Safe', type: 'boolean' },
    { name: 'Photo', type: 'boolean' },
  ],
}).create({ Meter: 'E-20417', Reading: 0, Notes: 'Gate code at the office.\n'.repeat(9).trim(), Safe: true });

/**
 * The value stays the bare word while the text is for display: 'Default' is shown as 'Default
 * order'. The select below starts with the value 'Default', so that word has to stay in this list.
 */
const ORDERS = ['Default', 'Route', 'Due date', 'Distance', 'Priority', 'Street', 'Number'].map((value) => ({
  value,
  text: `${value} ${value === 'Default' ? 'order' : ''}`,
}));

/** Once it shows: a form that takes a record clears all marks. */
function marked<C extends Field | Button>(component: C, mark: Mark): C {
  // Listening with once sets the mark a single time, so a mark that is cleared later isn't brought
  // back. The cast changes nothing at run time.
  (component as Component).once('initialize', () => {
    component.mark = mark;
  });
  // The component comes back with its own type, so a call can stand directly among the items.
  return component;
}

export const fields: Section = {
  name: 'fields',
  title: 'Fields',
  items: () => [
    {
      xtype: 'formpanel',
      cls: 'gallery-columns',
      record: visit,
      items: [
        {
          xtype: 'fieldset',
          title: 'Visit',
          items: [
            { xtype: 'textfield', name: 'Meter', label: 'Meter number', required: true },
            { xtype: 'numberfield', name: 'Reading', label: 'Reading in kWh', min: 0 },
            { xtype: 'textareafield', name: 'Notes', label: 'Notes', height: 150 },
            { xtype: 'togglefield', name: 'Safe', label: 'Site left safe' },
            { xtype: 'checkboxfield', name: 'Photo', label: 'Photo taken' },
            { xtype: 'fieldselect', id: 'sort', label: 'Sort by', value: 'Default', options: ORDERS },
          ],
        },
        {
          xtype: 'fieldset',
          title: 'States',
          items: [
            { xtype: 'textfield', placeholder: 'Username', autocorrect: 'off', autocapitalize: 'off' },
            { xtype: 'passwordfield', placeholder: 'Password', value: 'secret' },
            { xtype: 'textfield', label: 'Read-only', value: 'Can be copied', readOnly: true },
            { xtype: 'textfield', label: 'Disabled', value: 'trekwell.example', disabled: true },
            { xtype: 'togglefield', label: 'Disabled', value: true, disabled: true },
            { xtype: 'textfield', label: 'Label beside', labelAlign: 'left', value: 'Value' },
            { xtype: 'displayfield', label: 'Build', labelAlign: 'left', value: '21.0.7' },
            marked(new TextField({ label: 'Wrong', value: '12-3' }), {
              kind: 'error',
              text: 'Enter the whole meter number.',
            }),
            marked(new NumberField({ label: 'Unlikely', value: 98000 }), {
              kind: 'warning',
              text: 'Much more than last time.',
            }),
            marked(new Button({ text: 'Parts used', iconCls: 'kep-icon-plus-sign' }), {
              kind: 'error',
              text: 'Please correct what is marked in here.',
            }),
          ],
        },
      ],
    },
  ],
};
