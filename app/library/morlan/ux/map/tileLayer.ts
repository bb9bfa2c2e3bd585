import { settings } from 'data/settings';
import { TileLayer } from 'leaflet';

/** Makes the layer that a deployment calls by this name. */
export function tileLayer(provider: string): TileLayer {
  const server = settings.tileServers[provider];
  if (!server) throw new Error(`No such provider (${provider})`);
  return new TileLayer(`${fullAddress(server)}/{z}/{x}/{y}.png`);
}

/** Joined as text: `URL` encodes the braces. */
const fullAddress = (address: string) => (address.startsWith('/') ? location.origin + address : address);
