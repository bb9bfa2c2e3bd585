import { localValues } from 'Morlan/mobile/common/localValues';
import { getParam } from 'Morlan/mobile/common/utilities/getParam';

/** A link that sets the server: in place of typing it, the crew opens what the administrator sent. */
export interface ServerLink {
  url: string;
  host: string;
  port: string;
  protocol: string;
  /** Another host or port than before: all data on the device belongs to the old server. */
  changesServer: boolean;
  /** Where the log is to be mailed to, if that changes; else empty. */
  supportEmail: string;
  /** All that would be new, by the keys of its labels. Signs that could hide or turn others stand there as codes. */
  news: Readonly<Record<string, string>>;
}

const LONGEST_SERVER_NAME = 30;

/** No host or mail address is longer. One that was could fill the screen, and hide what it is. */
const LONGEST_ADDRESS = 254;

/** Reads a server link against what is stored. None when it names no usable server or was taken before. */
export function readServerLink(url: string): ServerLink | undefined {
  const previous = localValues.get('urlschemeOld');
  if (url === previous) return undefined;

  const host = getParam(url, 'host');
  const port = getParam(url, 'port') ?? '';
  const given = getParam(url, 'protocol')?.toLowerCase();
  if (!host || (given && given !== 'http' && given !== 'https')) return undefined;
  // With an `@` or a slash in host or port, requests would go to another server than the one that is named.
  const server = URL.parse(`https://${host}:${port}`);
  if (!server || server.href !== `${server.origin}/`) return undefined;

  const knownHost = getParam(previous, 'host') || localValues.get('serverhost');
  const knownPort = getParam(previous, 'port') || localValues.get('serverport');
  const changesServer = host !== knownHost || port !== knownPort;
  const givenEmail = decode(getParam(url, 'supportemail'));
  const supportEmail = givenEmail === localValues.get('supportemail') ? '' : givenEmail;
  const news = {
    ...(changesServer && { ServerHost: server.hostname }),
    ...(changesServer && port && { ServerPort: port }),
    ...(supportEmail && { SupportMail: encodeURI(supportEmail) }),
  };
  if (Object.values(news).some(({ length }) => length > LONGEST_ADDRESS)) return undefined;
  return { url, host, port, protocol: protocolFor(url, given, changesServer), changesServer, supportEmail, news };
}

function protocolFor(url: string, given: string | undefined, changesServer: boolean): string {
  // Browsers let a page that came by https ask servers by https alone.
  if (url.startsWith('https:')) return 'https';
  return given || (!changesServer && localValues.get('serverprotocol')) || 'http';
}

/** Makes the link's server the one that the next sign-in uses. */
export function storeServerLink({ url, host, port, protocol, changesServer, supportEmail }: ServerLink): void {
  localValues.set('urlscheme', url);
  localValues.set('urlschemeOld', url);
  const name = decode(getParam(url, 'servername')).slice(0, LONGEST_SERVER_NAME);
  if (name) localValues.set('servername', name);
  if (supportEmail) localValues.set('supportemail', supportEmail);
  localValues.set('serverprotocol', protocol);
  if (changesServer) {
    localValues.set('serverhost', host);
    localValues.set('serverport', port);
    localValues.set('newUrl', 'true');
  } else if (localValues.get('newUrl') !== 'true') {
    localValues.set('newUrl', 'false');
  }
}

/** A malformed text is taken as it stands. */
function decode(text = ''): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
