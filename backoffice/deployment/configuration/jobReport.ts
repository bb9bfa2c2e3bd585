import type { ConfigElement } from './element.ts';
import { choice, columns, notes, toggle } from './fields.ts';

const WORK_DONE = 'PICKLIST_WORK_DONE';
const MATERIALS = 'PICKLIST_MATERIAL';

/** What a crew member reports of the work on an order. */
export const jobReport: ConfigElement[] = [
  {
    obj: 'JobReport',
    op: { title: 'Job report', picklist: [WORK_DONE, MATERIALS] },
    value: {
      formPanel: [
        {
          xtype: 'carousel',
          items: [
            {
              xtype: 'container',
              scrollable: 'vertical',
              items: columns(
                [
                  choice('WorkDoneCode', 'Work done', WORK_DONE),
                  { xtype: 'datetimepickerfield', name: 'WorkFinishedAt', label: 'Finished at' },
                ],
                [toggle('IsSupplyOn', 'Supply is on'), toggle('IsSiteSafe', 'Site left safe')],
              ),
            },
            {
              xtype: 'container',
              scrollable: 'vertical',
              items: [
                { xtype: 'button', cls: 'md-rg', name: 'Materials', text: 'Materials used' },
                notes('WorkDoneNotes'),
              ],
            },
          ],
        },
      ],
      repeatingGroup: [
        {
          name: 'Materials',
          title: 'Materials used',
          header: '<div class="m-rg-item">{MaterialQuantity} × {MaterialCode}</div><div class="m-rg-delbtn"></div>',
          detail: [
            {
              xtype: 'fieldset',
              items: [
                choice('MaterialCode', 'Material', MATERIALS),
                { xtype: 'numberfield', name: 'MaterialQuantity', label: 'Quantity', min: 1 },
              ],
            },
          ],
        },
      ],
    },
  },
];
