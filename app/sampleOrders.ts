/*
 * Fetches the configuration and one crew's orders, falls back to what the device holds if either
 * request fails, and shows the result as a grouped list. The steps depend on each other: the
 * configuration comes before the orders, and both before the view store and the list.
 */
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { processConfigJSON } from 'Morlan/mobile/common/config/oneColumn';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { configureTaskList } from 'Morlan/ux/configured/templates';
import { settings } from 'data/settings';
import { List } from 'framework/ui/List';
import { app } from './app';
import { PROFILES, prepare } from './application';
import { MobileApp } from './MobileApp';
import { getStore } from './store/getStore';
import { TaskDetailViewStore } from './store/TaskDetailViewStore';

const { user, password } = settings.sampleCrew;

/** A server that is silent for so many milliseconds counts as out of reach. */
const PATIENCE = 5000;

/**
 * Encoding both parts keeps `btoa` from throwing on characters beyond Latin-1, and a colon in the
 * user name from ending it early: `a:b` is sent as `a%3Ab`.
 */
async function download(path: string): Promise<any[]> {
  const Authorization = `Basic ${btoa(`${encodeURIComponent(user)}:${encodeURIComponent(password)}`)}`;
  const answer = await fetch(path, { headers: { Authorization }, signal: AbortSignal.timeout(PATIENCE) });
  // `fetch` also resolves for a 404 or 500, so these are turned into failures here.
  if (!answer.ok) throw new Error(`${path} answered ${answer.status}`);
  return answer.json();
}

/** Nothing where the server can't be reached. */
async function downloadAll() {
  try {
    // Both answers or neither: one failed request discards the other. Without `await`, the
    // rejection would get past this `catch`.
    return await Promise.all([download('/ZVWeb/resources/config/0/14'), download(`/backoffice/orders?user=${user}`)]);
  } catch (failure) {
    Logger.warn(`The orders are those that the device has kept: ${failure}`);
    return undefined;
  }
}

/** The configuration and the orders that it draws, new from the server or as the device has kept them. */
async function loadOrders(): Promise<void> {
  const configuration = getStore('ConfigStore');
  await configuration.load();
  const answers = await downloadAll();
  if (answers) {
    processConfigJSON(answers[0]);
    await configuration.replaceAll(answers[0]);
  }
  // With neither a new nor a kept configuration, no orders are loaded.
  if (!configuration.count) return;
  loadLocalizedStrings();
  loadConfigs();
  TaskPersist.listenToStore();
  if (answers) {
    const orders = getStore('TaskDetailStore');
    // Kept orders are purged only when new ones are in hand, and the purge is awaited before those
    // are added.
    await TaskPersist.purgeAllPersistData(true);
    orders.add(answers[1].map((order) => orders.type!.read(order)));
  } else await TaskPersist.syncMemoryStore();
}

/** Shows the orders of one crew without a sign-in. */
export async function showOrders(): Promise<void> {
  const root = await prepare();
  app.start({ profiles: PROFILES, controllers: [] });
  await loadOrders();
  const store = new TaskDetailViewStore();
  const list = new List({ id: 'tasklist', cls: 'task-list-main', emptyText: text('NoJobs'), grouped: true, store });
  // The title is worked out once: with 12 orders it ends in "(12)", and later changes to the store
  // don't alter it.
  root.add({
    xtype: 'container',
    layout: 'fit',
    items: [
      {
        xtype: 'titlebar',
        docked: 'top',
        title: store.count ? `${text('JobList')} (${store.count})` : text('AppTitle'),
      },
      list,
    ],
  });
  if (store.count) configureTaskList(list);
  // Comes last, so the start frame stays until the list is in place.
  MobileApp.hideTovFrame();
}
