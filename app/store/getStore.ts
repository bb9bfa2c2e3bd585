import { StoreBase } from 'framework/data/StoreBase';

/**
 * The stores that live as long as the application, by their ids. Each adds its line where it is written:
 * `declare module 'Mobile/store/getStore' { interface Stores { ConfigStore: ConfigStore } }`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled where the stores are written
export interface Stores {}

/** One of the application's stores. Code that may run before they are made asks `StoreBase.find` instead. */
export function getStore<Id extends keyof Stores & string>(storeId: Id): Stores[Id] {
  const store = StoreBase.find<StoreBase<any>>(storeId);
  if (!store) throw new Error(`The store ${storeId} has not been made yet`);
  return store as Stores[Id];
}
