import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { isPDFExtension, isSupportedExtension } from 'Morlan/mobile/common/utilities/fileTypes';
import { WorkHistory } from 'Morlan/mobile/logic/WorkHistory';
import type { Template } from 'framework/ui/Component';
import { html } from 'framework/ui/markup';
import './listRows.css';

/** Draws a file that belongs to an order. */
export function genAttachmentsItemTpl(): Template {
  return ({ FileName, Url, Downloaded }) => {
    const name = FileName || Url;
    return html`<div class="m-tbl"><div class="m-attachmentsItem">
      <div class="m-col"><div class="ui-icon m-attachmentList-${iconOf(name, Downloaded)}-icon"></div></div>
      <div class="m-col"><div class="m-attachmentsItemText">${name}</div></div>
    </div></div>`;
  };
}

function iconOf(name: string, isDownloaded: boolean): string {
  if (!isSupportedExtension(name)) return 'unsupported';
  if (!isDownloaded) return 'notdownloaded';
  return isPDFExtension(name) ? 'pdf' : 'image';
}

/** Draws a form that was sent for an order. */
export function generateWorkHistorySummaryTpl(): Template {
  return ({ SubmittedAt, SubmittedBy, UserClass, AssignedTo, FormId }) => html`
    <div class="md-line"><span class="md-lbl">Submitted At: </span><span
      class="md-dt">${DateTimeUtil.getFormattedDateValue(SubmittedAt, 'datetime')}</span></div>
    <div class="md-line"><span class="md-lbl">Submitted By: </span><span class="md-fld">${SubmittedBy}</span></div>
    <div class="md-line"><span class="md-lbl">User Class: </span><span
      class="md-fld">${WorkHistory.translateUserClassEnum(UserClass)}</span></div>
    <div class="md-line"><span class="md-lbl">Assigned To: </span><span class="md-fld">${AssignedTo}</span></div>
    <div class="md-received ui-icon ${WorkHistory.setDetailsReceived(FormId)}"></div>`;
}
