/** To be run in a page: its next write to the database never ends. Once it has begun, the window has `isStalled`. */
export function stallWrite(): void {
  const { commit } = IDBTransaction.prototype;
  IDBTransaction.prototype.commit = function () {
    IDBTransaction.prototype.commit = commit;
    Object.assign(window, { isStalled: true });
    const table = this.objectStore(this.objectStoreNames[0]!);
    const read = () => {
      table.get('').onsuccess = read;
    };
    read();
  };
}
