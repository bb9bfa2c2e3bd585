import { StoreBase } from 'framework/data/StoreBase';
import type { Stores } from './stores';

/** One of the application's stores. Code that may run before they are made asks `StoreBase.find` instead. */
export function getStore<Id extends keyof Stores>(storeId: Id): Stores[Id] {
  const store = StoreBase.find<StoreBase<any>>(storeId);
  if (!store) throw new Error(`The store ${storeId} has not been made yet`);
  return store as Stores[Id];
}
