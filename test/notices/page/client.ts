/*
 * Runs the notification side of the client in a page and hands its parts to the test through
 * `window.client`. The address and the sign-in of `crew1` are set before communication,
 * notification handling, response handling and the refresh are started. Events meant for the rest
 * of the client are gathered in one list, in the order they are fired.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { HostResponseIOManager } from 'Morlan/mobile/logic/HostResponseIOManager';
import { setCurrentUser } from 'Morlan/mobile/logic/login/session';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { files } from 'platform/Files';
import { startOrders } from '../../mirror/orders';

const orders = startOrders();
setHostUrl(location.hostname, location.port, 'http');
Comm.saveAuthentication({ 'Content-Type': 'application/json', Authorization: `Basic ${btoa('crew1:crew1')}` });
setCurrentUser('crew1');
Comm.start();
NotificationHandler.start();
HostResponseIOManager.start();
TaskRefresh.start();

/** What the rest of the client hears. */
const heard: string[] = [];
app.on('onReceiveNotification', () => heard.push('banner'));
app.on('jobListUpdated', () => heard.push('list'));
app.on('orderStateUpdated', (updates) => {
  heard.push(...updates.map(({ orderNumber, state }) => `${orderNumber} ${state}`));
});
app.on('forceLogOff', () => heard.push('log-off'));

/**
 * Loading goes on after the page's script has ended, so a test has to await this before it relies
 * on stored orders or waiting messages.
 */
const restored = Promise.all([TaskPersist.syncMemoryStore(), getStore('MessageLoStore').load()]);

const database = new LocalDatabase();

export const client = {
  Comm,
  database,
  files,
  NotificationHandler,
  Queue,
  TaskPersist,
  TaskRefresh,
  heard,
  orders,
  restored,
};

Object.assign(window, { client });
