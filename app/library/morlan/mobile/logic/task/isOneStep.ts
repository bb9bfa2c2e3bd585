import type { Order } from 'Mobile/model/TaskDetailModel';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';

/** Is the order completed with a form that is sent? */
export function isOneStep({ data }: Order): boolean {
  const { IsSingleActivity, CompletionModel: name, CompletionModelVersion: version } = data;
  return IsSingleActivity && CompletionModel.isOneStepCompletion(name, version);
}
