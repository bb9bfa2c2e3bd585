/*
 * Mirrors and restores orders on a page of its own, and puts the stores and the promise of the
 * restoring on the window for a test to reach.
 */
import { getStore } from 'Mobile/store/getStore';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { startOrders } from '../orders';

TaskPersist.start();
const orders = startOrders();

export const client = { orders, forms: getStore('SubmittedUpdateStore'), restored: TaskPersist.syncMemoryStore() };

Object.assign(window, { client });
