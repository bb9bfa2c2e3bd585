/*
 * Compares the data framework with plain code that does the same work: converting, filtering and
 * sorting rows in memory, and writing records to IndexedDB. A run gives two durations in
 * milliseconds, `ours` for the framework and `plain` for the code by hand. Both sides get the same
 * generated rows, made before the clock starts, so that only the work itself counts.
 */
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { converterOf, type FieldDefinition } from 'framework/data/fields';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { StoreView } from 'framework/data/StoreView';
import { unwrap } from 'idb';

type Row = Record<string, any>;

const TYPES = ['string', 'int', 'float', 'boolean', 'date'] as const;
const FIELDS: FieldDefinition[] = Array.from({ length: 20 }, (_, i) => ({
  name: `field${i}`,
  type: TYPES[i % TYPES.length]!,
}));

/** Field values as a server sends them, by type. */
const VALUES = {
  string: (n: number) => `text ${n}`,
  int: String,
  float: (n: number) => n / 7,
  boolean: (n: number) => n % 3 === 0,
  date: (n: number) => new Date(n * 1e8).toISOString(),
};

const type = new RecordType({ name: 'Bench.ActivityStateModel', fields: [{ name: 'id', type: 'string' }, ...FIELDS] });

function makeRows(count: number): Row[] {
  return Array.from({ length: count }, (_, n) => {
    // The multiplier shares no factor with 10,000 or 1000, so a field's numbers run through 0 to
    // count - 1 without a repeat, but out of order. With 10,000 rows `field0` starts with `text
    // 0`, `text 7919`, `text 5838`, which leaves the sorter real work, and `field3` is true for
    // 3334 rows.
    const values = FIELDS.map((field, i) => [field.name, VALUES[TYPES[i % TYPES.length]!]((n * 7919 + i) % count)]);
    return { id: `row ${n}`, ...Object.fromEntries(values) };
  });
}

async function time(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

async function loadIntoView() {
  const rows = makeRows(10_000);
  const ours = await time(() => {
    const store = new Store({ type });
    // The view is attached to an empty store, so adding the rows has to bring them through filter
    // and sorter.
    const view = new StoreView({
      source: store,
      filters: [(record) => record.data.field3],
      sorters: [{ property: 'field0' }],
    });
    store.add(rows);
    return view.count;
  });
  const plain = await time(() => {
    const fields = type.fields.map((field) => ({ name: field.name, convert: converterOf(field) }));
    const objects = rows.map((row) => {
      const object: Row = {};
      for (const { name, convert } of fields) object[name] = convert(row[name]);
      return object;
    });
    return objects
      .filter((object) => object.field3)
      .sort((a, b) => (a.field0 < b.field0 ? -1 : a.field0 > b.field0 ? 1 : 0)).length;
  });
  return { ours, plain };
}

async function writeRecords() {
  const proxy = new LocalDatabase();
  const store = new Store({ type, proxy });
  const database = await proxy.open();
  store.add(makeRows(1000));
  const rows = store.records.map((record) => ({ ...record.data }));

  await proxy.clear();
  const ours = await time(() => store.sync());
  // Rows left by the first side have the same ids, so without this the second would overwrite
  // instead of insert.
  await proxy.clear();
  const plain = await time(() => writeByHand(unwrap(database), rows));
  await proxy.clear();
  return { ours, plain };
}

function writeByHand(database: IDBDatabase, rows: Row[]): Promise<unknown> {
  return new Promise((done, failed) => {
    const transaction = database.transaction('ActivityStateModel', 'readwrite');
    const table = transaction.objectStore('ActivityStateModel');
    for (const row of rows) table.put(row);
    // Settles with the whole transaction: a put that fails aborts it and so rejects the promise.
    transaction.oncomplete = done;
    transaction.onabort = failed;
    transaction.commit();
  });
}

export const dataBenchmarks = [
  { name: '10,000 records of 20 fields loaded, filtered and sorted', limit: 2, run: loadIntoView },
  { name: '1000 records written', limit: 1.3, run: writeRecords },
];
