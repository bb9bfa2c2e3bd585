import { LogWriter } from 'Morlan/mobile/common/LogWriter';
import { otherApps } from 'platform/Apps';
import { device } from 'platform/Device';
import { isServerLink } from './isServerLink';
import { becomeOnlyClient, handOver, untilClientCloses } from './onlyClient';
import { startFrame } from './startFrame';
import { downloadNewerVersions, newerVersionTookOver } from './versions';
import { installWindowExceptionHandler } from './windowExceptionHandler';

/** By such a link, another application fills in a form, or tells what the supervisor did there. */
const OF_ANOTHER_APP = /[?&](formid|supv_state|supervisorlogoff)=/;

/**
 * What every page of the client does before anything else: it starts the log, sees to it that no other window runs the
 * client, and lets a newer version take over. Then `run` starts the page's own part, which is loaded meanwhile.
 */
export async function begin<Part>(load: () => Promise<Part>, run: (part: Part) => Promise<unknown>): Promise<void> {
  // Then `old-browser.js` has said that this browser is too old.
  if (!URL.parse) return;
  LogWriter.start();
  installWindowExceptionHandler();
  const part = load();
  // Where the part isn't run after all, nobody has to hear that it failed to load.
  part.catch(() => {});
  document.documentElement.lang = device.language;
  startFrame.say('LoadingIndicator');
  if (!isSecureContext) {
    startFrame.say('NeedsSecureConnection');
  } else if (!(await becomeOnlyClient())) {
    const { launchLink } = otherApps;
    handOver(launchLink);
    // Only a start decides on a link that sets the server. Any other one has been taken now.
    if (!isServerLink(launchLink)) device.forgetLink();
    startFrame.say(OF_ANOTHER_APP.test(launchLink) ? 'HandedOver' : 'AlreadyOpen');
    await untilClientCloses();
    location.reload();
  } else if (await newerVersionTookOver()) {
    location.reload();
  } else {
    try {
      await run(await part);
    } catch (failure) {
      startFrame.say('CannotStart');
      throw failure;
    }
    await downloadNewerVersions();
  }
}
