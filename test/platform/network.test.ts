/*
 * Takes the network away and brings it back through the debugging protocol, and checks that the
 * listeners hear of it and the state fits.
 */
import { network } from 'platform/Network';
import { expect, test } from 'vitest';
import { browser } from './browser';

test('tells when the network goes and returns', async () => {
  const noticed = (listen: typeof network.onOnline) => new Promise<void>((resolve) => listen(resolve));
  const state = { latency: 0, downloadThroughput: -1, uploadThroughput: -1 };
  // Both listen before the first change, as an event without a listener is lost.
  const offline = noticed(network.onOffline);
  const online = noticed(network.onOnline);
  await browser('Network.overrideNetworkState', { ...state, offline: true });
  await offline;
  expect([network.online, network.type]).toEqual([false, 'none']);
  await browser('Network.overrideNetworkState', { ...state, offline: false });
  await online;
  expect([network.online, network.type]).toEqual([true, 'unknown']);
});
