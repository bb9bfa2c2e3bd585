import { Globals } from 'Morlan/mobile/common/Globals';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { ServerResponse } from './request';

const { NO_CONTENT, INTERNAL_ERROR } = Globals.httpStatus;

/** Notes how the server has answered a message, in the words for that kind of message. */
export function logAnswer({ status, responseText }: ServerResponse, success: string, failure: string): void {
  if (status === NO_CONTENT) Logger.verbose(success);
  if (status === INTERNAL_ERROR) Logger.error(`${failure}: ${responseText}`);
}
