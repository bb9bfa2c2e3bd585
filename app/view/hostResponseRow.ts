import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { getHostResponseItemReadClass, getHostResponsePriorityTag } from 'Morlan/ux/configured/templateOperations';
import type { RowTemplate } from 'framework/ui/List';
import { html } from 'framework/ui/markup';

/** Draws a response of the host: whether it was read, when it came, what it is about, and whether it is urgent. */
export const hostResponseRow: RowTemplate = ({ MyIsReadFlag, SubmittedAt, SubjectLine, IsHighPriority }) => {
  const priority = getHostResponsePriorityTag(IsHighPriority);
  return html`<div class="m-order">
    <div class="${getHostResponseItemReadClass(MyIsReadFlag)}"></div>
    <div class="m-order-text">
      <b>${SubjectLine}</b>
      <div>${DateTimeUtil.getFormattedDateValue(SubmittedAt, 'datetime')}</div>
    </div>
    ${priority && html`<div class="${priority}"></div>`}
  </div>`;
};
