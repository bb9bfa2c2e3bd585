import type { ActivityStateData } from 'Mobile/model/ActivityStateModel';
import type { ActivityDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { MapUtil } from 'Morlan/common/map/MapUtil';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getActivitiesStore } from 'Morlan/mobile/logic/task/activities';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';
import { Derived } from 'framework/data/Derived';
import type { StoreBase } from 'framework/data/StoreBase';
import { html, type Markup } from 'framework/ui/markup';
import { rowButton } from './rowButton';

const { PENDING } = Globals.ACTIVITY_REVIEW_STATE;
const LONGEST_NOTES = Globals.Internal.ISSUE_NOTES_SHORTFORM_MAXCHARS;

const LOWEST_NUMBER = 1;

/** What follows stands in the next column, where there are two. */
const COLUMN_BREAK = html`<div class="md-column-break"></div>`;

const issueButton = (disabled = false) => rowButton({ role: 'issue', label: 'ResultIssueValue', disabled });
const goodButton = (disabled = false) => rowButton({ role: 'good', label: 'ResultGoodValue', disabled });

/** What can be done with an activity that is still to be reviewed. */
export function genActivitySummaryBtns(activity: ActivityDetailData): Markup {
  const { SequenceNumber, SimpleWorkflow } = activity;
  const hasToWait = !!SequenceNumber && SequenceNumber > locateActiveSequenceNumber();
  return buttons(activity, SimpleWorkflow && goodButton(hasToWait), issueButton(hasToWait));
}

export function genGoodActivitySummaryBtns(activity: ActivityDetailData): Markup {
  return buttons(activity, issueButton());
}

export function genIssueActivitySummaryBtns(activity: ActivityDetailData): Markup {
  return buttons(
    activity,
    activity.SimpleWorkflow && goodButton(),
    hasQuickNotes(activity) && rowButton({ role: 'edit', label: 'TempNotes' }),
    rowButton({ role: 'forms', label: 'Forms' }),
  );
}

/** What the crew found out about an activity that is good. */
export function genGoodActivitySummarySysFields(activity: ActivityDetailData): Markup {
  const fields = [
    field('ResultLabel', text('ResultGoodValue')),
    field('CompletionLabel', timeOf(reviewOf(activity)?.ReviewedAt)),
  ];
  return html`${COLUMN_BREAK}${fields}`;
}

/** The same of an activity with an issue. */
export function genIssueActivitySummarySysFields(activity: ActivityDetailData): Markup {
  const review = reviewOf(activity);
  const fields = [
    field('ResultLabel', text(activity.SimpleWorkflow ? 'ResultIssueValue' : 'Completed')),
    field('CompletionLabel', timeOf(review?.ReviewedAt)),
    field('FormSentLabel', timeOf(review?.LastFormSent)),
  ];
  if (!hasQuickNotes(activity)) return html`${fields}`;
  return html`${fields}${COLUMN_BREAK}${field('TempNotesLabel', notesOf(review))}`;
}

/** Activities are reviewed in their sequence: those with a higher number than this one have to wait. */
export function locateActiveSequenceNumber(): number {
  const activities = getActivitiesStore(getStore('TaskDetailStore').getSelectedOrderNumber());
  if (activities) return activeNumber.of(activities);
  Logger.warn('Cannot retrieve activities store!');
  return LOWEST_NUMBER;
}

/** Cached, since every row of a list asks for it. */
const activeNumber = new Derived(({ records }: StoreBase<ActivityDetailData>) => {
  const next = records.find(({ data }) => data.ReviewState === PENDING && data.SequenceNumber);
  return next?.data.SequenceNumber ?? LOWEST_NUMBER;
});

function buttons(activity: ActivityDetailData, ...reviewButtons: (Markup | false)[]): Markup {
  const { ActivityPositionLatitude, ActivityPositionLongitude, ActivityAttachment } = activity;
  const hasPosition = MapUtil.checkLatLngIsValid(ActivityPositionLatitude, ActivityPositionLongitude);
  const all = [
    rowButton({ role: 'details', label: 'ButtonDetails', hidden: true }),
    rowButton({ role: 'locate', label: 'Map', hidden: !hasPosition }),
    Array.isArray(ActivityAttachment) && ActivityAttachment.length > 0 && attachmentButton(ActivityAttachment),
    ...reviewButtons,
  ];
  return html`<div class="md-btn-list">${all}</div>`;
}

function attachmentButton(attachments: readonly { Downloaded?: boolean }[]): Markup {
  return rowButton({
    role: 'attachment',
    label: 'PhoneAttachmentsTitle',
    icon: AttachmentManager.isListAllDownloaded(attachments) ? 'attachment' : 'attachment-notdownloaded',
    badge: html`<span class="ui-badge md-attachment-badge">${attachments.length}</span>`,
  });
}

function hasQuickNotes(activity: ActivityDetailData): boolean {
  return activity.SimpleWorkflow && UserPreference.getIsQuickNotesEnabled();
}

function reviewOf({ OrderNumber, ActivityNumber }: ActivityDetailData): ActivityStateData | undefined {
  return getStore('ActivityStateStore').getActivityStateRecord(OrderNumber, ActivityNumber ?? '')?.data;
}

function timeOf(moment: Date | null | undefined): string {
  return DateTimeUtil.getFormattedDateValue(moment, 'datetime') ?? '-';
}

function notesOf(review: ActivityStateData | undefined): Markup | undefined {
  const { Notes: notes = '' } = review ?? {};
  if (!notes) return undefined;
  const short = notes.length > LONGEST_NOTES ? `${notes.slice(0, LONGEST_NOTES - 3)}...` : notes;
  return html`<pre class="md-pre-tag">${short}</pre>`;
}

function field(label: string, value: string | Markup | undefined): Markup {
  return html`<div class="md-tbl"><div class="md-row">
    <div class="md-lbl">${text(label)}</div><div class="md-fld">${value}</div>
  </div></div>`;
}
