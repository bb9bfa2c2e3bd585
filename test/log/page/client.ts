import { LogWriter } from 'Morlan/mobile/common/LogWriter';
import { device } from 'platform/Device';
import { files } from 'platform/Files';
import { log } from 'platform/log';

export const client = { console, device, files, log, LogWriter };

LogWriter.start();
Object.assign(window, { client });
