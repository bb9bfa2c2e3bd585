import { app } from 'Mobile/app';
import { MobileApp } from 'Mobile/MobileApp';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { getHost, getPort } from 'Morlan/mobile/common/utilities/address';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { otherApps } from 'platform/Apps';
import { Emergency } from './Emergency';
import { Login } from './Login';
import { currentUser, isSupervisorLogon } from './login/session';

const SUPERVISOR_APP_URL = 'oxvalewfmsupervisor://';
const PACKAGE = 'com.tov.vrsk.wfm.supervisor';

const HIDDEN = '****';

/** What the app is opened for, by the key of the text that asks the crew member first. */
const HAND_OFFS = {
  SupervisorStart: () => Supervisor.startSupervisor(),
  SupervisorRefuse: () => Supervisor.failSupervisorLogon(),
  SupervisorLogOff: () => Supervisor.stopSupervisor(),
};

/** The app that supervisors use beside this one. Each opens the other with a link. */
export const Supervisor = new (class Supervisor {
  #isAsking = false;

  start(): void {
    app.on('appActivated', () => this.checkAndLaunchSupervisor());
    app.on('signoffCleanup', () => {
      MobileApp.supervisor = undefined;
    });
  }

  /** From now on the app gets its answers at once. It may have asked for this sign-in. */
  async checkAndLaunchSupervisor(): Promise<void> {
    MobileApp.supervisor = {
      start: () => this.offer('SupervisorStart'),
      failLogon: () => this.offer('SupervisorRefuse'),
    };
    if (localValues.get('supervisorLogon') !== 'true') return;
    await this.offer(isSupervisorLogon() ? 'SupervisorStart' : 'SupervisorRefuse');
    localValues.set('supervisorLogon', 'false');
  }

  /**
   * Opens the app if the crew member agrees: any page can ask for it, and then it gets the password. In an emergency
   * nobody is asked, which counts as a No. Fulfilled when the matter is closed.
   */
  async offer(handOff: keyof typeof HAND_OFFS): Promise<void> {
    if (this.#isAsking || Emergency.isUnderWay) return;
    this.#isAsking = true;
    const answer = await askYesNo(text('SupervisorHeader'), text(handOff));
    this.#isAsking = false;
    if (answer === 'yes') await HAND_OFFS[handOff]();
  }

  /** Opens the app, signed in as the crew member. */
  async startSupervisor(): Promise<void> {
    if (!(await otherApps.isAvailable(SUPERVISOR_APP_URL, PACKAGE))) {
      showAlert(text('SupervisorNotInstalled_Title'), text('SupervisorNotInstalled_Body'));
      return;
    }
    localValues.set('supervisorStarted', 'true');
    const secrets = { password: Login.getPassword(), appSignatureID: Globals.LOGON_SIGNATURE_ID };
    await open({ userId: currentUser(), password: HIDDEN, appSignatureID: HIDDEN, mobile_state: 'M_IN' }, secrets);
  }

  /** Tells the app that whoever is signed in is no supervisor. */
  async failSupervisorLogon(): Promise<void> {
    await open({ techlogon: 'true' });
  }

  /** Signs the app off. */
  async stopSupervisor(): Promise<void> {
    await open({ logoff: undefined });
  }
})();

type Keys = Record<string, string | undefined>;

/** The secrets take their places in the link alone, not in the log. */
async function open(keys: Keys, secrets: Keys = {}): Promise<void> {
  Logger.info(`Opening the supervisor app: ${linkWith(keys)}`);
  if (!(await otherApps.openLink(linkWith({ ...keys, ...secrets }), PACKAGE))) {
    Logger.error('Error opening supervisor URL');
  }
}

/** Before a sign-in, only the local values know the server. */
function linkWith(keys: Keys): string {
  const host = getHost() ?? localValues.get('serverhost') ?? '';
  const port = getPort() ?? localValues.get('serverport') ?? '';
  const server = Object.entries({
    servername: localValues.get('servername'),
    supportemail: localValues.get('supportemail'),
    protocol: localValues.get('serverprotocol'),
  }).filter(([, value]) => value);
  const others = [...server, ...Object.entries(keys)].map(([key, value]) =>
    value === undefined ? key : `${key}=${encodeURIComponent(value!)}`,
  );
  return `${SUPERVISOR_APP_URL}?${[`host=${host}`, `port=${port}`, ...others].join('&')}`;
}
