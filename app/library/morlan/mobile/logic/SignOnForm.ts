import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { addNamespace, getConfigValue, getOpValue } from 'Morlan/mobile/common/config/access';
import type { DataRecord } from 'framework/data/DataRecord';
import { Observable } from 'framework/events/Observable';
import type { Container } from 'framework/ui/Container';
import { logFailure } from 'platform/log';
import { FormSession, type SessionSubject } from './FormSession';
import { emptyForm } from './forms/emptyForm';
import { UserRecord } from './UserRecord';

/** What was filled in, as messages have it. The empty text stands for nothing. */
export type ExtendedData = object | '';

interface SignOnFormSettings {
  /** The form's name in the configuration. Rules know it by that of its record: `LogOnRecord`. */
  name: 'LogOn' | 'LogOff';
  /** Gives whether the form has gone with that: only then does it close. */
  send(extendedData: ExtendedData): boolean;
  /** The form can't be shown or sent, and has closed. */
  fail(): void;
}

/** The form with which the deployment has a crew member's day begin or end. It is empty each time that it opens. */
export class SignOnForm extends Observable {
  declare readonly events: {
    /** The crew member has to fill it in. */
    due: [];
    closed: [];
  };

  readonly session = new FormSession<DataRecord, SessionSubject>();
  readonly #settings: SignOnFormSettings;

  constructor(settings: SignOnFormSettings) {
    super();
    this.#settings = settings;
  }

  /** Does the deployment have this form? */
  get isConfigured(): boolean {
    return !!getConfigValue(this.#settings.name)?.formPanel;
  }

  get title(): string {
    return getOpValue(this.#settings.name)?.title ?? '';
  }

  open(): void {
    this.fire('due');
  }

  async build(container: Container): Promise<void> {
    await this.session.open(container, {
      ...emptyForm(this.#settings.name),
      relatedRecords: () => ({ UserRecord: UserRecord.getUserRecord() }),
      // What rules write while the form is being sent is only kept if it goes.
      check(_, __, event) {
        if (event !== 'Submit') markUserRecord();
      },
    });
    if (!this.session.subject) this.#fail();
  }

  /** What rules have filled in on the user record is stored together with what becomes of the form. */
  async send(): Promise<void> {
    const send = (record: DataRecord) => {
      markUserRecord();
      const hasGone = this.#settings.send(this.#extendedDataOf(record));
      if (hasGone) this.fire('closed');
      return hasGone;
    };
    try {
      await this.session.submit(() => {}, send);
    } catch (failure) {
      logFailure(`The form ${this.#settings.name} can't be sent`, failure);
      this.#fail();
    }
  }

  #fail(): void {
    this.fire('closed');
    this.#settings.fail();
  }

  #extendedDataOf(record: DataRecord): ExtendedData {
    const { name } = this.#settings;
    const message = ModelUtilities.modelToJsonObject(record);
    const extendedData = ModelUtilities.jsonGet(message, `${name}.${name}Data.${name}Data`);
    const own = extendedData?.[`${name}Record`];
    if (!own || !getConfigValue('recordInfo')) return '';
    addNamespace(own, `${name}Record`);
    return extendedData;
  }
}

/** The server has to learn of what rules have written into the record of the crew member. */
function markUserRecord(): void {
  if (UserRecord.getUserRecord().isDirty) UserRecord.setUserRecordModified();
}
