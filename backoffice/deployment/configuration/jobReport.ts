import type { ConfigElement } from './element.ts';
import { choice, columns, notes, toggle } from './fields.ts';
import { code, groupRow, row } from './markup.ts';
import { page } from './orderDetails.ts';

const WORK_DONE = 'PICKLIST_WORK_DONE';
const MATERIALS = 'PICKLIST_MATERIAL';

const check = (field: string) => `{[Morlan.mobile.common.Utilities.updateCheckboxIcon(values.${field})]}`;

/** What a crew member reports of the work on an order, and how others read it later. */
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
  {
    obj: 'JobReport_WHDetail',
    op: { picklist: [WORK_DONE, MATERIALS] },
    value: {
      details: [
        page('Job report', {
          'Work done': code(WORK_DONE, 'WorkDoneCode'),
          'Finished at': '{WorkFinishedAt}',
          'Supply is on': check('IsSupplyOn'),
          'Site left safe': check('IsSiteSafe'),
          Notes: '{WorkDoneNotes}',
          'Materials used': '<button type="button" class="md-rg" id="Materials">Show materials</button>',
        }),
      ],
      repeatingGroup: [
        {
          name: 'Materials',
          title: 'Materials used',
          header: groupRow(`{MaterialQuantity} × ${code(MATERIALS, 'MaterialCode')}`),
          detail: row('Material', code(MATERIALS, 'MaterialCode')) + row('Quantity', '{MaterialQuantity}'),
        },
      ],
    },
  },
];
