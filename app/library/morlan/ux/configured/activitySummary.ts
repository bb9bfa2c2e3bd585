/*
 * Builds the markup for an activity's summary row: its buttons, and label-and-value fields taken
 * from its review. The row functions take only the activity. The review is looked up in the
 * activity state store at each drawing, so nothing is cached here and a row shows a new review
 * only once it is drawn again. Values that are missing become a dash or an empty field, so an
 * activity without a review can still be drawn.
 */
import type { ActivityStateData } from 'Mobile/model/ActivityStateModel';
import type { ActivityDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { getActivityAttachments } from 'Morlan/common/attachment/attachments';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { type ActivityButton, buttonsOf, hasQuickNotes, isOff } from 'Morlan/mobile/logic/review/buttons';
import { lacksForms } from 'Morlan/mobile/logic/task/isOrderCompletable';
import { html, type Markup } from 'framework/ui/markup';
import { attachmentsLook } from './attachmentsLook';
import { rowButton } from './rowButton';

/**
 * The limit counts the three dots that notesOf puts at the end of shortened notes.
 */
const LONGEST_NOTES = Globals.Internal.ISSUE_NOTES_SHORTFORM_MAXCHARS;

/** What follows stands in the next column, where there are two. */
const COLUMN_BREAK = html`<div class="md-column-break"></div>`;

/** The text keys of what the buttons do. */
export const ACTIVITY_BUTTON_LABELS: Record<ActivityButton, string> = {
  locate: 'ShowOnMap',
  details: 'ButtonDetails',
  attachment: 'PhoneAttachmentsTitle',
  good: 'ResultGoodValue',
  issue: 'ResultIssueValue',
  edit: 'TempNotes',
  forms: 'Forms',
};

/** What a button shows of the activity besides what it does. */
export function activityButtonLook(role: ActivityButton, activity: ActivityDetailData) {
  if (role === 'attachment') return attachmentsLook(getActivityAttachments(activity));
  // An empty object leaves the button with the icon that rowButton derives from its role.
  return role === 'forms' && lacksForms(activity) ? { iconCls: 'md-forms-icon md-required' } : {};
}

/** What can be done with an activity, for its row and for its pop-up on the map. */
export function genActivitySummaryBtns(activity: ActivityDetailData): Markup {
  // A button that is off is still drawn, only marked as disabled, so the set of buttons comes from
  // buttonsOf alone.
  const buttons = buttonsOf(activity).map((role) =>
    rowButton({
      role,
      label: ACTIVITY_BUTTON_LABELS[role],
      disabled: isOff(role, activity),
      ...activityButtonLook(role, activity),
    }),
  );
  return html`<div class="md-btn-list">${buttons}</div>`;
}

/** What the crew found out about an activity that is good. */
export function genGoodActivitySummarySysFields(activity: ActivityDetailData): Markup {
  const fields = [
    field('ResultLabel', text('ResultGoodValue')),
    field('CompletionLabel', timeOf(reviewOf(activity)?.ReviewedAt)),
  ];
  // The break comes first here, so both fields land in the second column; for an issue it comes
  // before the notes instead.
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
  // Leaving out the break along with the notes avoids an empty second column.
  if (!hasQuickNotes(activity)) return html`${fields}`;
  return html`${fields}${COLUMN_BREAK}${field('TempNotesLabel', notesOf(review))}`;
}

function reviewOf({ OrderNumber, ActivityNumber }: ActivityDetailData): ActivityStateData | undefined {
  return getStore('ActivityStateStore').getActivityStateRecord(OrderNumber, ActivityNumber ?? '')?.data;
}

function timeOf(moment: Date | null | undefined): string {
  return DateTimeUtil.getFormattedDateValue(moment, 'datetime') ?? '-';
}

function notesOf(review: ActivityStateData | undefined): Markup | undefined {
  // The default covers undefined only; notes that are null or empty are caught by the check below.
  const { Notes: notes = '' } = review ?? {};
  if (!notes) return undefined;
  // With a limit of 100, notes of 101 characters become the first 97 and three dots, while notes
  // of exactly 100 stay whole.
  const short = notes.length > LONGEST_NOTES ? `${notes.slice(0, LONGEST_NOTES - 3)}...` : notes;
  return html`<pre class="md-pre-tag">${short}</pre>`;
}

function field(label: string, value: string | Markup | undefined): Markup {
  return html`<div class="md-tbl"><div class="md-row">
    <div class="md-lbl">${text(label)}</div><div class="md-fld">${value}</div>
  </div></div>`;
}
