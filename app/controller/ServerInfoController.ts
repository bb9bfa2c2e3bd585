/*
 * Connects the card with the server's address to `localValues`, where that address is kept.
 * Opening the card fills its fields from there. The right button starts an edit and, tapped again,
 * checks and stores it, while the left one cancels the edit or leaves the card. `state` decides
 * what both buttons do, and `#backup` holds the values from before the edit. The stored value
 * `newUrl` outlives an edit: while it is 'true', leaving the card fires `loggedOff` instead of
 * going back to the sign-in.
 */
import { getStore } from 'Mobile/store/getStore';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { type LocalKey, localValues } from 'Morlan/mobile/common/localValues';
import { Version } from 'Morlan/mobile/common/Version';
import { Login } from 'Morlan/mobile/logic/Login';
import { getSession } from 'Morlan/mobile/logic/login/session';
import { Controller } from 'framework/application/Controller';
import { paintedFrame } from 'framework/ui/frames';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { showMask } from 'framework/ui/masks';
import type { CardTransition } from 'framework/ui/transitions';
import { offerToSendLog } from './diagnostics';

declare module 'framework/application/Application' {
  interface Controllers {
    ServerInfoController: ServerInfoController;
  }
}

const STATE = { VIEW: 0, EDIT: 1 } as const;
type State = (typeof STATE)[keyof typeof STATE];

interface ServerInfo {
  serverName: string;
  serverHost: string;
  serverPort: number | null;
  serverSecureProtocol: boolean;
  supportMail: string;
}

/** Shows the address of the server and lets the crew change it. */
export class ServerInfoController extends Controller {
  protected readonly STATE = STATE;
  /** How this card and the sign-in give way to each other. */
  protected readonly transition: CardTransition | undefined = undefined;

  protected readonly mainPane = this.reference('#mainpane');
  protected readonly pane = this.reference('#serverinfopane');
  protected readonly link = this.reference('#kep-signin-server-info');
  protected readonly name = this.reference('#servername');
  protected readonly host = this.reference('#serverhost');
  protected readonly port = this.reference('#serverport');
  protected readonly secureProtocol = this.reference('#serversecureprotocol');
  protected readonly supportMail = this.reference('#supportemail');
  protected readonly diagnostics = this.reference('#diagnosticsfields');
  protected readonly application = this.reference('#applicationfields');
  protected readonly build = this.reference('#applicationbuild');
  protected readonly leftButton = this.reference('#serverinfobackbtn');
  protected readonly rightButton = this.reference('#serverinfoeditbtn');
  protected readonly sendLogButton = this.reference('#serverinfosendlogbtn');

  protected state: State = STATE.VIEW;
  /**
   * Filled just before the card enters EDIT, so what runs in that state can rely on it with `!`.
   */
  #backup: ServerInfo | undefined;

  override init(): void {
    this.control(this.link, 'tap', () => this.onLoadView());
    this.control(this.rightButton, 'tap', () => this.onServerInfoRightBtnTap());
    this.control(this.leftButton, 'tap', () => this.onServerInfoLeftBtnTap());
    this.control(this.sendLogButton, 'tap', () => offerToSendLog());
    for (const field of [this.name, this.host, this.supportMail]) {
      this.control(field, 'blur', (it) => {
        it.value = it.value.trim();
      });
    }
    this.control(this.port, 'change', (field, value) => {
      // An emptied field gives null and is left alone; 8080.7 becomes 8080.
      if (value !== null && !Number.isInteger(value)) field.setSilently(Math.floor(value));
    });
  }

