import { loadExtIfURIs, loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { Logger } from 'Morlan/mobile/common/Logger';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { cacheAllValidation } from 'Morlan/mobile/logic/ValidationDownload';
import { showAlert } from 'framework/ui/MessageBox';
import { app } from './app';
import { PROFILES, prepare } from './application';
import { FilterByController } from './controller/FilterByController';
import { SampleFormsController } from './controller/SampleFormsController';
import { MobileApp } from './MobileApp';
import { getStore } from './store/getStore';
import { SampleFormsPane } from './view/SampleFormsPane';

/** A server that is silent for so many milliseconds counts as out of reach. */
const PATIENCE = 5000;

/** The orders of the crew member who signed in last: those on the device, or else what the desk says. */
async function loadOrders(user: string): Promise<void> {
  await TaskPersist.syncMemoryStore();
  const orders = getStore('TaskDetailStore');
  if (orders.count) {
    TaskPersist.listenToStore();
    return;
  }
  try {
    const address = `/backoffice/orders?user=${encodeURIComponent(user)}`;
    const answer = await fetch(address, { signal: AbortSignal.timeout(PATIENCE) });
    if (!answer.ok) throw new Error(`It answered ${answer.status}`);
    orders.add((await answer.json()).map((order: object) => orders.type!.read(order)));
  } catch (failure) {
    Logger.warn(`There are no orders on the device, and none from the desk: ${failure}`);
  }
}

/** What the last sign-in left on the device. Gives what keeps the forms from being shown, if anything does. */
async function load(): Promise<string | undefined> {
  const configuration = getStore('ConfigStore');
  await configuration.load();
  const user = getStore('UserSessionStore').first?.data.LoginID;
  if (!configuration.count || !user) return 'Please sign in to the client first, then open this page again.';
  loadLocalizedStrings();
  loadExtIfURIs();
  loadConfigs();
  getStore('CurrentUserStore').add({ LogonID: user });
  // A form whose rules can't be had is filled in without them.
  await Promise.all([loadOrders(user), getStore('TaskUpdateStore').load(), cacheAllValidation().catch(() => {})]);
  return getStore('TaskDetailStore').count ? undefined : 'There are no orders that a form could be filled in for.';
}

/** Lets every update form of the deployment be filled in for any order, without a server. */
export async function showForms(): Promise<void> {
  const root = await prepare();
  app.start({ profiles: PROFILES, controllers: [FilterByController, SampleFormsController] });
  const obstacle = await load();
  root.add(new SampleFormsPane());
  MobileApp.hideTovFrame();
  if (obstacle) showAlert('Forms', obstacle);
}
