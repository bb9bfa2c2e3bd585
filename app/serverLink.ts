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
}

const LONGEST_SERVER_NAME = 30;

/** Reads a server link against what is stored. None when it names no usable server or was taken before. */
export function readServerLink(url: string): ServerLink | undefined {
  const previous = localValues.get('urlschemeOld');
  if (url === previous) return undefined;

  const host = getParam(url, 'host');
  const port = getParam(url, 'port') ?? '';
  const given = getParam(url, 'protocol')?.toLowerCase();
  if (!host || (given && given !== 'http' && given !== 'https')) return undefined;

  const knownHost = getParam(previous, 'host') || localValues.get('serverhost');
  const knownPort = getParam(previous, 'port') || localValues.get('serverport');
  const changesServer = host !== knownHost || port !== knownPort;
  return { url, host, port, protocol: given || usualProtocol(url, changesServer), changesServer };
}

function usualProtocol(url: string, changesServer: boolean): string {
  // Browsers let a page that came by https ask servers by https alone.
  if (url.startsWith('https:')) return 'https';
  return (!changesServer && localValues.get('serverprotocol')) || 'http';
}

/** Makes the link's server the one that the next sign-in uses. */
export function storeServerLink({ url, host, port, protocol, changesServer }: ServerLink): void {
  localValues.set('urlscheme', url);
  localValues.set('urlschemeOld', url);
  const name = decode(getParam(url, 'servername')).slice(0, LONGEST_SERVER_NAME);
  if (name) localValues.set('servername', name);
  const supportEmail = decode(getParam(url, 'supportemail'));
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
