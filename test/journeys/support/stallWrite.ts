/** To be run in a page: its next write to the database never comes to its end. */
export function stallWrite(): void {
  const { commit } = IDBTransaction.prototype;
  IDBTransaction.prototype.commit = function () {
    IDBTransaction.prototype.commit = commit;
    const table = this.objectStore(this.objectStoreNames[0]!);
    const read = () => {
      table.get('').onsuccess = read;
    };
    read();
  };
}
