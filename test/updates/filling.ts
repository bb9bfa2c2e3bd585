import { app } from 'Mobile/app';
import type { TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { getConfigValue, loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { synchronizePickList } from 'Morlan/mobile/logic/PicklistDownload';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { synchronizeValidation } from 'Morlan/mobile/logic/ValidationDownload';
import { generateUpdateFormPanelConfig } from 'Morlan/ux/configured/panels';
import type { InputForm } from 'Morlan/ux/InputForm';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { configure, connect, downloadConfiguration } from '../configuration/sample';

let root: Root;

/** Starts what a crew needs to fill in forms, with what the device has kept of the last time. */
export async function startWork(): Promise<void> {
  root = new Root();
  configure(await downloadConfiguration());
  loadLocalizedStrings();
  loadConfigs();
  await connect();
  getStore('CurrentUserStore').add({ LogonID: 'crew1' });
  await synchronizeValidation();
  await synchronizePickList();
  for (const logic of [Comm, TaskPersist, Task, TaskUpdate, RepeatingGroupValidation, Validation]) logic.start();
  await Promise.all([TaskPersist.syncMemoryStore(), getStore('TaskUpdateStore').load()]);
  TaskPersist.listenToStore();
}

export async function downloadOrders(): Promise<void> {
  const complete = new Promise((resolve) => app.once('taskRefreshComplete', resolve));
  await Task.loadTasks(true);
  await complete;
}

/** Opens a form of an order or an activity as the crew sees it. One that is open already shows the record that is due now. */
export async function openForm(
  { data }: { data: TaskDetailData },
  formName: string,
  built?: InputForm,
): Promise<InputForm> {
  const { OrderNumber, ActivityNumber } = data;
  await Picklist.loadFormPickLists(formName);
  const { formPanel, repeatingGroup } = getConfigValue(formName)!;
  TaskUpdate.beforeFormBuild(formName);
  const form = FormPanelBuilder.buildInputFormPanel({
    panel: generateUpdateFormPanelConfig(formPanel),
    built,
    record:
      TaskUpdate.getUnsubmittedUpdateRecord(OrderNumber, ActivityNumber, formName) ??
      TaskUpdate.addUpdateRecord(OrderNumber, ActivityNumber, formName),
    formName,
    repeatingGroup,
    onEdit: (...edit) => TaskUpdate.onFormFieldChange(...edit),
  })!;
  if (!built) root.add(form);
  const relatedRecords = TaskUpdate.getRelatedRecords(OrderNumber, ActivityNumber);
  await Validation.validateForm(form, { event: 'FormLoad', relatedRecords });
  TaskUpdate.afterFormBuild(formName);
  return form;
}

/** Enters values as the user does, one after the other. */
export function fillIn(form: InputForm, values: object): void {
  for (const [name, value] of Object.entries(values)) form.field(name)!.value = value;
  form.settle();
}
