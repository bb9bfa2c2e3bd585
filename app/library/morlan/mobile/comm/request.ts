import type { Method } from 'Mobile/model/MessageQueueLowPriorityModel';
import { Globals } from 'Morlan/mobile/common/Globals';
import { getMapPropertiesUrl } from 'Morlan/mobile/common/utilities/address';
import { readJson } from 'Morlan/mobile/common/utilities/readJson';
import { network } from 'platform/Network';

/** The server's answer to a request. Its status is 0 when none came. */
export interface ServerResponse {
  status: number;
  statusText: string;
  responseText: string;
  /** None came in time: the line may have died without a word. */
  isLate?: boolean;
}

/** The server's answer to the request for a file. Its status is 0 when none came, or not all of it. */
export interface FileResponse {
  status: number;
  statusText: string;
  contentType: string;
  bytes: ArrayBuffer;
}

export type RequestHeaders = Readonly<Record<string, string>>;

export interface RequestOptions {
  headers?: RequestHeaders;
  /** Ends the exchange, which then has no answer. */
  signal?: AbortSignal;
  /** So many milliseconds without an answer count as none. For files they begin anew with each progress. */
  timeout?: number;
  /** Lets the browser keep the server's cookies for this exchange, and send them. */
  hasCookies?: boolean;
}

type TextOptions = RequestOptions & { body?: string | null };

type FileOptions = RequestOptions & {
  /** Low: everybody else's requests go first. */
  priority?: RequestPriority;
};

/** Tells of progress: the time begins anew, and is so many times as long. */
type GoOn = (times?: number) => void;

export const REQUEST_TIMEOUT = 60_000;

/** The system takes much of a file ahead of a slow line, so the answer to the last of it takes longer. */
const TIMES_FOR_ANSWER = 5;

/** So many connections to one server browsers keep over HTTP/1.1, and so many milliseconds each has to show that it lives. */
const CONNECTIONS = { COUNT: 6, TIMEOUT: 10_000 };

const { BAD_GATEWAY, SERVICE_UNAVAILABLE, GATEWAY_TIMEOUT, NETWORK_AUTHENTICATION_REQUIRED } = Globals.httpStatus;
const OUTAGES: readonly number[] = [0, BAD_GATEWAY, SERVICE_UNAVAILABLE, GATEWAY_TIMEOUT];

class Late extends Error {}

let isCheckingConnections = false;

export function isSuccess({ status }: { status: number }): boolean {
  return status >= 200 && status < 300;
}

/** Does this status mean that the service is away? */
export function isOutage(status: number): boolean {
  return OUTAGES.includes(status);
}

/** Sends one request and gives its answer, whatever became of it. */
export function request(method: Method | 'HEAD', url: string, options: TextOptions = {}): Promise<ServerResponse> {
  return answerOf(sendText(method, url, options), options);
}

/** Sends a file and gives the answer, whatever became of it. */
export function upload(
  method: Method,
  url: string,
  file: Uint8Array<ArrayBuffer>,
  options: RequestOptions = {},
): Promise<ServerResponse> {
  return answerOf(sendFile(method, url, file, options), options);
}

/** Fetches a file, and gives the answer, whatever became of it. */
export async function download(url: string, options: FileOptions = {}): Promise<FileResponse> {
  try {
    return await limited(options, async (signal, goOn) => {
      const { status, statusText, headers, body } = await ask(url, {
        headers: options.headers,
        priority: options.priority,
        signal,
      });
      goOn();
      const progress = new TransformStream<Uint8Array, Uint8Array>({
        transform(part, stream) {
          goOn();
          stream.enqueue(part);
        },
      });
      const bytes = await new Response(body?.pipeThrough(progress)).arrayBuffer();
      return { status, statusText, contentType: headers.get('Content-Type') ?? '', bytes };
    });
  } catch (failure) {
    return { status: 0, statusText: String(failure), contentType: '', bytes: new ArrayBuffer() };
  }
}

