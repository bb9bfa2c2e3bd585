/*
 * Offers one request to the back office and defines its form. The entry in `HostRequestList`
 * points to the form by `cfgObj`, which has to equal its `obj`, and the items are fields of
 * `HostRequestModel`.
 */
import type { ConfigElement } from './element.ts';
import { choice, notes } from './fields.ts';

const RESOURCES = 'PICKLIST_RESOURCE';
const WORK_TYPES = 'PICKLIST_WORK_REQUEST_TYPE';

/** Asks the back office for work that the crew cannot do itself. */
export const workRequest: ConfigElement[] = [
  { obj: 'HostRequestList', value: [{ name: 'WorkRequest', extName: 'Follow-up work', cfgObj: 'WorkRequest' }] },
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
];
