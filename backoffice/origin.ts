import type { IncomingHttpHeaders } from 'node:http';
import type { Answer } from './answer.ts';

/** Where the client reaches this server, which can be behind a proxy. */
function originOf({ host, origin, referer = '' }: IncomingHttpHeaders): string {
  // A page of another origin names that one, and isn't served from here.
  return origin || !URL.canParse(referer) ? `http://${host}` : new URL(referer).origin;
}

/** Writes the addresses of documents and of the other app in full, whatever the JSON that they stand in. */
export function withFullAddresses(headers: IncomingHttpHeaders, answer: Answer): Answer {
  const { type, body } = answer;
  if (type !== 'application/json') return answer;
  return { ...answer, body: String(body).replace(/"(Url|urlScheme)":"(?=\/)/g, (start) => start + originOf(headers)) };
}
