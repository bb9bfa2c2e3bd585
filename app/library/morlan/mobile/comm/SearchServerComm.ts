import { getSearchHostUrl } from 'Morlan/mobile/common/utilities/address';
import { Login } from 'Morlan/mobile/logic/Login';
import { currentUser } from 'Morlan/mobile/logic/login/session';
import { logFailure } from 'platform/log';
import { Comm } from './Comm';
import { isSuccess, request, type ServerResponse } from './request';

/** The kind of client that this one is to the server. */
const CLIENT_TYPE = '14';

/**
 * Asks the server that searches orders. It knows its users by a cookie, which soon lapses: so each request begins with a
 * log-in.
 */
export const SearchServerComm = new (class SearchServerComm {
  /** Gives the answer. A log-in that is refused is none. */
  async sendPostRequest(path: string, body: string, signal?: AbortSignal): Promise<ServerResponse> {
    const refusal = await logIn(signal);
    if (refusal === undefined) return post(path, { headers: Comm.getAuthentication(), body, signal });
    return { status: 0, statusText: refusal, responseText: '' };
  }
})();

const post = (path: string, options: Parameters<typeof request>[2]) =>
  request('POST', `${getSearchHostUrl()}${path}`, { ...options, hasCookies: true });

/** Gives why the server refuses the user, if it does. It takes no credential of the main server. */
async function logIn(signal?: AbortSignal): Promise<string | undefined> {
  const body = JSON.stringify({ username: currentUser(), password: Login.getPassword(), clientType: CLIENT_TYPE });
  const response = await post('auth/login', { headers: { 'Content-Type': 'application/json' }, body, signal });
  if (signal?.aborted) return response.statusText;
  try {
    if (!isSuccess(response)) throw new Error(response.statusText);
    const { Status, Message } = JSON.parse(response.responseText);
    if (Status !== 0) throw new Error(Message);
    return undefined;
  } catch (failure) {
    logFailure('Failed to log on to Search Server', failure);
    return String(failure);
  }
}
