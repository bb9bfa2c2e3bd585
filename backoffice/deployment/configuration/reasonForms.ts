import type { ConfigElement } from './element.ts';
import { choice, fieldset, notes } from './fields.ts';

const reasonForm = (obj: string, title: string): ConfigElement => {
  const picklist = `PICKLIST_${obj.toUpperCase()}_REASON`;
  return {
    obj,
    op: { title, picklist: [picklist] },
    value: {
      formPanel: [fieldset(choice(`${obj}ReasonCode`, 'Reason', picklist), notes(`${obj}ReasonNotes`))],
    },
  };
};

/** Why a crew member hands an order back, puts it aside, or stops work. */
export const reasonForms = [
  reasonForm('Refer', 'Reject order'),
  reasonForm('Suspend', 'Suspend order'),
  reasonForm('Unavailable', 'Unavailable'),
];
