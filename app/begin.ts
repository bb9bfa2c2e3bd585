import { LogWriter } from 'Morlan/mobile/common/LogWriter';
import { apps } from 'platform/Apps';
import { device } from 'platform/Device';
import { MobileAppLocalization } from './MobileAppLocalization';
import { becomeOnlyClient, handOver, untilClientCloses } from './onlyClient';
import { isServerLink } from './serverLink';
import { downloadNewerVersions, newerVersionTookOver } from './versions';
import { installWindowExceptionHandler } from './windowExceptionHandler';

/** Tells on the start frame how it stands. */
function say(key: string): void {
  const line = document.querySelector('#tovFrame p')!;
  line.textContent = MobileAppLocalization.get(key);
  line.classList.toggle('waits', key === 'LoadingIndicator');
}

/**
 * What every page of the client does before anything else: it starts the log, sees to it that no other window runs the
 * client, and lets a newer version take over. Then `run` loads and starts the page's own part.
 */
export async function begin(run: () => Promise<unknown>): Promise<void> {
  LogWriter.start();
  installWindowExceptionHandler();
  document.documentElement.lang = device.language;
  say('LoadingIndicator');
  if (!isSecureContext) {
    say('NeedsSecureConnection');
  } else if (!(await becomeOnlyClient())) {
    handOver(apps.launchLink);
    // Only a start decides on a link that sets the server. Any other one has been taken now.
    if (!isServerLink(apps.launchLink)) device.forgetLink();
    say('AlreadyOpen');
    await untilClientCloses();
    location.reload();
  } else if (await newerVersionTookOver()) {
    location.reload();
  } else {
    try {
      await run();
    } catch (failure) {
      say('CannotStart');
      throw failure;
    }
    await downloadNewerVersions();
  }
}
