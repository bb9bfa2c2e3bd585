import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { startOrders } from '../../mirror/orders';

// Nothing is sent, and nothing is written in haste when the page goes: a device that loses power gives no notice.
Comm.holdQueue();
const orders = startOrders();
const restored = Promise.all([TaskPersist.syncMemoryStore(), getStore('MessageLoStore').load()]);

export const client = { orders, restored, Comm, Queue, Task, TaskPersist, messages: getStore('MessageLoStore') };

Object.assign(window, { client });
