import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { type FormOwner, findSubmittedUpdateRecords } from 'Morlan/mobile/logic/forms/checklist';
import { Host } from 'Morlan/mobile/logic/Host';
import { HostResponseIOManager } from 'Morlan/mobile/logic/HostResponseIOManager';
import { HostValidation } from 'Morlan/mobile/logic/HostValidation';
import { openRequest, RequestSubject } from 'Morlan/mobile/logic/host/requests';
import { synchronizePickList } from 'Morlan/mobile/logic/PicklistDownload';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { openForm as session, UpdateSubject } from 'Morlan/mobile/logic/update/openForm';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { synchronizeValidation } from 'Morlan/mobile/logic/ValidationDownload';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { Container } from 'framework/ui/Container';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { configure, connect, downloadConfiguration } from '../configuration/sample';

let place: Container;

/** Starts what a crew needs to fill in forms, with what the device has kept of the last time. */
export async function startWork(): Promise<void> {
  place = new Root().add({ xtype: 'container', layout: 'card' });
  configure(await downloadConfiguration());
  loadLocalizedStrings();
  loadConfigs();
  await connect();
  getStore('CurrentUserStore').add({ LogonID: 'crew1' });
  await synchronizeValidation();
  await synchronizePickList();
  for (const logic of [
    Comm,
    TaskPersist,
    Task,
    TaskRefresh,
    TaskUpdate,
    Host,
    HostResponseIOManager,
    HostValidation,
    RepeatingGroupValidation,
    Validation,
  ])
    logic.start();
  await Promise.all([
    TaskPersist.syncMemoryStore(),
    getStore('TaskUpdateStore').load(),
    getStore('HostRequestStore').load(),
    HostResponseIOManager.loadHostResponseStores(),
  ]);
  TaskPersist.listenToStore();
}

export async function downloadOrders(): Promise<void> {
  const complete = new Promise((resolve) => app.once('taskRefreshComplete', resolve));
  TaskRefresh.compare();
  await complete;
}

/** The first of the orders with a meter, which have several forms. */
export const findMeterOrder = () =>
  getStore('TaskDetailStore').allRecords.find(({ data }) => data.ActivityName === 'Meter')!;

/** Opens a form of an order or an activity, in place of the one before. The activity has it on its list. */
export async function openForm(owner: FormOwner, formName: string): Promise<InputForm> {
  const { OrderNumber, ActivityNumber } = owner.data;
  const rows = findSubmittedUpdateRecords(OrderNumber, ActivityNumber);
  if (!rows.some(({ data }) => data.FormName === formName)) {
    getStore('SubmittedUpdateStore').add({ OrderNumber, ActivityNumber: ActivityNumber!, FormName: formName });
  }
  await session.open(place, new UpdateSubject(owner, formName));
  return session.form!;
}

/** Opens a request to the host, about an order or in general. */
export async function openHostForm(formName: string, orderNumber?: string): Promise<InputForm> {
  await openRequest.open(place, new RequestSubject(formName, orderNumber));
  return openRequest.form!;
}

/** Enters values as the user does, one after the other. */
export function fillIn(form: InputForm, values: object): void {
  for (const [name, value] of Object.entries(values)) form.field(name)!.value = value;
  form.settle();
}
