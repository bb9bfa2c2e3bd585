import type { TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { type FieldDefinition, RecordType } from 'framework/data/RecordType';

const fields: FieldDefinition<keyof TaskDetailData>[] = [
  { name: 'OrderNumber', type: 'string', allowNull: true },
  { name: 'JobCode', type: 'string', allowNull: true },
  { name: 'EarliestOnSiteAt', type: 'date' },
  { name: 'numberOfStepsBeforeActive', type: 'int', defaultValue: '' },
];

const type = new RecordType<TaskDetailData>({
  name: 'Mobile.model.TaskDetailModel',
  idField: 'OrderNumber',
  fields,
});

/** The order store as it is after a start and a sign-in: empty, and mirrored from now on. */
export function startOrders() {
  createStores();
  const orders = getStore('TaskDetailStore');
  orders.type = type;
  TaskPersist.listenToStore();
  return orders;
}
