/*
 * Makes the functions that draw two kinds of list rows: files of an order and forms sent for it.
 * Each generator returns a function that takes the data of one row and reads what it needs from
 * the managers at the time of drawing. A row therefore has to be drawn again before a changed
 * download state or receipt shows.
 */
import { AttachmentManager, type AttachmentState } from 'Morlan/common/attachment/AttachmentManager';
import { produceValidAttachmentName } from 'Morlan/common/attachment/attachments';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { isPDFExtension } from 'Morlan/mobile/common/utilities/fileTypes';
import { WorkHistory } from 'Morlan/mobile/logic/WorkHistory';
import type { Template } from 'framework/ui/Component';
import { html } from 'framework/ui/markup';
import './listRows.css';

/** The icon of a file says whether it can be shown at once. */
const ICONS: Record<AttachmentState, string> = {
  unsupported: 'm-attachmentList-unsupported-icon',
  missing: 'm-attachmentList-notdownloaded-icon',
  failed: 'm-attachmentList-notdownloaded-icon',
  loading: 'm-attachmentsItemLoadSpinner',
  downloaded: 'm-attachmentList-image-icon',
};

/** Draws a file that belongs to an order. */
export function genAttachmentsItemTpl(): Template {
  return (file) => {
    const name = produceValidAttachmentName(file);
    const state = AttachmentManager.stateOf(file);
    // Being a PDF counts only once the file is downloaded. A PDF that is still loading gets the
    // spinner, like other files, and one that failed gets the same icon as a missing one.
    const icon = state === 'downloaded' && isPDFExtension(name) ? 'm-attachmentList-pdf-icon' : ICONS[state];
    return html`<div class="m-tbl"><div class="m-attachmentsItem">
      <div class="m-col"><div class="ui-icon ${icon}"></div></div>
      <div class="m-col"><div class="m-attachmentsItemText">${name}</div></div>
    </div></div>`;
  };
}

/** Draws a form that was sent for an order. */
export function generateWorkHistorySummaryTpl(): Template {
  // The last line of the row is a bare icon, whose class is looked up by the form's id.
  return ({ SubmittedAt, SubmittedBy, UserClass, AssignedTo, FormId }) => html`
    <div class="md-line"><span class="md-lbl">Submitted At: </span><span
      class="md-dt">${DateTimeUtil.getFormattedDateValue(SubmittedAt, 'datetime')}</span></div>
    <div class="md-line"><span class="md-lbl">Submitted By: </span><span class="md-fld">${SubmittedBy}</span></div>
    <div class="md-line"><span class="md-lbl">User Class: </span><span
      class="md-fld">${WorkHistory.translateUserClassEnum(UserClass)}</span></div>
    <div class="md-line"><span class="md-lbl">Assigned To: </span><span class="md-fld">${AssignedTo}</span></div>
    <div class="md-received ui-icon ${WorkHistory.setDetailsReceived(FormId)}"></div>`;
}
