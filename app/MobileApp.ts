import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { localValues } from 'Morlan/mobile/common/localValues';
import { getParam } from 'Morlan/mobile/common/utilities/getParam';
import { isSupervisorLogon } from 'Morlan/mobile/logic/login/session';
import { askYesNo } from 'framework/ui/MessageBox';
import { otherApps } from 'platform/Apps';
import { device } from 'platform/Device';
import { attempt } from 'platform/log';
import { app } from './app';
import { readServerLink, type ServerLink, storeServerLink } from './serverLink';
import { isFormLink, isServerLink } from './start/isServerLink';
import { startFrame } from './start/startFrame';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** Another application fills in a form: the link is in the local values. */
    formLinkReceived: [];
  }
}

/** What the supervisor app says of itself in a link. */
const SUPV_STATE_ENUM = { S_OFF: 'S_OFF', S_ON: 'S_ON', S_IN: 'S_IN' } as const;

/** Some systems deliver a link twice, and one may arrive before the application is up. */
const LINK_DELAY = 500;

/** Reads the links that the client is opened with and keeps what they carry for those who act on it. */
export const MobileApp = new (class MobileApp {
  readonly SUPV_STATE_ENUM = SUPV_STATE_ENUM;
  /** The way back to the supervisor app, while somebody is signed in. */
  supervisor: { start(): void; failLogon(): void } | undefined;
  /** A link that sets the server. Nothing of it is stored before `decideServerLink`. */
  #serverLink: ServerLink | undefined;
  #isLinkDue = false;

  /** A link that can't be read or kept, for want of storage for one, must not keep the client from starting. */
  initialize(link = otherApps.launchLink): void {
    attempt('MobileApp.captureExternalInterfaceUrl', () => this.captureExternalInterfaceUrl(link));
    attempt('MobileApp.captureServerInfoUrl', () => this.captureServerInfoUrl(link));
    attempt('MobileApp.handleSupervisorAppRequest', () => this.handleSupervisorAppRequest(link));
    if (!this.#serverLink) device.forgetLink();
  }

  /** Another application asks for a form with fields filled in. */
  captureExternalInterfaceUrl(link: string): void {
    const url = link.replace(/^[^?]+/, (opening) => opening.replaceAll('/', ''));
    Logger.info(`captureExternalInterfaceUrl: ${url}`);
    if (!isFormLink(url)) return;
    if (['formid', 'formname', 'data'].every((name) => getParam(url, name))) {
      Logger.info(`captureExternalInterfaceUrl: ${url}`);
      localValues.set('externalInterfaceURLScheme', url);
      app.fire('formLinkReceived');
    } else {
      Logger.info('captureExternalInterfaceUrl: Invalid query paramters received');
    }
  }

  captureServerInfoUrl(link: string): void {
    if (!isServerLink(link)) {
      Logger.info('initialize : No launcher URL specified');
      return;
    }
    Logger.info(`initialize: launcher URL = ${link}`);
    this.#serverLink = readServerLink(link);
  }

  /**
   * Takes or forgets what the link sets. Another server means that all data on the device goes, unsent work included,
   * and another support address gets the log. So whoever may have any data is asked first.
   */
  async decideServerLink(mayHaveData: boolean): Promise<void> {
    const link = this.#serverLink;
    if (!link) return;
    this.#serverLink = undefined;
    if (!mayHaveData || (await confirms(link))) {
      attempt('MobileApp.storeServerLink', () => storeServerLink(link));
    }
    device.forgetLink();
  }

  /** Notes what the supervisor app wants, or hands straight back to it. */
  handleSupervisorAppRequest(link: string): void {
    const state = getParam(link, 'supv_state');
    if (state === SUPV_STATE_ENUM.S_ON || state === SUPV_STATE_ENUM.S_IN) {
      const isSupervisor = isSupervisorLogon();
      if (this.supervisor && isSupervisor && state === SUPV_STATE_ENUM.S_ON) {
        Logger.info('User is a supervisor, flipping back to SupervisorApp.');
        this.supervisor.start();
      } else if (this.supervisor && !isSupervisor) {
        Logger.info('User is not a supervisor, flipping back to SupervisorApp and notifying user.');
        this.supervisor.failLogon();
      } else if (state === SUPV_STATE_ENUM.S_ON) {
        localValues.set('supervisorLogon', 'true');
        Logger.info('Launch SupervisorApp after logon');
      } else {
        localValues.set('supervisorStarted', 'true');
      }
      return;
    }
    localValues.set('supervisorLogon', 'false');
    if (getParam(link, 'supervisorlogoff') === 'true') {
      localValues.set('supervisorStarted', 'false');
      Logger.info('Marking SupervisorApp as logged off');
    }
  }

  getParam = getParam;

  /** Takes the start frame away. */
  hideTovFrame(): void {
    startFrame.hide();
  }

  /** Receives a link that the running client is opened with. Opened without one, it just comes to the front. */
  handleOpenURL(link: string): void {
    if (this.#isLinkDue || !link.includes('?')) return;
    this.#isLinkDue = true;
    setTimeout(() => {
      this.#isLinkDue = false;
      Logger.info(`handleOpenURL: ${link}`);
      this.captureExternalInterfaceUrl(link);
      this.handleSupervisorAppRequest(link);
    }, LINK_DELAY);
  }
})();

/** Any page can lead to such a link. By what it would change, the crew member knows whose it is. */
async function confirms({ changesServer, news }: ServerLink): Promise<boolean> {
  const lines = Object.entries(news).map(([label, value]) => `${text(label)}: ${value}`);
  if (!lines.length) return true;
  const header = text(changesServer ? 'ConfirmSwitchingToServerHeader' : 'ServerInfo');
  const question = text(changesServer ? 'ConfirmSwitchingToServer' : 'ConfirmSupportMail');
  return (await askYesNo(header, [text('ServerLinkSets'), ...lines, '', question].join('<br>'))) === 'yes';
}
