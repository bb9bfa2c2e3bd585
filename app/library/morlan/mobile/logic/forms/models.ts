import type { CompletionModelData, RequiredForm } from 'Mobile/model/CompletionModelModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource, valueBehind } from 'Morlan/mobile/common/utilities/address';
import { elementsOf, textOf } from 'framework/data/fields';

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    getCompletionModel: AttemptOutcome;
  }
}

type Name = string | null | undefined;
type Version = number | null | undefined;

/** The model as the device has it, unless that is older than what is asked for. Without a version none will do. */
export function getCompletionModel(name: Name, version: Version): CompletionModelData | undefined {
  const model = name ? getStore('CompletionModelStore').findAllExact('Name', name)?.data : undefined;
  return model && model.Version >= version! ? model : undefined;
}

/** The forms of a model, in the order in which the crew is led through them. An entry without a name is none. */
export function formsOf({ Forms }: CompletionModelData): RequiredForm[] {
  const forms: RequiredForm[] = elementsOf(Forms?.Form).map((form) => ({ ...form, Name: textOf(form?.Name) }));
  return forms.filter(({ Name }) => Name);
}

export const isMandatory = (form: RequiredForm) => form.IsMandatory === 'true';

/** Is the work done once a form was sent? */
export function isOneStepCompletion(name: Name, version: Version): boolean {
  return !!getCompletionModel(name, version)?.IsOneStep;
}

export function completionModelHasMandatory(name: Name, version: Version): boolean {
  const model = getCompletionModel(name, version);
  return !!model && formsOf(model).some(isMandatory);
}

/** Asks for a model that the device doesn't have in this version. Gives whether it has. */
export function checkRequestCompletionModel(name: Name, version: Version): boolean {
  if (getCompletionModel(name, version)) return true;
  if (name) requestCompletionModel(name);
  return false;
}

export function requestCompletionModel(name: string): void {
  if (requestedModels().includes(name)) {
    Logger.info(`Completion Model ${name} is already being downloaded.`);
    return;
  }
  Comm.queueGetRequest(resource`orders/completionmodels/${name}`, { callbackEvent: 'getCompletionModel' });
}

/** Is the model that the device lacks on its way? */
export function isModelAwaited(name: Name, version: Version): boolean {
  return !!name && !getCompletionModel(name, version) && requestedModels().includes(name);
}

/** Are models still to come? The queue knows it also after a restart, and when a request was given up. */
export function hasOutstandingRequests(): boolean {
  return requestedModels().length > 0;
}

function requestedModels(): string[] {
  const requests = getStore('MessageLoStore').findAllRecords('callbackEvent', 'getCompletionModel');
  return requests.map(({ data }) => valueBehind('completionmodels', data.url));
}