  protected onLoadView(): void {
    this.state = STATE.VIEW;
    const stored = (key: LocalKey) => localValues.get(key) ?? '';
    // Only 'http', in whatever case, counts as insecure. A protocol that is missing or unknown is
    // taken as https and stored as such.
    const isSecure = stored('serverprotocol').toLowerCase() !== 'http';
    if (isSecure) localValues.set('serverprotocol', 'https');
    // While a `urlscheme` is stored, a missing support address stays empty instead of getting the
    // default.
    if (!stored('supportemail') && !stored('urlscheme')) {
      localValues.set('supportemail', Globals.Internal.DEFAULT_SUPPORT_EMAIL);
    }
    // A missing port is passed as null, because `Number('')` would show it as 0.
    this.#show({
      serverName: stored('servername'),
      serverHost: stored('serverhost'),
      serverPort: stored('serverport') ? Number(stored('serverport')) : null,
      serverSecureProtocol: isSecure,
      supportMail: stored('supportemail'),
    });
    const { version, gitCommitId } = Version.appInfo;
    const build = this.build();
    if (build) build.value = `${version} (${gitCommitId})`;
    this.mainPane()!.activate(this.pane(), this.transition);
  }

  /** Makes the card one to read or one to change. */
  protected onSetupButtonsFieldsForState(): void {
    const isEdited = this.state === STATE.EDIT;
    const hints = [
      [this.name, 'ServerNameHint'],
      [this.host, 'ServerHostHint'],
      [this.port, 'ServerPortHint'],
      [this.supportMail, 'SupportMailHint'],
    ] as const;
    for (const [field, hint] of hints) {
      field()!.disabled = !isEdited;
      field()!.placeholder = isEdited ? text(hint) : '';
    }
    this.secureProtocol()!.disabled = !isEdited;
    this.diagnostics()!.hidden = isEdited;
    const application = this.application();
    if (application) application.hidden = isEdited;
    this.rightButton()!.text = text(isEdited ? 'ButtonDone' : 'ButtonEdit');
    this.leftButton()!.text = text(isEdited ? 'Cancel' : 'ButtonBack');
    this.leftButton()!.iconCls = isEdited ? '' : 'kep-icon-chevron-left';
  }

  protected onServerInfoRightBtnTap(): void {
    if (this.state === STATE.EDIT) {
      this.#finish();
      return;
    }
    // Taken from the fields before they open for input, so it holds what the crew saw and not what
    // `localValues` says.
    this.#backup = this.#read();
    this.#enter(STATE.EDIT);
  }

  protected onServerInfoLeftBtnTap(): void {
    if (this.state === STATE.EDIT) {
      // Typing alone stores nothing, so putting the fields back is enough to undo an edit.
      this.#show(this.#backup!);
      this.#enter(STATE.VIEW);
    } else if (localValues.get('newUrl') === 'true') {
      // The next start removes all that the last server left.
      showMask('screen', { text: '' });
      // Firing waits for a painted frame, so that the mask is on screen before the work of logging
      // off can hold up drawing.
      paintedFrame().then(() => Login.fire('loggedOff'));
    } else {
      const { transition } = this;
      // The way back runs to the right. The copy leaves the `transition` field as it is, and
      // without one the cards change with none.
      this.mainPane()!.activate(
        this.mainPane()!.down('#loginpane'),
        transition && { ...transition, direction: 'right' },
      );
    }
  }

  /**
   * Both early returns leave the card in EDIT with what was typed, and store nothing. A port of 0
   * is refused like an empty one.
   */
  async #finish(): Promise<void> {
    const info = this.#read();
    const { serverHost, serverPort } = this.#backup!;
    if (!info.serverHost || !info.serverPort) {
      showAlert(text('ErrorHeader'), text('NoServerInfoEntered'));
      return;
    }
    // Only host and port make another server: going from port 443 to 8443 does, a new name,
    // protocol or support address doesn't.
    const isOther = info.serverHost !== serverHost || info.serverPort !== serverPort;
    // Whoever puts a mistyped address right keeps what is on the device.
    if (getSession()?.data.ServerPath.endsWith(`://${info.serverHost}:${info.serverPort}`)) {
      // The session already belongs to the typed address, so a 'true' from an earlier edit is
      // taken back and leaving the card logs nobody off.
      localValues.set('newUrl', 'false');
    } else if (isOther && getStore('ConfigStore').getAllCount()) {
      // The question comes only if `ConfigStore` has records. It must come before `#save`, as any
      // answer but 'yes' has to leave the stored address alone.
      const header = text('ConfirmSwitchingToServerHeader');
      if ((await askYesNo(header, text('ConfirmSwitchingToServer'))) !== 'yes') return;
      localValues.set('newUrl', 'true');
    }
    this.#save(info);
    this.#enter(STATE.VIEW);
  }

  #save(info: ServerInfo): void {
    // Without a name the host serves as one, and the field gets it too, so that the card shows
    // what is stored.
    const serverName = info.serverName || info.serverHost;
    this.name()!.value = serverName;
    localValues.set('servername', serverName);
    localValues.set('serverhost', info.serverHost);
    // `#finish` has already refused null, so the text 'null' can't end up here.
    localValues.set('serverport', String(info.serverPort));
    localValues.set('serverprotocol', info.serverSecureProtocol ? 'https' : 'http');
    localValues.set('supportemail', info.supportMail);
    // What was typed takes the place of the link that set the server.
    for (const key of ['urlscheme', 'urlschemeOld'] as const) localValues.remove(key);
  }

  #enter(state: State): void {
    // The state has to change first, because the method called next reads it.
    this.state = state;
    this.onSetupButtonsFieldsForState();
  }

  #read(): ServerInfo {
    return {
      serverName: this.name()!.value.trim(),
      serverHost: this.host()!.value.trim(),
      serverPort: this.port()!.value,
      serverSecureProtocol: this.secureProtocol()!.value,
      supportMail: this.supportMail()!.value.trim(),
    };
  }

  /**
   * Counterpart of `#read`: both cover the same five fields, so a new one belongs in both, or
   * cancelling would lose it.
   */
  #show(info: ServerInfo): void {
    this.name()!.value = info.serverName;
    this.host()!.value = info.serverHost;
    this.port()!.value = info.serverPort;
    this.secureProtocol()!.value = info.serverSecureProtocol;
    this.supportMail()!.value = info.supportMail;
  }
}
