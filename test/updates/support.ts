import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { Task } from 'Morlan/mobile/logic/Task';
import { activities, activity, answerActivities, answerDetails, details } from '../orders/support';

interface OrderWithForms {
  model?: string | null;
  version?: number;
  state?: string;
  data?: object;
}

/** Puts an order on the device, whose one activity asks for the forms of this model. */
export function bring(orderNumber: string, { model = 'REPAIR', version = 1, ...settings }: OrderWithForms = {}) {
  answerDetails(details(orderNumber, settings));
  getStore('MessageLoStore').removeAll();
  const BusinessRuleData = { SequenceNumber: 1, CompletionModel: model, CompletionModelVersion: version };
  answerActivities(activities(orderNumber, { ...activity(1), ActivityData: { BusinessRuleData } }));
  return Task.getOrderRecord(orderNumber)!;
}

/** The server sends this model, whether it was asked for it or not. A form that has to be sent ends in "!". */
export function send(Name: string | number, forms: string, more: object = {}): void {
  const Form = forms.split(' ').map((form, index) => ({
    Name: form.replace('!', ''),
    IsMandatory: String(form.endsWith('!')),
    Ordinal: index + 1,
  }));
  const CompletionModel = { Name, Version: 1, IsOneStep: false, Forms: { Form }, ...more };
  Comm.fire('getCompletionModel', true, {
    status: 200,
    statusText: '',
    responseText: JSON.stringify({ CompletionModel }),
  });
}

/** Forgets the orders of the last test, their forms and every model. */
export function forgetForms(...orderNumbers: string[]): void {
  Task.removeTasks(orderNumbers);
  for (const orderNumber of orderNumbers) CompletionModel.removeCompletionModelWorkflow(orderNumber);
  getStore('CompletionModelStore').removeAll();
}

export const workflowOf = (orderNumber: string) => CompletionModel.getCompletionModelWorkflow(orderNumber, '1');
