/*
 * Checks how `LocalDatabase` saves the changes of several stores to IndexedDB, and what becomes of
 * those it cannot save. What the stores have due before the first await forms a turn, which is
 * normally written in one transaction or waits as a whole. The tests change stores, wait for
 * `sync`, and compare the text from `stored` with the rows they expect; most failures are brought
 * about by aborting a transaction at its commit. Database and stores are made anew for each test,
 * while `heard` is shared and has to be emptied.
 */
import { app } from 'Mobile/app';
import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { deleteDB } from 'idb';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { expectError, lines } from '../support/setup';

/**
 * Only `id` is declared, yet `Notes`, which some tests set, reaches the stored row too. The
 * `shortName` of a type names its table.
 */
const typeOf = (table: string) => new RecordType({ name: `Mobile.model.${table}`, fields: [{ name: 'id' }] });
const MESSAGE = typeOf('MessageQueueLowPriorityModel');
const FORM = typeOf('ActivityStateModel');
const ANSWER = typeOf('HostResponsePersistModel');

let messages: Store;
let forms: Store;
/** Waits for its `sync`. */
let answers: Store;

/** What became of changes, in the words of the stores and the application. */
const heard: string[] = [];
app.on('allStored', (isStored) => heard.push(isStored ? 'all stored' : 'not all stored'));

beforeEach(async () => {
  await deleteDB('MobileDB');
  messages = new Store({ storeId: 'Messages', type: MESSAGE, proxy: new LocalDatabase(), autoSync: true });
  forms = new Store({ storeId: 'Forms', type: FORM, proxy: new LocalDatabase(), autoSync: true });
  answers = new Store({ storeId: 'Answers', type: ANSWER, proxy: new LocalDatabase() });
  forms.add({ id: 'form' });
  await forms.sync();
  // Listens only once `form` is stored, so that its creation is not heard. Of each write, the
  // first record alone is noted.
  for (const store of [messages, forms]) {
    store.on('write', (_, { action, records }) => heard.push(`${action} ${records[0]!.id}`));
    store.on('writefailed', (_, { action, records }) => heard.push(`${action} ${records[0]!.id} failed`));
  }
  heard.length = 0;
});

/** The rows that the next start would find, each by its key and its notes. */
async function stored(): Promise<string> {
  const database = await new LocalDatabase().open();
  const rows = await Promise.all([MESSAGE, FORM, ANSWER].map(({ shortName }) => database.getAll(shortName)));
  // Rows come table by table in the order above, and by key within a table: the messages `sent`
  // and `message` and the form `form` give "message sent form".
  return rows
    .flat()
    .map(({ id, Notes = '' }) => id + Notes)
    .join(' ');
}

/** Refuses whatever would put a row with this key, as a full storage does: when all of it was handed over. */
function refuse(key: string): () => void {
  // A `put` only marks its transaction, and the abort comes at `commit`. So the erasures and other
  // rows in it are undone with the refused row, while a transaction without that row is committed
  // as usual. This works only because the writer calls `commit` itself.
  const refused = new WeakSet<IDBTransaction>();
  const { put } = IDBObjectStore.prototype;
  const putting = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, row) {
    if (row.id === key) refused.add(this.transaction);
    return put.call(this, row);
  });
  const { commit } = IDBTransaction.prototype;
  const committing = vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementation(function (this: IDBTransaction) {
    if (refused.has(this)) this.abort();
    else commit.call(this);
  });
  const resume = () => {
    putting.mockRestore();
    committing.mockRestore();
  };
  onTestFinished(resume);
  return resume;
}

/** Queues a message that says what a form says, in place of the form. */
function submit(): void {
  // No await may come between the two, or they would be separate turns and one could be stored
  // without the other.
  messages.add({ id: 'message' });
  forms.removeAll();
}

const errors = () => lines.filter(({ level }) => level === 'ERROR').length;

