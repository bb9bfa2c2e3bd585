import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { resources } from './allResources.ts';
import { type Answer, done, refusal } from './answer.ts';
import { type CrewMember, Deployment, type Notification, type Sample } from './deployment/Deployment.ts';
import { desk, isFromThisMachine } from './desk.ts';
import { type Fault, spoil, takeFault } from './fault.ts';
import { withFullAddresses } from './origin.ts';
import { PushSocket } from './PushSocket.ts';
import { LARGEST_LEGIBLE, legible, note, type RequestRecord } from './record.ts';
import { admit } from './resource.ts';

/** The paths of clients and of the desk. All others belong to whoever serves beside the back office. */
const CLIENT_PATH = /^\/((ZVWeb|ServerCore|viewport|Vuv|map)\/|backoffice\/app(\?|$))/;
const DESK_PATH = /^\/backoffice\/(?!app(\?|$))/;
/** Pages of other origins have cookies for these alone. */
const SEARCH_PATH = /^\/viewport\//;
const PUSH_PATH = /^\/ZVWeb\/push(\?|$)/;

const LARGEST_BODY = 32 * 1024 * 1024;

/** All that a reset begins anew. What was under way before it goes on with the old one. */
export interface State {
  deployment: Deployment;
  requests: RequestRecord[];
  faults: Fault[];
}

/**
 * Without `bytes` when it is larger than `most`, or the client left in the middle of it. A large one is read to its
 * end all the same, or the client would never see the answer.
 */
async function readBody(request: IncomingMessage, most: number): Promise<{ size: number; bytes?: Buffer }> {
  let chunks: Buffer[] = [];
  let size = 0;
  try {
    for await (const chunk of request) {
      size += chunk.length;
      if (size <= most) chunks.push(chunk);
      else chunks = [];
    }
  } catch {
    return { size };
  }
  return { size, bytes: size <= most ? Buffer.concat(chunks) : undefined };
}

/** Pages of other origins may ask too, with whatever headers they announce. */
function admitOtherOrigins({ url, headers }: IncomingMessage, response: ServerResponse): void {
  const hasCookies = SEARCH_PATH.test(url!) && headers.origin;
  response.setHeader('Access-Control-Allow-Origin', hasCookies || '*');
  if (hasCookies) response.setHeader('Access-Control-Allow-Credentials', 'true');
  const announced = headers['access-control-request-headers'];
  if (announced) response.setHeader('Access-Control-Allow-Headers', announced);
  response.setHeader('Access-Control-Allow-Methods', 'GET, HEAD, PUT, POST, DELETE');
}

/** Sends the answer and gives back the status that the client gets. */
function send(response: ServerResponse, { status, type, body, cookie }: Answer, isCacheable = false): number {
  const { socket } = response;
  if (!socket || socket.destroyed) return 0;
  if (status === 0) {
    // A browser quietly repeats a request when a connection it kept open ends without a single byte.
    socket.write(' ');
    socket.destroySoon();
    return 0;
  }
  response.statusCode = status;
  // The older an answer is that says nothing else about caching, the longer browsers keep it.
  if (isCacheable) response.setHeader('Last-Modified', new Date(0).toUTCString());
  else response.setHeader('Cache-Control', 'no-store');
  if (status === 401) response.setHeader('WWW-Authenticate', 'Basic realm="Tarnbridge Electric"');
  if (type) response.setHeader('Content-Type', type);
  if (cookie) response.setHeader('Set-Cookie', cookie);
  response.end(body);
  return status;
}

/** The server side of the product, for one HTTP server. */
export class BackOffice {
  readonly #push = new PushSocket();
  readonly #desk = desk(this);
  state = this.#begin();

  /** Answers requests for the back office, and hands the others on. */
  readonly handle = (request: IncomingMessage, response: ServerResponse, next: () => void): void => {
    const { url = '' } = request;
    if (CLIENT_PATH.test(url) || DESK_PATH.test(url)) void this.#answer(request, response);
    else next();
  };

  /** Opens the push socket. Other upgrades of the same HTTP server are left alone. */
  readonly upgrade = (request: IncomingMessage, stream: Duplex, head: Buffer): void => {
    if (PUSH_PATH.test(request.url ?? '')) this.#push.connect(request, stream, head, this.state);
  };

  /** Cuts the push sockets of a crew member, as when the network goes away. */
  cutSockets({ logonID }: CrewMember): void {
    this.#push.cut(logonID);
  }

  reset(sample?: Sample): void {
    this.state = this.#begin(sample);
  }

  #begin(sample?: Sample): State {
    const wake = (logonID: string, notification: Notification) => this.#push.wake(logonID, notification);
    const deployment = new Deployment(wake, sample);
    return { deployment, requests: [], faults: [] };
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { state } = this;
    const isForDesk = DESK_PATH.test(request.url!);
    if (isForDesk && !isFromThisMachine(request)) {
      send(response, refusal(403, 'The desk serves this machine only.'));
      return;
    }
    admitOtherOrigins(request, response);
    if (request.method === 'OPTIONS') send(response, done);
    else if (isForDesk) await this.#answerDesk(request, response, state);
    else await this.#answerClient(request, response, state);
  }

  async #answerDesk(request: IncomingMessage, response: ServerResponse, { deployment }: State): Promise<void> {
    const { bytes } = await readBody(request, LARGEST_BODY);
    send(response, await admit(this.#desk, deployment, request).respond(bytes));
  }

  async #answerClient(request: IncomingMessage, response: ServerResponse, state: State): Promise<void> {
    const record = note(state.requests, request);
    const { member, respond } = admit(resources, state.deployment, request);
    // Of strangers no more is kept than the list of requests shows.
    const { bytes, size } = await readBody(request, member ? LARGEST_BODY : LARGEST_LEGIBLE);
    record.body = legible(bytes, size);
    const work = async () => withFullAddresses(request.headers, await respond(bytes));
    const fault = takeFault(state.faults, record);
    const answer = await (fault ? spoil(fault, work, () => request.socket.destroyed) : work());
    record.status = send(response, answer, fault?.cacheable);
  }
}
