import { RecordType } from 'framework/data/RecordType';

/** What each entry of a pick list says, under the names that servers, rules and templates use. */
export interface PicklistData {
  EntryKey: string | null;
  /** What records store. */
  Code: string | null;
  Description: string | null;
  Value: string | null;
  /** The value of another field with which the entry is offered. */
  FilterKey: string | null;
  Aux1: string | null;
  Aux2: string | null;
  /** Nothing lies below it. */
  leaf: boolean;
}

const text = (name: keyof PicklistData) => ({ name, type: 'string', allowNull: true }) as const;

export const PicklistModel = RecordType.define<PicklistData>({
  name: 'Morlan.common.model.PicklistModel',
  identifier: 'uuid',
  fields: [
    text('EntryKey'),
    text('Code'),
    text('Description'),
    text('Value'),
    text('FilterKey'),
    text('Aux1'),
    text('Aux2'),
    { name: 'leaf', type: 'boolean' },
  ],
});
