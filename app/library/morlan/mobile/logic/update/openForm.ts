import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import type { RelatedRecords } from 'Morlan/common/validation/RuleContext';
import { FormSession, type SessionSubject } from 'Morlan/mobile/logic/FormSession';
import type { FormOwner } from 'Morlan/mobile/logic/forms/checklist';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { WorkRequest } from 'Morlan/mobile/logic/WorkRequest';
import { generateUpdateFormPanelConfig } from 'Morlan/ux/configured/panels';
import type { Field } from 'framework/ui/Field';
import { addUpdateRecord, getUnsubmittedUpdateRecord, isUnsubmitted, removeSubmittedUpdateRecord } from './records';
import { getRelatedRecords } from './relatedRecords';

/** A form by which the crew reports on an order, or on one of its activities. */
export class UpdateSubject implements SessionSubject<Update> {
  readonly owner: FormOwner;
  readonly formName: string;
  readonly mandatoryFields = ['WorkRequestType'];
  readonly panelOf = generateUpdateFormPanelConfig;
  readonly edited = markEdited;

  constructor(owner: FormOwner, formName: string) {
    this.owner = owner;
    this.formName = formName;
  }

  /** Is it about the same order or activity? */
  isOf({ OrderNumber, ActivityNumber }: Pick<Update['data'], 'OrderNumber' | 'ActivityNumber'>): boolean {
    const { data } = this.owner;
    return data.OrderNumber === OrderNumber && data.ActivityNumber === ActivityNumber;
  }

  /** What the crew has begun is there as it was left. */
  begin() {
    const { OrderNumber, ActivityNumber } = this.owner.data;
    const begun = this.findRecord();
    return {
      record: begun ?? addUpdateRecord(OrderNumber, ActivityNumber, this.formName),
      event: begun ? ('Edit' as const) : ('Open' as const),
    };
  }

  /** The record that the crew works on, if it has begun. */
  findRecord(): Update | undefined {
    const { OrderNumber, ActivityNumber } = this.owner.data;
    return getUnsubmittedUpdateRecord(OrderNumber, ActivityNumber, this.formName);
  }

  relatedRecords({ data }: Update): RelatedRecords {
    return getRelatedRecords(data.OrderNumber, data.ActivityNumber);
  }

  isWanted(update: Update): boolean {
    return isUnsubmitted(update) && update.isHeldBy(getStore('TaskUpdateStore'));
  }
}

/** The update form that is open. */
export const openForm = new FormSession<Update, UpdateSubject>();

/** The crew has begun to fill the form in. */
export function markDraft({ data: { OrderNumber, ActivityNumber, FormName } }: Update): void {
  SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', true, OrderNumber!, ActivityNumber!, FormName!);
}

/** The crew has changed the form: in this field, or elsewhere. The copy that was sent last is no longer what it says. */
export function markEdited(update: Update, field?: Field): void {
  const { OrderNumber, ActivityNumber, FormName } = update.data;
  if (field) WorkRequest.handleWorkRequestFieldChange(update, field);
  markDraft(update);
  removeSubmittedUpdateRecord(OrderNumber, ActivityNumber, FormName);
}
