import { RecordType } from 'framework/data/RecordType';

/** An order as the local database keeps it. */
export interface TaskDetailPersistData {
  key: string;
  /** The order's data as JSON. */
  data: string;
}

export const TaskDetailPersistModel = RecordType.define<TaskDetailPersistData>({
  name: 'Mobile.model.TaskDetailPersistModel',
  idField: 'key',
  fields: [{ name: 'key' }, { name: 'data', type: 'string' }],
});
