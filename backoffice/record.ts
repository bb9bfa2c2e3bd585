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
  const path = withoutSecrets(url);
  const record = { method, path, status: undefined, body: undefined, at: new Date().toISOString() };
  records.push(record);
  return record;
}

const SECRET = /password|sessionkey|signatureid/i;
const PARAMETER = /([^?&=]+)=([^&]*)/g;

function masked(name: string, value: unknown): unknown {
  if (SECRET.test(name)) return '***';
  return typeof value === 'string' ? withoutSecrets(value) : value;
}

/** An address, or JSON that stands as text in other JSON, without its secrets. */
function withoutSecrets(text: string): string {
  if (!SECRET.test(text)) return text;
  try {
    return JSON.stringify(JSON.parse(text, masked));
  } catch {
    return text.replace(PARAMETER, (_, name, value) => `${name}=${masked(name, value)}`);
  }
}

/** JSON without its secrets. Of any other body, which could hold some anywhere, only the size. */
export function legible(bytes: Buffer): unknown {
  if (!bytes.length) return undefined;
  try {
    return JSON.parse(bytes.toString(), masked);
  } catch {
    return `${bytes.length} bytes`;
  }
}
