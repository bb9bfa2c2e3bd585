import { LogWriter } from 'Morlan/mobile/common/LogWriter';
import { apps } from 'platform/Apps';
import { MobileAppLocalization } from './MobileAppLocalization';
import { becomeOnlyClient, handOver } from './onlyClient';
import { downloadNewerVersions, newerVersionTookOver } from './versions';
import { installWindowExceptionHandler } from './windowExceptionHandler';

/** Tells on the start frame how it stands. */
function say(key: string): void {
  document.querySelector('#tovFrame p')!.textContent = MobileAppLocalization.get(key);
}

/**
 * What every page of the client does before anything else: it starts the log, sees to it that no other window runs the
 * client, and lets a newer version take over. Then `run` loads and starts the page's own part.
 */
export async function begin(run: () => Promise<unknown>): Promise<void> {
  LogWriter.start();
  installWindowExceptionHandler();
  say('LoadingIndicator');
  if (!isSecureContext) {
    say('NeedsSecureConnection');
  } else if (!(await becomeOnlyClient())) {
    handOver(apps.launchLink);
    say('AlreadyOpen');
  } else if (await newerVersionTookOver()) {
    location.reload();
  } else {
    await run();
    await downloadNewerVersions();
  }
}
