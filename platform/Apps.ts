import { device } from './Device';
import { files } from './Files';
import { facility } from './facility';
import { log } from './log';
import { type Listen, Signal } from './Signal';

export interface LogMail {
  /** Recipient; may be empty. */
  to: string;
  subject: string;
  /** Lines end in a line feed. */
  body: string;
  /** Tells the user where the log file is: its place follows the text. */
  note: string;
  /** Path of the log file. */
  log: string;
}

export interface AppsFacility {
  /** The link that the client was opened with. */
  readonly launchLink: string;
  /** A link that the running client was opened with. */
  readonly onLink: Listen<[link: string]>;
  /**
   * Opens a web page in the system's browser, any other link in the app that is there for it. False: it didn't open.
   * Where Android knows the package, no other app gets the link. To be called soon after a tap.
   */
  openLink(link: string, packageId?: string): Promise<boolean>;
  /** Is there an app for the link? Android finds it by the id of its package. */
  isAvailable(link: string, packageId: string): Promise<boolean>;
  /**
   * Opens a file of the data folder in another app, or beside the client, under a name that can differ from that of the
   * file. To be called soon after a tap. Rejected when nothing opens.
   */
  openFile(path: string, name?: string): Promise<void>;
  /** Where driving directions come from: a link with `{latitude}` and `{longitude}` in it. */
  directionsLink: string;
  showDirections(latitude: number, longitude: number): Promise<boolean>;
  /** Opens a mail for the user to send, with the log file at hand to attach. */
  mailLog(mail: LogMail): Promise<void>;
}

declare global {
  interface Window {
    /** Gives an installed client the addresses that it is opened with. */
    readonly launchQueue?: { setConsumer(consumer: (launch: { targetURL?: string | null }) => void): void };
  }
}

/** The browser follows these itself, in place of the client, or not at all. */
const NO_APP = /^(about|blob|data|file|javascript|wss?):$/;

/** How long another tab or the download may take to read a file. */
const HANDOVER = 60_000;

class BrowserApps implements AppsFacility {
  readonly #link = new Signal<[link: string]>('Apps.onLink', () => this.#watchLaunches());
  /** Its link is taken out of the page's address later. */
  readonly #startAddress = location.href;

  readonly launchLink = linkOf(this.#startAddress);
  readonly onLink = this.#link.listen;

  directionsLink = 'geo:{latitude},{longitude}?q={latitude},{longitude}';

  async openLink(link: string, packageId?: string): Promise<boolean> {
    const protocol = URL.parse(link)?.protocol;
    if (!protocol || NO_APP.test(protocol)) return false;
    if (packageId && device.system === 'Android') follow(intentOf(link, packageId));
    else follow(link, /^https?:$/.test(protocol) ? { target: '_blank' } : {});
    return true;
  }

  /** A browser doesn't tell. */
  async isAvailable(): Promise<boolean> {
    return true;
  }

  async openFile(path: string, name = nameOf(path)): Promise<void> {
    const isDocument = /\.pdf$/i.test(name);
    const file = new Blob([await files.readBytes(path)], { type: isDocument ? 'application/pdf' : '' });
    const isShown = isDocument && navigator.pdfViewerEnabled;
    // So long after a tap, the browser would block the window.
    if (isShown && !navigator.userActivation.isActive) throw new Error(`${name} opens only on a tap`);
    const address = addressOf(file);
    // For Safari, a tap is over as soon as a file has been read: it opens no window then, but still takes downloads.
    if (!isShown || !openApart(address)) follow(address, { download: name });
  }

  showDirections(latitude: number, longitude: number): Promise<boolean> {
    const link = this.directionsLink.replaceAll('{latitude}', `${latitude}`).replaceAll('{longitude}', `${longitude}`);
    return this.openLink(link);
  }

  /** The log file goes to the user's downloads. A mail without it is still worth sending. */
  async mailLog({ to, subject, body, note, log: path }: LogMail): Promise<void> {
    let text = body;
    try {
      follow(addressOf(new Blob([await files.readBytes(path)])), { download: nameOf(path) });
      // The link of the mail would take the place of a download that has only just begun in Safari.
      await new Promise((done) => setTimeout(done, 100));
      text += `\n${note}${nameOf(path)}`;
    } catch (failure) {
      log('WARN', `Log file not attached: ${failure}`);
    }
    const lines = encodeURIComponent(text.replaceAll('\n', '\r\n'));
    const recipient = encodeURIComponent(to).replace('%40', '@');
    follow(`mailto:${recipient}?subject=${encodeURIComponent(subject)}&body=${lines}`);
  }

  #watchLaunches(): void {
    let opening = this.#startAddress;
    window.launchQueue?.setConsumer(({ targetURL }) => {
      // The first launch can be the one that opened this page.
      if (targetURL && targetURL !== opening) this.#link.fire(linkOf(targetURL));
      opening = '';
    });
  }
}

/** Other applications open the client at addresses of its own, in place of a link of the client's own kind. */
function linkOf(address: string): string {
  const { origin, pathname, search } = new URL(address);
  const isRequest = /^\/(hostrequest|updateform)$/.test(pathname);
  return `${isRequest ? 'trekwell:/' : origin}${pathname}${search}`;
}

/** By any other link, a browser on Android opens whichever app claims its scheme. */
function intentOf(link: string, packageId: string): string {
  const [scheme = ''] = link.split(':', 1);
  return `intent${link.slice(scheme.length)}#Intent;scheme=${scheme};package=${packageId};end`;
}

function nameOf(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1);
}

/** Where another tab or the download finds the file. */
function addressOf(file: Blob): string {
  const address = URL.createObjectURL(file);
  setTimeout(() => URL.revokeObjectURL(address), HANDOVER);
  return address;
}

/**
 * Opens a window that can't reach the client, wherever its links lead. With `noopener`, a browser wouldn't tell whether
 * it has opened.
 */
function openApart(address: string): boolean {
  const opened = open(address);
  if (opened) opened.opener = null;
  return !!opened;
}

/** Goes where a tap on the link goes. The client itself stays. */
function follow(href: string, settings: Partial<HTMLAnchorElement> = {}): void {
  Object.assign(document.createElement('a'), { href, rel: 'noopener', ...settings }).click();
}

export const otherApps = facility('Apps', new BrowserApps());
