import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { credentialOf } from './credential.ts';

/** A request as the desk shows it. The status comes with the answer, 0 when the client got none. */
export interface RequestRecord {
  method: string;
  path: string;
  /** Whose credential it came with, be that right or wrong. */
  user?: string;
  headers: IncomingHttpHeaders;
  status?: number;
  body?: unknown;
  at: string;
}

/** Notes a request at its arrival; whoever answers it adds the rest. */
export function note(records: RequestRecord[], { method = '', url = '', headers }: IncomingMessage): RequestRecord {
  const { authorization, cookie, ...others } = headers;
  const record: RequestRecord = {
    method,
    path: withoutSecrets(url),
    user: credentialOf(authorization)?.user,
    headers: JSON.parse(JSON.stringify(others), masked),
    status: undefined,
    body: undefined,
    at: new Date().toISOString(),
  };
  records.push(record);
  return record;
}

const SECRET = /password|sessionkey|signatureid|\bkey\b/i;
const PARAMETER = /([^?&=]+)=([^&]*)/g;

function masked(name: string, value: unknown): unknown {
  if (SECRET.test(name)) return '***';
  return typeof value === 'string' ? withoutSecrets(value) : value;
}

/** An address, or JSON that stands as text in other JSON, without its secrets. */
export function withoutSecrets(text: string): string {
  if (!SECRET.test(text)) return text;
  try {
    return JSON.stringify(JSON.parse(text, masked));
  } catch {
    return text.replace(PARAMETER, (_, name, value) => `${name}=${masked(name, value)}`);
  }
}

/** What is larger is neither parsed nor kept for the list of requests. */
export const LARGEST_LEGIBLE = 64 * 1024;

/** JSON without its secrets. Of any other body, which could hold some anywhere, and of a large one only the size. */
export function legible(bytes: Buffer | undefined, size = bytes?.length): unknown {
  if (!size) return undefined;
  try {
    if (bytes && size <= LARGEST_LEGIBLE) return JSON.parse(bytes.toString(), masked);
  } catch {
    // Its size is all there is to say.
  }
  return `${size} bytes`;
}
