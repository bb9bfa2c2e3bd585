import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { getConfigValue } from 'Morlan/mobile/common/config/access';
import type { FormConfig } from 'Morlan/mobile/common/config/ConfigValues';
import type { FormEvent, FormSubject, InputForm } from 'Morlan/ux/InputForm';
import { awaitPositions } from 'Morlan/ux/positions';
import type { DataRecord } from 'framework/data/DataRecord';
import { Observable } from 'framework/events/Observable';
import type { Container } from 'framework/ui/Container';
import type { ItemConfig } from 'framework/ui/factory';
import { paintedFrame } from 'framework/ui/frames';
import { hideMask, showMask } from 'framework/ui/masks';
import { logFailure } from 'platform/log';
import { formsBeingLocated, formsBeingSent } from './forms/formsBeingSent';
import { Picklist } from './Picklist';
import { Validation } from './Validation';

/** What a form is opened for. */
export interface SessionSubject<R extends DataRecord = DataRecord> extends FormSubject {
  /** What the configured form stands in, or what shows where there is none. Without either nothing is opened. */
  panelOf(formPanel: FormConfig['formPanel']): ItemConfig | undefined;
  /** Finds or makes the record, now that the form is about to show, and says why it is checked first. */
  begin(): { record: R; event: FormEvent };
}

interface Opening<Subject> {
  readonly container: Container;
  readonly subject: Subject;
  /** There is none before it shows. */
  form?: InputForm;
  /** It was sent. */
  hasGone?: boolean;
}

/** The names of the masks. */
const OPENING = 'opening a form';
const CHECKING = 'checking a form';

/** The one form that is open in a place, from the moment that it is asked for until it was sent or is closed. */
export class FormSession<R extends DataRecord, Subject extends SessionSubject<R>> extends Observable {
  declare readonly events: {
    /** From now on the form can be sent, or no more. */
    ready: [isReady: boolean];
  };

  /**
   * The forms that were opened here, by what is configured for them. Each is used again for other records, but not while a
   * position is being looked for in it.
   */
  readonly #built = new Map<unknown, InputForm[]>();
  #opening: Opening<Subject> | undefined;
  #isReady = false;

  /** What shows or is on its way. */
  get subject(): Subject | undefined {
    return this.#opening?.subject;
  }

  /** What shows. */
  get form(): InputForm | undefined {
    return this.#opening?.form;
  }

  /** The form shows and can be sent. */
  get isReady(): boolean {
    return this.#isReady;
  }

  /** Brings a form into its place, which is masked until it is there. Of two that are asked for the later one comes. */
  async open(container: Container, subject: Subject): Promise<void> {
    this.close();
    const opening: Opening<Subject> = { container, subject };
    this.#opening = opening;
    showMask(container, { work: OPENING, text: '' });
    try {
      await Promise.all([Picklist.loadFormPickLists(subject.configName ?? subject.formName), paintedFrame()]);
      if (this.#opening === opening) await this.#show(opening);
    } catch (failure) {
      logFailure(`The form ${subject.formName} can't be shown`, failure);
    }
    if (this.#opening !== opening) return;
    if (opening.form) hideMask(container, OPENING);
    else this.close();
  }

  /** Takes the form away, or the mask of one that is on its way. */
  close(): void {
    this.form?.settle();
    if (!this.#opening) return;
    const { container } = this.#opening;
    this.#opening = undefined;
    container.activeItem = undefined;
    hideMask(container, OPENING);
    this.#follow();
  }

  /** Brings the form up to date. Gives whether there was one that can be. */
  async refresh(): Promise<boolean> {
    const record = this.form?.record;
    if (!this.#isReady || !record) return false;
    try {
      if (!(await this.#mayCheck(record))) return false;
      await Validation.validateForm(this.form!, 'Refresh');
      return true;
    } finally {
      hideMask('screen', CHECKING);
    }
  }

  /**
   * Waits for a position that is being looked for in the form, which alone is masked meanwhile. Gives whether the form may
   * go: not if the user has left it, nor before the user has seen that there is no position.
   */
  async awaitPosition(): Promise<boolean> {
    if (!this.#isReady) return false;
    const opening = this.#opening!;
    const form = opening.form!;
    const record = form.record!;
    const isLeft = () => this.#opening !== opening || !form.isVisible;
    // Who leaves it keeps a draft, also where the position is all that was asked for.
    form.change(() => {});
    formsBeingLocated.add(record);
    this.#follow();
    const empty = await awaitPositions(form, isLeft);
    formsBeingLocated.delete(record);
    this.#follow();
    if (isLeft()) return false;
    if (empty) form.leadTo(empty);
    return !empty;
  }

  /**
   * Has the form checked, once `stamp` has filled in what the user doesn't, and the user asked about warnings. `send`
   * comes in the turn in which that ends, for this record and what the form was opened for, whatever shows by then. It
   * gives whether the form has gone: one goes only once.
   */
  async submit(stamp: (record: R) => void, send: (record: R, subject: Subject) => boolean): Promise<boolean> {
    const { subject } = this;
    const record = this.form?.record as R | undefined;
    if (!this.#isReady || !subject || !record) return false;
    if (this.form!.isLocating && !(await this.awaitPosition())) return false;
    let hasGone = false;
    formsBeingSent.add(record);
    this.#follow();
    try {
      if (!(await this.#mayCheck(record))) return false;
      stamp(record);
      const check = Validation.validateForm(this.form!, 'Submit');
      // It may have a question.
      hideMask('screen', CHECKING);
      hasGone = (await check).isValid && send(record, subject);
      return hasGone;
    } finally {
      hideMask('screen', CHECKING);
      formsBeingSent.delete(record);
      if (hasGone && this.form?.record === record) this.#opening!.hasGone = true;
      this.#follow();
    }
  }

  async #show(opening: Opening<Subject>): Promise<void> {
    const { container, subject } = opening;
    const { formName, configName = formName } = subject;
    const { formPanel, repeatingGroup } = getConfigValue(configName) ?? {};
    const panel = subject.panelOf(formPanel);
    if (!panel) return;
    const { record, event } = subject.begin();
    if (subject.isWanted?.(record) === false) return;
    const forms = this.#built.get(formPanel ?? formName) ?? [];
    const searching = forms.find((built) => built.isLocating && built.record === record);
    const form = FormPanelBuilder.buildInputFormPanel({
      panel,
      built: searching ?? forms.find((built) => !built.isLocating),
      subject,
      record,
      repeatingGroup,
      onEdit: (edited, field) => Validation.validateForm(edited, 'Edit', field.name),
    })!;
    this.#built.set(formPanel ?? formName, [...new Set([...forms, form])]);
    await Validation.validateForm(form, event);
    if (this.#opening !== opening) return;
    opening.form = form;
    container.activeItem = form;
    this.#follow();
  }

  /** Masks the screen. Gives whether the form is still open, and wanted, once the user sees that. */
  async #mayCheck(record: DataRecord): Promise<boolean> {
    showMask('screen', { work: CHECKING, text: '' });
    await paintedFrame();
    const { form, subject } = this;
    if (form?.record !== record) return false;
    form.settle();
    return subject!.isWanted?.(record) !== false;
  }

  #follow(): void {
    const { form, hasGone } = this.#opening ?? {};
    const record = form?.record;
    const isReady = !!record && !hasGone && !formsBeingSent.has(record) && !formsBeingLocated.has(record);
    if (isReady === this.#isReady) return;
    this.#isReady = isReady;
    this.fire('ready', isReady);
  }
}
