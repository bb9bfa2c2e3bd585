import type { Page } from 'playwright';

/** The keys that a table of the client's database has. */
export const keysIn = (page: Page, table: string) =>
  page.evaluate(async (name) => {
    const outcome = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => {
        request.onsuccess = () => resolve(request.result);
      });
    const database = await outcome(indexedDB.open('MobileDB'));
    const keys = await outcome(database.transaction(name).objectStore(name).getAllKeys());
    database.close();
    return keys;
  }, table);
