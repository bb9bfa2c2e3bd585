import { app } from 'Mobile/app';
import type { HostRequest } from 'Mobile/model/HostRequestModel';
import { hvStatus, type Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { FilterBy } from 'Morlan/logic/FilterBy';
import { SECTIONS } from 'Morlan/mobile/common/ExternalInterface';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { getParam } from 'Morlan/mobile/common/utilities/getParam';
import type { DataRecord } from 'framework/data/DataRecord';
import type { FieldDefinition, Values } from 'framework/data/fields';
import { paintedFrame } from 'framework/ui/frames';
import { hideMask, showMask } from 'framework/ui/masks';
import { logFailure } from 'platform/log';
import type { FormSession } from './FormSession';
import { formsBeingSent } from './forms/formsBeingSent';
import { openRequest } from './host/requests';
import { Picklist } from './Picklist';
import { getOrderRecord, isHidden } from './task/orders';
import { markEdited, openForm } from './update/openForm';

const LINK = 'externalInterfaceURLScheme';

/** What a link says: the form by its name and its record's id, and values by their paths in the form. */
interface Input {
  kind: string;
  formName: string;
  formId: string;
  data: Values;
}

interface Kind {
  storeId: 'TaskUpdateStore' | 'HostRequestStore';
  /** Where messages have what was entered. */
  section: string;
  session: FormSession<any, any>;
  /** The record was changed in these fields. Whoever shows it has it checked. */
  edited(record: DataRecord, names: readonly string[]): void;
}

/** The forms that links fill in, by the word that a link begins with. */
const KINDS: { [word: string]: Kind } = {
  updateform: {
    storeId: 'TaskUpdateStore',
    section: SECTIONS.OrderUpdate,
    session: openForm,
    edited(update: Update, names: readonly string[]) {
      markEdited(update);
      update.set({ ModifiedHVFields: [...new Set([...update.data.ModifiedHVFields, ...names])] });
      getStore('TaskUpdateStore').fire('recordUpdated', update);
    },
  },
  hostrequest: {
    storeId: 'HostRequestStore',
    section: SECTIONS.HostRequest,
    session: openRequest,
    edited(request: HostRequest) {
      request.set({ IsDraft: true });
      getStore('HostRequestStore').fire('recordUpdated', request);
    },
  },
};

/** Why a form takes nothing from outside, by the key of the text that says so. */
const REFUSALS: { [key: string]: (record: DataRecord, formName: string) => boolean } = {
  UrlSchemeInvalidInput: (record, formName) =>
    record.data.FormName !== formName ||
    !!record.data.SubmittedAt ||
    formsBeingSent.has(record) ||
    isHidden(getOrderRecord(record.data.OrderNumber)),
  HostValidationInProgress: ({ data }) => data.Validating,
  HostValidationUnlockForm: ({ data }) => data.LastHostValidationStatus === hvStatus.PASS && data.HostValidationId,
};

/** Lets other applications fill in the forms that the crew works on. */
export const ExternalInterface = new (class ExternalInterface {
  /** The orders of the session are there, and with them its forms. */
  #hasOrders = false;

  start(): void {
    for (const event of ['taskDetailStoreSynced', 'taskRefreshComplete'] as const) {
      app.on(event, () => {
        this.#hasOrders = true;
        return this.handleExternalInterfaceURLScheme();
      });
    }
    app.on('formLinkReceived', () => this.handleExternalInterfaceURLScheme());
  }

  /** Does what the link that came last asks for, as soon as that can be, and tells the crew what came of it. */
  async handleExternalInterfaceURLScheme(): Promise<void> {
    const link = localValues.get(LINK);
    if (!link || !this.#hasOrders) return;
    showMask('screen', { work: LINK, text: text('ExternalInputMask') });
    let outcome: string | undefined;
    try {
      const input = read(link);
      Logger.info(`A link fills in the form ${input.formName} with the id ${input.formId}`);
      await Promise.all([Picklist.loadFormPickLists(input.formName), paintedFrame()]);
      // Meanwhile another call may have done it, or another link have come.
      if (localValues.get(LINK) === link) outcome = fillIn(input);
    } catch (failure) {
      logFailure('Error handling external interface URL scheme launch', failure);
      outcome = text('UrlSchemeLaunchError');
    }
    // Stored together with what it has changed.
    if (localValues.get(LINK) === link) localValues.remove(LINK);
    hideMask('screen', LINK);
    if (outcome) app.fire('onReceiveNotification', outcome);
  }

  /** Groups and other values without a plain type can't be set from outside. */
  supportedFieldType({ type = 'auto', dateFormat }: FieldDefinition): boolean {
    return type === 'date' ? dateFormat === 'c' : type !== 'auto';
  }
})();

function read(link: string): Input {
  const [, kind = ''] = /([^:?]*)\?/.exec(link)!;
  const [formName, formId, data] = ['formname', 'formid', 'data'].map((name) =>
    decodeURIComponent(getParam(link, name)!),
  ) as [string, string, string];
  return { kind: kind.toLowerCase(), formName, formId, data: JSON.parse(data) };
}

/** Gives what the crew is told, if anything. */
function fillIn({ kind, formName, formId, data }: Input): string | undefined {
  const { storeId, section, session, edited } = KINDS[kind]!;
  const record: DataRecord | null = getStore(storeId).findAllExact('FormId', formId);
  if (!record) return text('UrlSchemeInvalidInput');
  const refusal = Object.keys(REFUSALS).find((key) => REFUSALS[key]!(record, formName));
  if (refusal) return text(refusal);
  const values = valuesFor(record, `${section}.${formName}`, data);
  const names = Object.keys(values);
  if (!names.length) return undefined;
  if (session.form?.record === record) session.form.settle();
  record.edit(() => {
    record.set(values);
    FilterBy.validateFilteredByPL(record, formName);
  });
  edited(record, names);
  return filledText('UrlSchemeLaunchSuccess', formName);
}

/** The values that the record has fields for, by their names. */
function valuesFor(record: DataRecord, section: string, data: Values): Values {
  const { type } = record;
  const values: Values = {};
  for (const [path, value] of Object.entries(data)) {
    const field = type.fields.find(({ mapping }) => mapping === `${section}.${path}`);
    if (!field) Logger.info(`Could not find field in record: ${path}`);
    else if (!ExternalInterface.supportedFieldType(field) || Object(value) === value) {
      Logger.info(`Field type is not supported: ${path}`);
    } else if ((value ?? '') !== '' && type.convert(field.name, value) === null) {
      Logger.info(`The field can't hold this value: ${path}`);
    } else values[field.name] = value;
  }
  return values;
}
