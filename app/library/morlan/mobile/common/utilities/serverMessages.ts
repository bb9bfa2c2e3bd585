import { app } from 'Mobile/app';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { Controller } from 'framework/application/Controller';
import { showAlert } from 'framework/ui/MessageBox';
import { readJson } from './readJson';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The server refuses the user's credential, or has asked by a notice that the user goes. */
    forceLogOff: [cause?: 'notice'];
  }
}

const { UNAUTHORIZED, FORBIDDEN, INTERNAL_ERROR } = Globals.httpStatus;

export function isRequestNotAuthorize(response: Partial<ServerResponse> | undefined): boolean {
  return response?.status === UNAUTHORIZED || response?.status === FORBIDDEN;
}

/**
 * Tells the user that a request failed, in the caller's words, else in the server's. To a caller that gives its
 * controller a refused credential means the end of the session instead. Fulfilled once the user has read it.
 */
export async function displayServerMessage(
  response: Partial<ServerResponse> | undefined,
  controller?: Controller,
  message?: string,
): Promise<void> {
  const body = readBody(response);
  if (isRequestNotAuthorize(response)) {
    if (controller) {
      app.fire('forceLogOff');
      return;
    }
    Logger.error('Server response with forbidden or not authorize but controller not defined');
  }
  if (message) Logger.warn(`Displayed message to a user: [${message}]`);
  const isUseful = response?.status && response.status !== INTERNAL_ERROR && body.Status !== INTERNAL_ERROR;
  const reason = message || (isUseful && typeof body.Message === 'string' && body.Message);
  if (reason) await showAlert(text('ErrorHeader'), reason);
  else await showAlert(text('InformationHeader'), text('ServerNotRespondingMsg'));
}

/** What the server says in its answer. What isn't JSON comes from something in front of it. */
function readBody(response: Partial<ServerResponse> | undefined): { Status?: number; Message?: unknown } {
  const text = response?.responseText;
  if (!text) {
    Logger.warn(`message from a server: [status ${response?.status}]`);
    return {};
  }
  const body = readJson(text);
  if (body) return body;
  Logger.warn(`Response: ${text}`);
  Logger.warn('message from a server: [response is not JSON, likely web server error text]');
  return { Status: INTERNAL_ERROR };
}
