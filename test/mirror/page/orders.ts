/*
 * Restores the mirrored orders on a page of its own and hands them to a function that the parent
 * window must have ready.
 */
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { startOrders } from '../orders';

declare global {
  var ordersRestored: (orders: ReturnType<typeof startOrders>) => void;
}

TaskPersist.start();
const orders = startOrders();
// Listens before the restoring starts, so that its end cannot be missed.
TaskPersist.on('syncCompleted', () => (parent as unknown as typeof globalThis).ordersRestored(orders));
TaskPersist.syncMemoryStore();
