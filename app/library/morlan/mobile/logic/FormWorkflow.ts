import type { SubmittedUpdateData } from 'Mobile/model/SubmittedUpdateModel';
import { findSubmittedUpdateRecords, wasSent } from './forms/checklist';

/** Leads the crew through the forms that an activity asks for. */
export class FormWorkflow {
  /** The next form follows the one that was sent. That ends when the crew picks a form for itself. */
  autoPilot = true;
  readonly #orderNumber: string;
  readonly #activityNumber: string;
  #state: string;

  /** Begins with this form of the activity. */
  constructor({ OrderNumber, ActivityNumber, FormName }: SubmittedUpdateData) {
    this.#orderNumber = OrderNumber;
    this.#activityNumber = ActivityNumber;
    this.#state = FormName;
  }

  /** The form that is to be shown. */
  get state(): string {
    return this.#state;
  }

  /** The forms that the activity still needs. */
  get mandatoryForms(): string[] {
    return this.#rows.filter((row) => row.data.IsMandatory && !wasSent(row)).map(({ data }) => data.FormName);
  }

  /** Goes on to the next form. After the last one there is none. */
  submit(): void {
    const next = this.#rows.findIndex(({ data }) => data.FormName === this.#state) + 1;
    this.#state = this.#rows[next]?.data.FormName ?? this.#state;
  }

  /** The crew picks a form. */
  select(formName: string): void {
    this.autoPilot = false;
    if (this.#rows.some(({ data }) => data.FormName === formName)) this.#state = formName;
  }

  get #rows() {
    return findSubmittedUpdateRecords(this.#orderNumber, this.#activityNumber);
  }
}
