import { getHost, getPort, getProtocol } from 'Morlan/mobile/common/utilities/address';

/**
 * The address that a stored message goes to. If it is on the present server, it takes the protocol that is set now;
 * the crew may have switched it since.
 */
export function currentAddress(url: string): string {
  const [, host, rest] = /^https?:\/\/([^/]*)(.*)$/s.exec(url) ?? [];
  return host === `${getHost()}:${getPort()}` ? `${getProtocol()}://${host}${rest}` : url;
}
