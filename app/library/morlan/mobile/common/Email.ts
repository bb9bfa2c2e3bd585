import { otherApps } from 'platform/Apps';
import { files } from 'platform/Files';
import { Globals } from './Globals';
import { text } from './Localization';
import { Logger } from './Logger';
import { LoggerUtilities } from './LoggerUtilities';
import { LogWriter } from './LogWriter';
import { localValues } from './localValues';

const SUBJECT = 'Oxvale Trekwell Logging';
/** The log as it was last sent. */
export const LOG_FILE = `${Globals.APPDATA_PATH_TEMP}/trekwell-log.txt`;

/** The mail by which a crew member gives the log to support. */
export const Email = {
  async sendLog(): Promise<void> {
    const userId = LoggerUtilities.getCurrentUserID();
    const to = localValues.get('supportemail') ?? '';
    Logger.info(to ? `Retrieved support email [${to}] from local storage.` : 'No support email configured.');
    await putLogTogether();
    await otherApps.mailLog({
      to,
      subject: userId ? `${SUBJECT} - ${userId}` : SUBJECT,
      body: Email.composePlaintextEmailLogBody(),
      note: text('LoggingEmailManualAttachmentText'),
      log: LOG_FILE,
    });
  },

  composePlaintextEmailLogBody(): string {
    const facts = Object.entries(JSON.parse(LoggerUtilities.getSystemInfo()));
    return facts.map(([name, value]) => `- ${name} : ${value}\n`).join('');
  },
};

async function putLogTogether(): Promise<void> {
  // The one before takes room, and would mislead if this one failed.
  await files.remove(LOG_FILE).catch(() => {});
  try {
    await files.write(LOG_FILE, await LogWriter.read());
  } catch (failure) {
    Logger.warn(`Email.sendLog - no log file: ${failure}`);
  }
}
