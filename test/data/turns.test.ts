import { LocalDatabase } from 'Morlan/common/data/proxy/LocalDatabase';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { deleteDB } from 'idb';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { expectError, lines } from '../support/setup';

const typeOf = (table: string) => new RecordType({ name: `Mobile.model.${table}`, fields: [{ name: 'id' }] });
const MESSAGE = typeOf('MessageQueueLowPriorityModel');
const FORM = typeOf('ActivityStateModel');
const ANSWER = typeOf('HostResponsePersistModel');

let messages: Store;
let forms: Store;
/** Waits for its `sync`. */
let answers: Store;

beforeEach(async () => {
  await deleteDB('MobileDB');
  messages = new Store({ storeId: 'Messages', type: MESSAGE, proxy: new LocalDatabase(), autoSync: true });
  forms = new Store({ storeId: 'Forms', type: FORM, proxy: new LocalDatabase(), autoSync: true });
  answers = new Store({ storeId: 'Answers', type: ANSWER, proxy: new LocalDatabase() });
  forms.add({ id: 'form' });
  await forms.sync();
});

/** The keys of all rows that the next start would find. */
async function stored(): Promise<string> {
  const database = await new LocalDatabase().open();
  const keys = await Promise.all([MESSAGE, FORM, ANSWER].map(({ shortName }) => database.getAllKeys(shortName)));
  return keys.flat().join(' ');
}

/** Refuses whatever would put a row with this key, as a full storage does: when all of it was handed over. */
function refuse(key: string): () => void {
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
  messages.add({ id: 'message' });
  forms.removeAll();
}

const errors = () => lines.filter(({ level }) => level === 'ERROR').length;

describe('what becomes due up to the first await', () => {
  test('is written in one transaction, however it became due', async () => {
    const transaction = vi.spyOn(IDBDatabase.prototype, 'transaction');
    onTestFinished(() => transaction.mockRestore());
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
    expect(await forms.sync()).toBe(true);
    expect([await stored(), errors()]).toEqual(['message', 1]);
  });
});

describe('a turn that failed', () => {
  let resume: () => void;

  beforeEach(async () => {
    expectError('Not stored yet: changes of Messages, Forms');
    messages.add({ id: 'sent' });
    await messages.sync();
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    resume = refuse('message');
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

  test('keeps no other one from being written', async () => {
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

test('a turn that builds on one under way fails with it', async () => {
  expectError('Not stored yet: changes of Messages, Forms');
  const form = forms.first!;
  const resume = refuse('message');
  messages.add({ id: 'message' });
  form.set('SubmittedAt', 1);
  await null;
  forms.remove(form);
  expect(await forms.sync()).toBe(false);
  expect([await stored(), errors()]).toEqual(['form', 1]);
  resume();
  expect(await messages.sync()).toBe(true);
  expect(await stored()).toBe('message');
});

test('an erasure is kept in mind until something is written under its key', async () => {
  expectError('Not stored yet: changes of Forms');
  const resume = refuse('form');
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
    messages.removeAll();
    expect(await messages.sync()).toBe(true);
    expect(await stored()).toBe('');
  });
});
