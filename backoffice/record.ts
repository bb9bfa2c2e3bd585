import type { IncomingMessage } from 'node:http';

/** A request as the desk shows it. The status comes with the answer, 0 when the client got none. */
export interface RequestRecord {
  method: string;
  path: string;
  status?: number;
  body?: unknown;
  at: string;
}

/** Notes a request at its arrival; whoever answers it adds the rest. */
export function note(records: RequestRecord[], { method = '', url = '' }: IncomingMessage): RequestRecord {
  const record = { method, path: url, status: undefined, body: undefined, at: new Date().toISOString() };
  records.push(record);
  return record;
}

const SECRET = /password|sessionkey|signatureid/i;

/** JSON without its secrets. Of any other body, which could hold some anywhere, only the size. */
export function legible(bytes: Buffer): unknown {
  if (!bytes.length) return undefined;
  try {
    return JSON.parse(bytes.toString(), (name, value) => (SECRET.test(name) ? '***' : value));
  } catch {
    return `${bytes.length} bytes`;
  }
}
