/*
 * Checks that a network object handed over in nativeShell before the client starts is the very one
 * that the client then uses.
 */
import { expect, test } from 'vitest';
import { openClient } from '../support/openClient';

test('a native shell puts its own facilities in place of the browser’s', async () => {
  const network = { online: true, type: 'wifi', onOnline: () => () => {}, onOffline: () => () => {} };
  const { window, close } = await openClient('platform', {
    prepare: (window) => {
      window.nativeShell = { Network: network };
    },
  });
  expect(window.client.network).toBe(network);
  close();
});