describe('what becomes due up to the first await', () => {
  test('is written in one transaction, however it became due', async () => {
    const transaction = vi.spyOn(IDBDatabase.prototype, 'transaction');
    onTestFinished(() => transaction.mockRestore());
    // `answers` has no autoSync, so this `sync` covers `answer` but not `later`, which is added
    // after it. `batch` is added and removed before anything is written and leaves no row.
    answers.add({ id: 'answer' });
    const synced = answers.sync();
    forms.batch(() => forms.add({ id: 'batch' }));
    submit();
    answers.add({ id: 'later' });
    expect(transaction).not.toHaveBeenCalled();
    await synced;
    expect(transaction).toHaveBeenCalledOnce();
    expect(await stored()).toBe('message answer');
  });

  test('is there for whoever reads at once', async () => {
    submit();
    expect(await stored()).toBe('message');
  });

  test('is stored whole or not at all, and then waits as a whole', async () => {
    expectError('Not stored yet: changes of Messages, Forms');
    const resume = refuse('message');
    submit();
    expect(await messages.sync()).toBe(false);
    expect(await stored()).toBe('form');
    resume();
    // Syncing `forms` writes the message as well, because both belong to the turn that failed.
    expect(await forms.sync()).toBe(true);
    expect([await stored(), errors()]).toEqual(['message', 1]);
  });
});

test('all is stored again, also when the last of what had failed only erases', async () => {
  for (const store of ['Messages', 'Forms']) expectError(`Not stored yet: changes of ${store}`);
  // Aborts every commit; `refuse` would let the erasure pass, as it puts no row. The await further
  // down ends the first turn, so that message and erasure fail separately, each with its own line.
  const commit = vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementation(function (this: IDBTransaction) {
    this.abort();
  });
  onTestFinished(() => commit.mockRestore());
  messages.add({ id: 'message' });
  await null;
  forms.removeAll();
  expect(await Promise.all([messages.sync(), forms.sync()])).toEqual([false, false]);
  commit.mockRestore();
  expect(await Promise.all([messages.sync(), forms.sync()])).toEqual([true, true]);
  expect([await stored(), heard.at(-1)]).toEqual(['message', 'all stored']);
});

describe('a turn that failed', () => {
  let resume: () => void;

  beforeEach(async () => {
    expectError('Not stored yet: changes of Messages, Forms');
    messages.add({ id: 'sent' });
    await messages.sync();
    // Faked only after `sent` is stored, and only for timeouts, so that the minute until the next
    // try can be skipped.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    resume = refuse('message');
    heard.length = 0;
    submit();
    await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  });

  test('is tried again after a minute, with one line each time', async () => {
    vi.advanceTimersByTime(60_000);
    await vi.waitFor(() => expect(errors()).toBe(2));
    expect(await stored()).toBe('sent form');
    resume();
    vi.advanceTimersByTime(60_000);
    await vi.waitFor(async () => expect(await stored()).toBe('message sent'));
  });

  test('is known to the stores and the application until it is written, and told of once', async () => {
    expect([heard, messages.hasFailed(messages.getById('message')!)]).toEqual([
      ['create message failed', 'destroy form failed', 'not all stored'],
      true,
    ]);
    heard.length = 0;
    // A new instance reaches the waiting changes of both stores, so these are not kept in the
    // instance that took them.
    new LocalDatabase().tryAgain();
    await vi.waitFor(() => expect(errors()).toBe(2));
    // Room for nothing but this says nothing of room.
    messages.remove(messages.getById('sent')!);
    // The second failure was not told again: `heard` was emptied before that try and now holds the
    // new erasure alone.
    await vi.waitFor(() => expect(heard).toEqual(['destroy sent']));
    resume();
    new LocalDatabase().tryAgain();
    await vi.waitFor(() => expect(heard.slice(1)).toEqual(['create message', 'destroy form', 'all stored']));
    expect(messages.hasFailed(messages.getById('message')!)).toBe(false);
  });

  test('keeps no other one from being written', async () => {
    // `sent` is erased and `next` is stored while the failed turn still waits. `sync` gives false
    // all the same, because the erasure of `form` belongs to that turn.
    messages.remove(messages.getById('sent')!);
    forms.add({ id: 'next' });
    expect(await forms.sync()).toBe(false);
    expect(await stored()).toBe('form next');
  });

  test('is written together with the next change of one of its records', async () => {
    resume();
    messages.getById('message')!.set('Tries', 1);
    expect(await stored()).toBe('message sent');
  });

  test('forgets what was to go into a table that is emptied', async () => {
    // Drops the row `sent` and the waiting message. The rest of the turn, the erasure of `form`,
    // is still written, so no row remains.
    await new LocalDatabase({ table: MESSAGE.shortName }).clear();
    resume();
    vi.advanceTimersByTime(60_000);
    await vi.waitFor(async () => expect(await stored()).toBe(''));
  });

  test('says "destroy" of a record that goes before it was stored', async () => {
    const writes: unknown[] = [];
    messages.on('write', (_, { action, records }) => writes.push([action, ...records.map(({ id }) => id)]));
    messages.remove(messages.getById('message')!);
    expect(await stored()).toBe('sent');
    await vi.waitFor(() => expect(writes).toEqual([['destroy', 'message']]));
  });
});

