import { Logger } from 'Morlan/mobile/common/Logger';
import { type DBSchema, deleteDB, type IDBPDatabase, openDB } from 'idb';

const NAME = 'TilesDB';
const VERSION = 2;

interface StoredTile {
  url: string;
  /** As a file, which gives its room back when it goes. */
  picture: Blob;
  /** When it was stored. */
  timestamp: number;
}

interface Tiles extends DBSchema {
  tiles: { key: string; value: StoredTile; indexes: { timestamp: number } };
}

/**
 * The tiles on the device, by their addresses. They have a database of their own, since writes to one wait for each other
 * and messages must not wait for tiles.
 */
export const TileIndex = new (class TileIndex {
  #database: Promise<IDBPDatabase<Tiles>> | undefined;

  /** Gives the picture of a tile where the device has it. */
  async read(url: string): Promise<Blob | undefined> {
    try {
      return (await (await this.#open()).get('tiles', url))?.picture;
    } catch {
      return undefined;
    }
  }

  async findMissing(urls: readonly string[]): Promise<string[]> {
    const { store } = (await this.#open()).transaction('tiles');
    const keys = await Promise.all(urls.map((url) => store.getKey(url)));
    return urls.filter((_, index) => keys[index] === undefined);
  }

  async store(url: string, type: string, bytes: ArrayBuffer): Promise<void> {
    const transaction = (await this.#open()).transaction('tiles', 'readwrite');
    const writing = transaction.store.put({ url, picture: new Blob([bytes], { type }), timestamp: Date.now() });
    // Whoever reads a tile waits for this write, and less so when it doesn't wait for more to come.
    transaction.commit();
    await Promise.all([writing, transaction.done]);
  }

  /** Removes what was stored so long ago. */
  async removeUntil(time: number): Promise<void> {
    const { store, done } = (await this.#open()).transaction('tiles', 'readwrite');
    const old = await store.index('timestamp').getAllKeys(IDBKeyRange.upperBound(time));
    await Promise.all([...old.map((url) => store.delete(url)), done]);
  }

  async clear(): Promise<void> {
    await (await this.#open()).clear('tiles');
  }

  #open(): Promise<IDBPDatabase<Tiles>> {
    this.#database ??= this.#connect();
    return this.#database;
  }

  async #connect(): Promise<IDBPDatabase<Tiles>> {
    const forget = () => {
      this.#database = undefined;
    };
    try {
      await removeEarlierVersion();
      return await openDB<Tiles>(NAME, VERSION, {
        upgrade: (database) => {
          database.createObjectStore('tiles', { keyPath: 'url' }).createIndex('timestamp', 'timestamp');
        },
        blocking(_current, _wanted, event) {
          forget();
          (event.target as IDBDatabase).close();
        },
        terminated: forget,
      });
    } catch (failure) {
      Logger.warn(`The map's tiles can't be stored or found on this device: ${failure}`);
      throw failure;
    }
  }
})();

/** It has tiles as bytes, whose room browsers only give back with the whole database. */
async function removeEarlierVersion(): Promise<void> {
  const present = (await indexedDB.databases()).find(({ name }) => name === NAME);
  if (present && present.version! < VERSION) await deleteDB(NAME);
}
