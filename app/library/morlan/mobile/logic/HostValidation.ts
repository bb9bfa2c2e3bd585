import { app } from 'Mobile/app';
import { type HostRequest, HostRequestModel } from 'Mobile/model/HostRequestModel';
import { hvStatus, type Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { Engine } from 'Morlan/common/validation/Engine';
import type { FieldName, ItemFieldName } from 'Morlan/common/validation/fieldNames';
import { itemFieldOf } from 'Morlan/common/validation/itemFieldOf';
import { type RelatedRecords, RuleContext } from 'Morlan/common/validation/RuleContext';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { addNamespace, getConfigValue } from 'Morlan/mobile/common/config/access';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { elementsOf } from 'framework/data/fields';
import { showAlert } from 'framework/ui/MessageBox';
import { Host, LOCAL_FIELDS } from './Host';
import { readHead } from './HostResponseIOManager';
import { readResponse } from './host/latestResponses';
import { validatedFieldsOf } from './host/validationState';
import { openForm } from './update/openForm';
import { findWaitingForHost } from './update/records';
import { Validation } from './Validation';

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    sendHVRequestResponse: AttemptOutcome;
  }
}

/** The name of a request that has several records. */
const REQUEST_NAME = 'HostValidationRequest';

/** On a device that is awake, no timer is so late, in milliseconds. */
const SLEEP = 5000;

/**
 * Has the customer's own systems, the host, validate update forms before they are sent. Only tablets do. Neither the
 * request nor the answer is ever in a store: what comes of them is in the record of the form.
 */
export const HostValidation = new (class HostValidation {
  start(): void {
    Comm.on('sendHVRequestResponse', (_, { responseText }) => {
      Logger.info(`[HostValidation][onSendHVRequestResponse]${responseText}`);
    });
    Comm.on('messageRefused', ({ data: { callbackEvent, params } }) => {
      if (callbackEvent !== 'sendHVRequestResponse') return;
      goOnUnanswered(JSON.parse(String(params)).HostRequest.HostRequestData.FormId);
    });
    app.on('hvResponseReceived', (requestId, answer) => this.receiveHostValidationResponse(requestId, answer));
    Validation.on('fieldsupdatedbyval', ({ record }, names) => {
      if (record?.isHeldBy(getStore('TaskUpdateStore'))) this.noteChanges(record, names);
    });
    // A client that has ended meanwhile waits anew.
    const updates = getStore('TaskUpdateStore');
    updates.on('load', () => {
      for (const { data } of updates.allRecords) if (data.Validating) endWait(data.HostValidationId!);
    });
  }

  /** Notes which of these fields the host validates. Until one has changed, it needn't see the form. */
  noteChanges(update: Update, names: readonly (FieldName | ItemFieldName)[]): void {
    const { FormName, ModifiedHVFields: known } = update.data;
    const changed = names.flatMap((name) => validatedFieldOf(FormName!, name) ?? []);
    const all = new Set([...known, ...changed]);
    if (all.size > known.length) update.set({ ModifiedHVFields: [...all] });
  }

  /** Asks the host about a form, whose rules say what it is to see. What was typed into the form has to be settled. */
  sendHostValidationRequest(update: Update): void {
    const names = getConfigValue('HVRequestRecordNames') ?? [];
    const request = HostRequestModel.create({ FormName: names.length === 1 ? names[0]! : REQUEST_NAME });
    if (!fillIn(request, names, update)) Validation.tellOfErrors(openForm.form!, 'HostValidateFixErr');
    else if (request.isDirty) send(request, names, update);
    else passUnseen(update);
  }

  /** The host has answered: its findings go into the form. */
  receiveHostValidationResponse(requestId: string, answer: string): void {
    const update = findWaitingForHost(requestId);
    if (!update) return;
    const response = readResponse(answer);
    const status = Number.parseInt(readHead(answer).ValidationStatus, 10);
    runRules(update, 'HostValidateResponse', { [response.data.FormName]: response });
    const { NumberOfHostValidationFailures: failures } = update.data;
    update.set({
      Validating: false,
      LastHostValidationStatus: status as Update['data']['LastHostValidationStatus'],
      NumberOfHostValidationFailures: status === hvStatus.FAILED ? (failures ?? 0) + 1 : 0,
    });
  }

  /** Gives up this request. If its answer still comes, nobody waits for it. */
  cancel(requestId: string): void {
    findWaitingForHost(requestId)?.set({ Validating: false, HostValidationId: '' });
  }

  /** The crew wants to change what the host has found good, which then has to see it again. */
  unlock(requestId: string): void {
    getStore('TaskUpdateStore').findAllExact('HostValidationId', requestId)?.set({
      HostValidationId: '',
      LastHostValidationStatus: null,
      NumberOfHostValidationFailures: null,
      NumberOfHostValidationTimeOuts: null,
    });
  }
})();