describe('while a write is under way that fails', () => {
  const change = (Notes: string) => messages.getById('message')!.set({ Notes });
  const beginAnew = () => void forms.add({ id: 'form', Notes: '2' });

  // `after` is what is stored once the write has failed, `next` what a sync without refusal
  // leaves, and `lines` the number of errors logged. In the first case `form` stays while
  // `message` is refused; then `message2` is written and `form` is erased with it.
  test.each([
    { what: 'the same record is changed', step: () => change('2'), after: 'form', next: 'message2' },
    { what: 'the same record is removed', step: () => messages.removeAll(), after: 'form', next: '' },
    { what: 'a removed one is back', step: beginAnew, after: 'form', next: 'message form2' },
    { what: 'another one is added', step: () => forms.add({ id: 'next' }), after: 'form next', next: 'message next' },
    {
      what: 'one is removed, and the other is back as soon as it has failed',
      step() {
        messages.removeAll();
        messages.once('writefailed', beginAnew);
      },
      after: 'form',
      next: 'form2',
      lines: 2,
    },
  ])('$what: all or nothing is stored, then the latest', async ({ step, after, next, lines = 1 }) => {
    expectError('Not stored yet: changes of Messages');
    const resume = refuse('message');
    submit();
    // Lets the write begin first; without this, the step would fall into the same turn.
    await null;
    step();
    await Promise.all([messages.sync(), forms.sync()]);
    expect([await stored(), errors()]).toEqual([after, lines]);
    resume();
    expect(await Promise.all([messages.sync(), forms.sync()])).toEqual([true, true]);
    expect(await stored()).toBe(next);
  });
});

test('an erasure is kept in mind until something is written under its key', async () => {
  expectError('Not stored yet: changes of Forms');
  const resume = refuse('form');
  // The setup has stored a row under this key. The new record is never written, but its removal
  // must still erase that older row; if it were dropped as never stored, "form" would remain.
  forms.add({ id: 'form', Notes: 'new' });
  expect(await forms.sync()).toBe(false);
  resume();
  forms.removeAll();
  expect(await stored()).toBe('');
});

describe('a record that cannot be written', () => {
  test.each([
    { what: 'has no key', values: { id: undefined }, change: { id: 'message' }, error: 'DataError' },
    { what: 'holds a function', values: { id: 'message', run() {} }, change: { run: 1 }, error: 'DataCloneError' },
  ])('because it $what waits alone with what other stores erase', async ({ values, change, error }) => {
    expectError(`Error Adding: ${error}`);
    const [message] = messages.add(values);
    messages.add({ id: 'other' });
    forms.removeAll();
    forms.add({ id: 'next' });
    expect(await messages.sync()).toBe(false);
    // `other` and `next` are written, but the erasure of `form` waits with the message: done
    // earlier, it would lose the form while nothing has taken its place.
    expect(await stored()).toBe('other form next');
    expect([await messages.sync(), errors()]).toEqual([false, 1]);
    message!.set(change);
    expect(await messages.sync()).toBe(true);
    expect(await stored()).toBe('message other next');
  });

  test('holds nothing up once it is removed', async () => {
    expectError('Error Adding: DataError');
    messages.add({ id: undefined });
    forms.removeAll();
    await messages.sync();
    // With the record gone, the erasure of `form` that was held back with it can be written.
    messages.removeAll();
    expect(await messages.sync()).toBe(true);
    expect(await stored()).toBe('');
  });
});
