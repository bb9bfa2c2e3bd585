import { Globals } from 'Morlan/mobile/common/Globals';
import { type RequestOptions, request, type ServerResponse } from './request';

/** Asks a service of the map provider, who knows the deployment by its key. */
export function askMapProvider(
  address: string,
  question: Record<string, string>,
  options: RequestOptions,
): Promise<ServerResponse> {
  const query = new URLSearchParams({ key: Globals.Internal.MAP_PROVIDER_KEY, ...question });
  return request('GET', `${address}?${query}`, options);
}
