import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import type { ActivityDetailData } from 'Mobile/model/TaskDetailModel';
import { getActivityAttachments } from 'Morlan/common/attachment/attachments';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { getActivitiesStore } from 'Morlan/mobile/logic/task/activities';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';
import { Derived } from 'framework/data/Derived';
import type { StoreBase } from 'framework/data/StoreBase';

/** The first two show the activity elsewhere: a list on the map, and the map in the panel beside it. */
export type ActivityButton = 'locate' | 'details' | 'attachment' | 'good' | 'issue' | 'edit' | 'forms';

type Buttons = readonly ActivityButton[];

const { PENDING, GOOD, ISSUE } = ACTIVITY_REVIEW_STATE;

/** What the crew can do with an activity, by the state of its review. */
const BUTTONS: Record<ActivityDetailData['ReviewState'], { inspection: Buttons; maintenance: Buttons }> = {
  [PENDING]: { inspection: ['good', 'issue'], maintenance: ['issue'] },
  [GOOD]: { inspection: ['issue'], maintenance: ['issue'] },
  [ISSUE]: { inspection: ['good', 'edit', 'forms'], maintenance: ['forms'] },
};

/** The buttons that an activity has wherever it is shown, in their order. */
export function buttonsOf(activity: ActivityDetailData): Buttons {
  const { ReviewState, SimpleWorkflow } = activity;
  const onMap: Buttons = Activities.isActivityMappable({ data: activity }) ? ['locate', 'details'] : [];
  const withDocuments: Buttons = getActivityAttachments(activity).length ? ['attachment'] : [];
  const buttons = [...onMap, ...withDocuments, ...BUTTONS[ReviewState][SimpleWorkflow ? 'inspection' : 'maintenance']];
  return UserPreference.getIsQuickNotesEnabled() ? buttons : buttons.filter((button) => button !== 'edit');
}

/** Does the crew take short notes of what is the matter with such an activity? */
export function hasQuickNotes({ SimpleWorkflow }: ActivityDetailData): boolean {
  return SimpleWorkflow && UserPreference.getIsQuickNotesEnabled();
}

/** Until it is the turn of the activity, nobody can mark it. */
export function isOff(button: ActivityButton, activity: ActivityDetailData): boolean {
  return (button === 'good' || button === 'issue') && hasToWait(activity);
}

/** Activities are reviewed in their sequence. Has this one to wait for others? */
export function hasToWait({ OrderNumber, ReviewState, SequenceNumber }: ActivityDetailData): boolean {
  const activities = getActivitiesStore(OrderNumber);
  const next = activities && nextNumber.of(activities);
  return ReviewState === PENDING && !!next && !!SequenceNumber && SequenceNumber > next;
}

/** Cached, since every row of a list asks for it. */
const nextNumber = new Derived(
  ({ records }: StoreBase<ActivityDetailData>) =>
    records.find(({ data }) => data.ReviewState === PENDING && data.SequenceNumber)?.data.SequenceNumber,
);
