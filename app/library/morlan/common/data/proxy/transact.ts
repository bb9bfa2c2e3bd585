/** Makes requests in one transaction. Fulfilled once all of them are committed; otherwise none takes effect. */
export function transact(
  database: IDBDatabase,
  tables: string | string[],
  request: (transaction: IDBTransaction) => void,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const transaction = database.transaction(tables, 'readwrite');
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
