import type { ConfigElement } from './element.ts';
import { notes } from './fields.ts';
import { groupRow } from './markup.ts';

const finding = (name: string) => ({ ...notes(name, 'What the network planning says'), readOnly: true });

/** What the network planning has to agree to before crews send it: one whole form, and parts of another one. */
export const connectionForms: ConfigElement[] = [
  { obj: 'HVRequestRecordNames', value: ['LoadCheck'] },
  {
    obj: 'HeatPump',
    op: { title: 'Heat pump', hostValidation: true },
    value: {
      formPanel: [
        {
          xtype: 'fieldset',
          items: [
            { xtype: 'textfield', name: 'PumpModel', label: 'Model' },
            { xtype: 'numberfield', name: 'PumpCurrent', label: 'Highest current (A)', min: 1 },
            finding('PumpFinding'),
          ],
        },
      ],
    },
  },
  {
    obj: 'Connection',
    op: { title: 'House connection', hostValidationFields: ['MainFuse', 'Circuits'] },
    value: {
      formPanel: [
        {
          xtype: 'fieldset',
          items: [
            { xtype: 'numberfield', name: 'MainFuse', label: 'Main fuse (A)', min: 1 },
            { xtype: 'button', cls: 'tov-mei', text: 'Identify the fuse', urlScheme: '/backoffice/app' },
            { xtype: 'button', cls: 'md-rg', name: 'Circuits', text: 'Circuits' },
            notes('ConnectionNotes'),
            finding('ConnectionFinding'),
          ],
        },
      ],
      repeatingGroup: [
        {
          name: 'Circuits',
          title: 'Circuits',
          header: groupRow('Name: {CircuitName}<br>Highest current (A): {CircuitCurrent}'),
          hostValidationFields: ['CircuitCurrent'],
          detail: [
            {
              xtype: 'fieldset',
              items: [
                { xtype: 'textfield', name: 'CircuitName', label: 'Name' },
                { xtype: 'numberfield', name: 'CircuitCurrent', label: 'Highest current (A)', min: 1 },
              ],
            },
          ],
        },
      ],
    },
  },
];
