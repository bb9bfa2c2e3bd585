/*
 * Starts just the log writer in a page and hands tests the objects they log through.
 */
import { LogWriter } from 'Morlan/mobile/common/LogWriter';
import { device } from 'platform/Device';
import { files } from 'platform/Files';
import { log, logFailure } from 'platform/log';

export const client = { console, device, files, log, logFailure, LogWriter };

LogWriter.start();
Object.assign(window, { client });
