import type { SubmittedUpdateData } from 'Mobile/model/SubmittedUpdateModel';

/** Leads the crew through the forms that an activity asks for. */
export class FormWorkflow {
  /** The forms that the activity still needs. */
  mandatoryForms: string[];
  /** The next form follows the one that was sent. That ends when the crew picks a form for itself. */
  autoPilot = true;
  readonly #forms: readonly string[];
  #state: string;

  constructor(rows: readonly [SubmittedUpdateData, ...SubmittedUpdateData[]]) {
    this.#forms = rows.map(({ FormName }) => FormName);
    this.#state = rows[0].FormName;
    this.mandatoryForms = rows
      .filter(({ IsMandatory, SubmittedData }) => IsMandatory && !SubmittedData.length)
      .map(({ FormName }) => FormName);
  }

  /** The form that is to be shown. */
  get state(): string {
    return this.#state;
  }

  /** Goes on to the next form. After the last one there is none. */
  submit(): void {
    this.#state = this.#forms[this.#forms.indexOf(this.#state) + 1] ?? this.#state;
  }

  /** The crew picks a form. */
  select(formName: string): void {
    this.autoPilot = false;
    if (this.#forms.includes(formName)) this.#state = formName;
  }
}
