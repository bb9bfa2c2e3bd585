import { Config } from 'Morlan/mobile/common/Config';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { settings } from 'data/settings';
import type { List } from 'framework/ui/List';
import { app } from './app';
import { MobileApp } from './MobileApp';
import { prepare } from './prepare';
import { Phone } from './profile/Phone';
import { Tablet } from './profile/Tablet';
import { getStore } from './store/getStore';
import { TaskDetailViewStore } from './store/TaskDetailViewStore';

const { user, password } = settings.sampleCrew;

async function download(path: string): Promise<any[]> {
  const Authorization = `Basic ${btoa(`${encodeURIComponent(user)}:${encodeURIComponent(password)}`)}`;
  const answer = await fetch(path, { headers: { Authorization } });
  if (!answer.ok) throw new Error(`${path} answered ${answer.status}`);
  return answer.json();
}

/** Nothing where the server can't be reached. */
async function downloadAll() {
  try {
    return await Promise.all([download('/ZVWeb/resources/config/0/14'), download(`/backoffice/orders?user=${user}`)]);
  } catch (failure) {
    Logger.warn(`The orders are those that the device has kept: ${failure}`);
    return undefined;
  }
}

/** Shows the orders of one crew without a sign-in: what the server sends, or what the device kept of it. */
export async function showOrders(): Promise<void> {
  const root = await prepare();
  app.start({ profiles: [new Phone(), new Tablet()], controllers: [] });
  const configuration = getStore('ConfigStore');
  await configuration.load();
  const answers = await downloadAll();
  if (answers) {
    Config.processConfigJSON(answers[0]);
    await configuration.replaceAll(answers[0]);
  }
  Config.loadLocalizedStrings();
  Config.loadConfigs();
  TaskPersist.listenToStore();

  const orders = getStore('TaskDetailStore');
  if (answers) {
    await TaskPersist.purgeAllPersistData(true);
    orders.add(answers[1].map((order) => orders.type!.read(order)));
  } else await TaskPersist.syncMemoryStore();

  const view = new TaskDetailViewStore();
  root.add({
    xtype: 'container',
    layout: 'fit',
    items: [
      { xtype: 'titlebar', docked: 'top', title: `${text('JobList')} (${view.count})` },
      { xtype: 'list', id: 'tasklist', cls: 'task-list-main', grouped: true, store: view },
    ],
  });
  Config.configureTaskList(root.down<List>('#tasklist')!);
  MobileApp.hideTovFrame();
}
