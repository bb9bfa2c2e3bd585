import { FeatureModel } from 'Mobile/model/FeatureModel';

/**
 * In the scope of every write, so that the database runs them one after the other: Chromium deletes a database as
 * damaged if it was killed while two writes to different tables were open. Reading this table waits for all of them,
 * and it is read only at the start.
 */
const COMMON_TABLE = FeatureModel.shortName;

/**
 * Makes requests in one transaction. Fulfilled once all of them are committed; otherwise none takes effect. Every write
 * to the database has to go through here. One that `overtakes` the others isn't lost behind them with the page.
 */
export function transact(
  database: IDBDatabase,
  tables: readonly string[],
  request: (transaction: IDBTransaction) => void,
  overtakes = false,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const scope = overtakes ? tables : [COMMON_TABLE, ...tables];
    const transaction = database.transaction(scope, 'readwrite');
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error ?? new Error('The transaction was cut off'));
    try {
      request(transaction);
    } catch (failure) {
      reject(failure);
      transaction.abort();
    }
  });
}