/** Gives whether the host can be asked: not with errors in the form, nor if the rules had to be stopped. */
function fillIn(request: HostRequest, names: readonly string[], update: Update): boolean {
  if (Engine.getValidationErrors(update).errors.size) return false;
  runRules(update, 'HostValidateRequest', Object.fromEntries(names.map((name) => [name, request])));
  return !RuleContext.of(update).wasStopped;
}

/** The rules have nothing to ask the host. */
function passUnseen(update: Update): void {
  Logger.error(`No host validation rules are defined for ${update.data.FormName}`);
  update.set({ LastHostValidationStatus: hvStatus.PASS, HostValidationId: '' });
  showAlert(text('ErrorHeader'), text('HostValidationRules'));
}

/** No `await` is in here: the message and what says that the form waits are stored together. */
function send(request: HostRequest, names: readonly string[], update: Update): void {
  const { OrderNumber, ActivityNumber, FormName } = update.data;
  const about = { OrderNumber, ActivityNumber };
  request.set({ ...Host.sender(), ...about, ActionName: 'Validate', SubmittedAt: getCurrentTimestamp() });
  const message = ModelUtilities.modelToJsonObject(request, LOCAL_FIELDS);
  trimData(message.HostRequest.HostRequestData.HostData, names);
  Comm.queuePostRequest(resource`host/request`, toMessageText(message), { callbackEvent: 'sendHVRequestResponse' });
  Logger.info(`The host is asked about the form ${FormName} of order ${OrderNumber}`);
  update.set({ Validating: true, HostValidationId: request.id });
  endWait(request.id);
}

/** After a while no answer is expected any more. The time begins anew after a sleep: the answer may wait on the server. */
function endWait(requestId: string): void {
  const { TimeOutSeconds = 0 } = getConfigValue('features')?.HostValidation ?? {};
  const end = Date.now() + TimeOutSeconds * 1000;
  setTimeout(() => {
    if (Date.now() - end > SLEEP) endWait(requestId);
    else goOnUnanswered(requestId);
  }, TimeOutSeconds * 1000);
}

/** Gives the form back to the crew. After some such requests it can do without the host. */
function goOnUnanswered(requestId: string): void {
  const update = findWaitingForHost(requestId);
  const timeOuts = update?.data.NumberOfHostValidationTimeOuts ?? 0;
  update?.set({ Validating: false, NumberOfHostValidationTimeOuts: timeOuts + 1 });
}

/** The form can be open, and then shows what comes of it. */
function runRules(update: Update, event: string, related: RelatedRecords): void {
  update.edit(() => Engine.validateRecord(update, update.data.FormName!, event, related));
  const { form } = openForm;
  if (form?.record === update) Validation.showFindings(form);
}

/** What the host doesn't know or what is empty stays here. */
function trimData(hostData: Record<string, any>, names: readonly string[]): void {
  for (const [name, value] of Object.entries(hostData)) {
    if (!names.includes(name) || !Object.keys(value).length) delete hostData[name];
    else if (names.length === 1) addNamespace(value, name);
  }
}

/** The field of the form by which it is known that the host validates this one. A group says which of its own count. */
function validatedFieldOf(formName: string, name: string): FieldName | undefined {
  const [field] = name.split('[', 1);
  if (!field || !validatedFieldsOf(formName).includes(field)) return undefined;
  const item = itemFieldOf(name);
  if (!item) return field;
  const place = name.slice(0, name.lastIndexOf('['));
  const groupName = itemFieldOf(place)?.name ?? place;
  const group = getConfigValue(formName)?.repeatingGroup?.find((one) => one.name === groupName);
  return elementsOf(group?.hostValidationFields).includes(item.name) ? field : undefined;
}
