import { setLogSink } from 'platform/log';
import { afterEach, beforeAll, beforeEach, expect, vi } from 'vitest';
import { Desk } from '../backoffice/Desk';

/** Every line logged since the test began. */
export const lines: { level: string; message: string }[] = [];

const expected: (string | RegExp)[] = [];

/** Says that the test provokes an ERROR line holding this text; any other one fails the test. */
export function expectError(text: string | RegExp): void {
  expected.push(text);
}

setLogSink((level, message) => {
  lines.push({ level, message });
});

// Files that run at the same time have a browser context each, and by its cookie a back office of their own.
if (!(await cookieStore.get('backoffice'))) await cookieStore.set('backoffice', crypto.randomUUID());
const office = (await cookieStore.get('backoffice'))!.value!;

/** The client's requests bring no cookies, so a header names the back office. */
export function nameOffice(window: Window & typeof globalThis): void {
  const { fetch } = window;
  window.fetch = (input, options) => {
    const headers = new window.Headers(options?.headers);
    headers.set('backoffice', office);
    return fetch(input, { ...options, headers });
  };
}

nameOffice(window);
await new Desk(location.origin).reset();

/** Leaves the origin as a device has it that never saw the client. */
export async function emptyBrowserStorage(): Promise<void> {
  localStorage.clear();
  for (const { name } of await indexedDB.databases()) {
    await new Promise((done) => {
      const request = indexedDB.deleteDatabase(name!);
      request.onsuccess = request.onerror = done;
    });
  }
  const root = await navigator.storage.getDirectory();
  // The worker of a window that has just gone can still have a file open.
  await vi.waitFor(async () => {
    for await (const name of root.keys()) await root.removeEntry(name, { recursive: true });
  });
}

beforeAll(emptyBrowserStorage);

beforeEach(() => {
  lines.length = 0;
  expected.length = 0;
});

afterEach(() => {
  const errors = lines.filter((line) => line.level === 'ERROR').map((line) => line.message);
  const matches = (text: string | RegExp, message: string) =>
    typeof text === 'string' ? message.includes(text) : text.test(message);
  expect(errors.filter((message) => !expected.some((text) => matches(text, message)))).toEqual([]);
  expect(expected.filter((text) => !errors.some((message) => matches(text, message)))).toEqual([]);
});
