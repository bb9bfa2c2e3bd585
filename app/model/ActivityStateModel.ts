import { RecordType } from 'framework/data/RecordType';

/** Where the review of an activity stands. */
export const ACTIVITY_REVIEW_STATE = { PENDING: 'Pending', GOOD: 'Good', ISSUE: 'Bad' } as const;

export type ActivityReviewState = (typeof ACTIVITY_REVIEW_STATE)[keyof typeof ACTIVITY_REVIEW_STATE];

/** What the crew found out about one activity of an order. */
export interface ActivityStateData {
  id: string;
  OrderNumber: string;
  ActivityNumber: string;
  ReviewState: ActivityReviewState | '';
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
