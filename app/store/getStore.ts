import { StoreBase } from 'framework/data/StoreBase';
import type { Stores } from './stores';

/** One of the application's stores, for code that may run before they are made. */
export function findStore<Id extends keyof Stores>(storeId: Id): Stores[Id] | undefined {
  return StoreBase.find<StoreBase<any>>(storeId) as Stores[Id] | undefined;
}

/** One of the application's stores. */
export function getStore<Id extends keyof Stores>(storeId: Id): Stores[Id] {
  const store = findStore(storeId);
  if (!store) throw new Error(`The store ${storeId} has not been made yet`);
  return store;
}
