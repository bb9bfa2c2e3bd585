/*
 * Two forms whose input is meant to be checked by the host, in two different grains. The heat pump
 * form sets hostValidation for all of it, while the house connection form lists single fields, and
 * its repeating group lists its own. The name Circuits ties three places together: the button that
 * opens the group, the entry in hostValidationFields and the group itself, so it has to change in
 * all of them at once.
 */
import type { ConfigElement } from './element.ts';
import { appButton, fieldset, groupButton, notes, number } from './fields.ts';
import { groupRow } from './markup.ts';

/**
 * The spread comes first and readOnly is added to the finished item, so finding('PumpFinding')
 * gives a textareafield of that name which crews can read but not fill in.
 */
const finding = (name: string) => ({ ...notes(name, 'What the network planning says'), readOnly: true });

/** What the network planning has to agree to before crews send it: one whole form, and parts of another one. */
export const connectionForms: ConfigElement[] = [
  { obj: 'HVRequestRecordNames', value: ['LoadCheck'] },
  {
    obj: 'HeatPump',
    op: { title: 'Heat pump', hostValidation: true },
    value: {
      formPanel: [
        fieldset(
          { xtype: 'textfield', name: 'PumpModel', label: 'Model' },
          number('PumpCurrent', 'Highest current (A)', { min: 1 }),
          finding('PumpFinding'),
        ),
      ],
    },
  },
  {
    obj: 'Connection',
    op: { title: 'House connection', hostValidationFields: ['MainFuse', 'Circuits'] },
    value: {
      formPanel: [
        fieldset(
          number('MainFuse', 'Main fuse (A)', { min: 1 }),
          appButton('Identify the fuse'),
          groupButton('Circuits', 'Circuits'),
          notes('ConnectionNotes'),
          finding('ConnectionFinding'),
        ),
      ],
      repeatingGroup: [
        {
          name: 'Circuits',
          title: 'Circuits',
          header: groupRow('Name: {CircuitName}<br>Highest current (A): {CircuitCurrent}'),
          hostValidationFields: ['CircuitCurrent'],
          detail: [
            fieldset(
              { xtype: 'textfield', name: 'CircuitName', label: 'Name' },
              number('CircuitCurrent', 'Highest current (A)', { min: 1 }),
            ),
          ],
        },
      ],
    },
  },
];