/** A hotspot answers every request with its sign-in page until somebody has signed in there. */
async function answerOf(exchange: Promise<ServerResponse>, options: RequestOptions): Promise<ServerResponse> {
  try {
    const response = await exchange;
    const isPage = isSuccess(response) && /^\s*</.test(response.responseText);
    if (isPage && !(await isServerThere(options))) throw new Error('The network answered in place of the server');
    return response;
  } catch (failure) {
    const isLate = failure instanceof Late;
    if (isLate) closeDeadConnections();
    return { status: 0, statusText: String(failure), responseText: '', isLate };
  }
}

/**
 * When a line dies without a word, the browser keeps its connections, and gives the next dead one to each further request.
 * So all of them get something small at once, and those that don't answer are closed.
 */
async function closeDeadConnections(): Promise<void> {
  if (isCheckingConnections || !network.online) return;
  isCheckingConnections = true;
  const { COUNT, TIMEOUT: timeout } = CONNECTIONS;
  await Promise.allSettled(Array.from({ length: COUNT }, () => sendText('HEAD', getMapPropertiesUrl(), { timeout })));
  isCheckingConnections = false;
}

/** The server may send a page, too. Then it can be reached, and has these settings, which no hotspot has. */
async function isServerThere({ signal, timeout }: RequestOptions): Promise<boolean> {
  const settings = await sendText('GET', getMapPropertiesUrl(), { signal, timeout });
  return isSuccess(settings) && readJson(settings.responseText) !== undefined;
}

function sendText(method: Method | 'HEAD', url: string, options: TextOptions): Promise<ServerResponse> {
  return limited(options, async (signal) => {
    const { headers, body, hasCookies } = options;
    const credentials = hasCookies ? 'include' : 'omit';
    const response = await ask(url, { method, headers, body: body || null, signal, credentials });
    const { status, statusText } = response;
    return { status, statusText, responseText: await response.text() };
  });
}

/**
 * Passes by the browser's cache. Unless it is asked to, the browser adds nothing that it knows of the user, and doesn't ask
 * for a password itself when the server refuses one.
 */
function ask(url: string, options: RequestInit): Promise<Response> {
  return fetch(url, { credentials: 'omit', ...options, cache: 'no-store' });
}

/** Only `XMLHttpRequest` tells how much of a file has gone. */
function sendFile(method: Method, url: string, file: Uint8Array<ArrayBuffer>, options: RequestOptions) {
  const exchange = (signal: AbortSignal, goOn: GoOn) =>
    new Promise<ServerResponse>((resolve, reject) => {
      signal.throwIfAborted();
      const sending = new XMLHttpRequest();
      sending.open(method, url);
      for (const [name, value] of Object.entries(options.headers ?? {})) sending.setRequestHeader(name, value);
      sending.upload.onprogress = ({ loaded, total }) => goOn(loaded < total ? 1 : TIMES_FOR_ANSWER);
      sending.onload = () => {
        const { status, statusText, responseText } = sending;
        resolve({ status, statusText, responseText });
      };
      sending.onerror = () => reject(new TypeError('Failed to send the file'));
      sending.onabort = () => reject(signal.reason);
      signal.onabort = () => sending.abort();
      sending.send(file);
    }).finally(() => {
      // With a listener the signal would stay in memory, and the file with it.
      signal.onabort = null;
    });
  return limited(options, exchange);
}

/** Carries out an exchange until its caller ends it, or its time is over. */
async function limited<Answer extends { status: number }>(
  { signal, timeout = REQUEST_TIMEOUT }: RequestOptions,
  exchange: (signal: AbortSignal, goOn: GoOn) => Promise<Answer>,
): Promise<Answer> {
  const end = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const goOn = (times = 1) => {
    clearTimeout(timer);
    timer = setTimeout(() => end.abort(new Late(`No answer within ${times * timeout} ms`)), times * timeout);
  };
  goOn();
  try {
    const answer = await exchange(AbortSignal.any(signal ? [signal, end.signal] : [end.signal]), goOn);
    if (answer.status === NETWORK_AUTHENTICATION_REQUIRED) throw new Error('The network wants a sign-in');
    return answer;
  } finally {
    clearTimeout(timer);
  }
}
