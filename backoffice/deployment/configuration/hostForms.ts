import type { ConfigElement } from './element.ts';
import { choice, notes } from './fields.ts';
import { page } from './orderDetails.ts';

const RESOURCES = 'PICKLIST_RESOURCE';
const WORK_TYPES = 'PICKLIST_WORK_REQUEST_TYPE';

/** What crews ask the utility's own systems, and how they read the answers. */
export const hostForms: ConfigElement[] = [
  {
    obj: 'HostRequestList',
    value: [
      { name: 'WorkRequest', extName: 'Follow-up work', cfgObj: 'WorkRequest' },
      { name: 'PartRequest', extName: 'Spare parts', cfgObj: 'PartRequest' },
    ],
  },
  {
    obj: 'WorkRequest',
    op: { title: 'Follow-up work', picklist: [RESOURCES, WORK_TYPES] },
    value: {
      formPanel: [
        {
          xtype: 'fieldset',
          items: [
            choice('ResourceCode', 'Who is needed', RESOURCES),
            choice('WorkRequestType', 'Type of work', WORK_TYPES),
            notes('WorkRequestNotes'),
          ],
        },
      ],
    },
  },
  {
    obj: 'PartRequest',
    op: { title: 'Spare parts' },
    value: {
      formPanel: [
        {
          xtype: 'fieldset',
          items: [
            { xtype: 'textfield', name: 'PartNumber', label: 'Part number' },
            { xtype: 'button', cls: 'tov-mei', text: 'Identify the part', urlScheme: '/backoffice/app' },
            { xtype: 'numberfield', name: 'PartQuantity', label: 'Quantity', min: 1 },
            notes('PartNotes'),
          ],
        },
      ],
    },
  },
  {
    obj: 'WorkRequestAnswer_Detail',
    value: {
      details: [
        page('{SubjectLine}', { Answer: '{AnswerText}', Planned: '{AnswerPlannedAt}', Order: '{OrderNumber}' }),
      ],
    },
  },
];
