/*
 * Sets up the requests that crews can send, a form for each of them and a page that shows an
 * answer. The list of requests refers to the forms by name: cfgObj has to match the obj of a form
 * further down, as with PartRequest. The answer page has no input fields, only placeholders that
 * take their values from a record.
 */
import type { ConfigElement } from './element.ts';
import { appButton, choice, fieldset, notes, number } from './fields.ts';
import { page } from './markup.ts';

/**
 * Stands both in the form's picklist option and in the field that offers the codes, so the two
 * can't name different lists.
 */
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
        fieldset(
          choice('ResourceCode', 'Who is needed', RESOURCES),
          choice('WorkRequestType', 'Type of work', WORK_TYPES),
          notes('WorkRequestNotes'),
        ),
      ],
    },
  },
  {
    obj: 'PartRequest',
    op: { title: 'Spare parts' },
    value: {
      formPanel: [
        fieldset(
          { xtype: 'textfield', name: 'PartNumber', label: 'Part number' },
          appButton('Identify the part'),
          number('PartQuantity', 'Quantity', { min: 1 }),
          notes('PartNotes'),
        ),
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
