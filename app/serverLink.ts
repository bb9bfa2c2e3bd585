import { getParam } from 'Morlan/mobile/common/utilities/getParam';

/** A link that sets the server: in place of typing it, the crew opens what the administrator sent. */
export interface ServerLink {
  url: string;
  host: string;
  port: string;
  protocol: string;
  /** Another host or port than before: all data on the device belongs to the old server. */
  changesServer: boolean;
}

const LONGEST_SERVER_NAME = 30;

export function isServerLink(url: string): boolean {
  return url.indexOf('?') > 0 && url.indexOf('host=') > 0;
}

/** Reads a server link against what is stored. None when it names no usable server or was taken before. */
export function readServerLink(url: string): ServerLink | undefined {
  const previous = localStorage.getItem('urlschemeOld');
  if (url === previous) return undefined;

  const host = getParam(url, 'host');
  const port = getParam(url, 'port') ?? '';
  const given = getParam(url, 'protocol')?.toLowerCase();
  if (!host || (given && given !== 'http' && given !== 'https')) return undefined;

  const knownHost = getParam(previous, 'host') || localStorage.getItem('serverhost');
  const knownPort = getParam(previous, 'port') || localStorage.getItem('serverport');
  const changesServer = host !== knownHost || port !== knownPort;
  const kept = changesServer ? null : localStorage.getItem('serverprotocol');
  return { url, host, port, protocol: given || kept || 'http', changesServer };
}

/** Makes the link's server the one that the next sign-in uses. */
export function storeServerLink({ url, host, port, protocol, changesServer }: ServerLink): void {
  localStorage.setItem('urlscheme', url);
  localStorage.setItem('urlschemeOld', url);
  const name = decode(getParam(url, 'servername')).slice(0, LONGEST_SERVER_NAME);
  if (name) localStorage.setItem('servername', name);
  const supportEmail = getParam(url, 'supportemail');
  if (supportEmail) localStorage.setItem('supportemail', supportEmail);
  localStorage.setItem('serverprotocol', protocol);
  if (changesServer) {
    localStorage.setItem('serverhost', host);
    localStorage.setItem('serverport', port);
    localStorage.setItem('newUrl', 'true');
  } else if (localStorage.getItem('newUrl') !== 'true') {
    localStorage.setItem('newUrl', 'false');
  }
}

/** A malformed name is taken as it stands. */
function decode(text = ''): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
