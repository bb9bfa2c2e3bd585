import type { Method } from 'Mobile/model/MessageQueueLowPriorityModel';
import { Globals } from 'Morlan/mobile/common/Globals';
import { getMapPropertiesUrl } from 'Morlan/mobile/common/utilities/address';

/** The server's answer to a request. Its status is 0 when none came. */
export interface ServerResponse {
  status: number;
  statusText: string;
  responseText: string;
}

export type RequestHeaders = Readonly<Record<string, string>>;

/** So many milliseconds without an answer count as none. */
export const REQUEST_TIMEOUT = 60_000;

export function isSuccess({ status }: ServerResponse): boolean {
  return status >= 200 && status < 300;
}

/** Sends one request and gives its answer, whatever became of it. */
export async function request(
  method: Method | 'HEAD',
  url: string,
  headers?: RequestHeaders,
  body?: BodyInit | null,
): Promise<ServerResponse> {
  const response = await exchange(method, url, headers, body);
  if (await isFromServer(response)) return response;
  return { status: 0, statusText: 'The network answered in place of the server', responseText: '' };
}

/** A hotspot answers every request with its sign-in page until somebody has signed in there. */
async function isFromServer(response: ServerResponse): Promise<boolean> {
  if (response.status === Globals.httpStatus.NETWORK_AUTHENTICATION_REQUIRED) return false;
  if (!isSuccess(response) || !/^\s*</.test(response.responseText)) return true;
  // The server may send a page, too. Then it can be reached, and has these settings, which no hotspot has.
  const settings = await exchange('GET', getMapPropertiesUrl());
  try {
    JSON.parse(settings.responseText);
    return isSuccess(settings);
  } catch {
    return false;
  }
}

async function exchange(
  method: Method | 'HEAD',
  url: string,
  headers: RequestHeaders = {},
  body?: BodyInit | null,
): Promise<ServerResponse> {
  const stop = new AbortController();
  const timer = setTimeout(() => stop.abort(new Error(`No answer within ${REQUEST_TIMEOUT} ms`)), REQUEST_TIMEOUT);
  try {
    // Without a window the browser never asks for a password of its own accord.
    const options = {
      method,
      headers,
      body: body || null,
      cache: 'no-store',
      signal: stop.signal,
      window: null,
    } as const;
    const response = await fetch(url, options);
    const { status, statusText } = response;
    return { status, statusText, responseText: await response.text() };
  } catch (failure) {
    return { status: 0, statusText: String(failure), responseText: '' };
  } finally {
    clearTimeout(timer);
  }
}
