import { RecordType } from 'framework/data/RecordType';

/** What the crew found out about one activity of an order. */
export interface ActivityStateData {
  id: string;
  OrderNumber: string;
  ActivityNumber: string;
  /** "Pending", "Good", or "Bad" for an activity with an issue. */
  ReviewState: string;
  ReviewedAt: Date | null;
  Notes: string;
  /** When an update form of the activity was sent last. */
  LastFormSent: Date | null;
}

export const ActivityStateModel = RecordType.define<ActivityStateData>({
  name: 'Mobile.model.ActivityStateModel',
  identifier: 'uuid',
  fields: [
    { name: 'OrderNumber', type: 'string' },
    { name: 'ActivityNumber', type: 'string' },
    { name: 'ReviewState', type: 'string' },
    { name: 'ReviewedAt', type: 'date' },
    { name: 'Notes', type: 'string' },
    { name: 'LastFormSent', type: 'date' },
  ],
});
