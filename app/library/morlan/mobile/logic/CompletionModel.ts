import type { TaskDetailData } from 'Mobile/model/TaskDetailModel';
import type { DataRecord } from 'framework/data/DataRecord';

/** The steps by which orders are completed. */
export const CompletionModel = {
  /** Makes the workflow of the order's forms, unless there is one. Orders have no forms to go through. */
  createCompletionModelWorkflow(_order: DataRecord<TaskDetailData>): void {},
};
