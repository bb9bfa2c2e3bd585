/*
 * Lists the forms of `SubmittedUpdateViewStore` under a fixed head that explains the asterisk. The
 * list is tied to the store at construction and draws its rows with `drawForm`, which works from a
 * record's data and the record itself. The class keeps no state of its own, so what a row says
 * comes from the record, `sendingTimes` and `isNotStored`.
 */
import type { SubmittedUpdateData } from 'Mobile/model/SubmittedUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { isNotStored } from 'Mobile/view/isNotStored';
import { sendingTimes } from 'Mobile/view/sendingTimes';
import { text } from 'Morlan/mobile/common/Localization';
import type { DataRecord } from 'framework/data/DataRecord';
import { Container } from 'framework/ui/Container';
import type { List } from 'framework/ui/List';
import { html } from 'framework/ui/markup';
import './TaskUpdateList.css';

declare module 'framework/ui/ids' {
  interface Ids {
    taskUpdate: TaskUpdateList;
    updateFormList: List<SubmittedUpdateData>;
  }
}

/** The forms that the order on the phone's screen asks for, and what was done with each. */
export class TaskUpdateList extends Container {
  constructor() {
    super({
      id: 'taskUpdate',
      cls: 'm-updatelist',
      layout: 'fit',
      items: [
        {
          xtype: 'label',
          docked: 'top',
          cls: 'm-updatelist-head',
          text: html`<h2>${text('UpdateForms')}</h2><span><sup>*</sup> ${text('RequiredField')}</span>`,
        },
        {
          xtype: 'list',
          id: 'updateFormList',
          store: getStore('SubmittedUpdateViewStore'),
          selectable: false,
          disclosure: true,
          emptyText: text('NothingToShow'),
          rowTemplate: drawForm,
        },
      ],
    });
  }
}

/**
 * Needs both arguments: the texts and flags come from the data, but `isNotStored` asks about the
 * record. As a function declaration it can be named in the class above.
 */
function drawForm(
  { FormTitle, IsMandatory, IsDraft, SubmittedData }: SubmittedUpdateData,
  row: DataRecord<SubmittedUpdateData>,
) {
  const sends = sendingTimes(SubmittedData);
  // The marks don't exclude one another, so a form can be a draft and not stored yet as well. A
  // required form with two sending times gets the asterisk, the icon and two lines of times; one
  // with none gets neither icon nor times.
  return html`<div class="m-updateform">
    <b>${FormTitle}${IsMandatory ? html`<sup>*</sup>` : ''}${sends.length ? html`<i class="ui-icon kep-icon-activity-good"></i>` : ''}</b>
    ${IsDraft ? html`<span class="m-draft">${text('DraftTitle')}</span>` : ''}
    ${isNotStored(row) ? html`<span class="m-notstored">${text('NotStoredYet')}</span>` : ''}
    ${sends.map((sent) => html`<span>${sent}</span>`)}
  </div>`;
}
