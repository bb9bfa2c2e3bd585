/*
 * Opens About on a phone and a tablet with the network switched off, and compares the names and
 * licence texts listed there with work known to be in the client.
 */
import { expect } from 'vitest';
import { DEVICES, openAbout, tap } from '../../scripts/browser.js';
import { begin } from './support/begin.ts';
import { test } from './support/client.ts';

for (const device of ['phone', 'tablet'] as const) {
  test(`on a ${device} without a network, About names whose work the client contains, drawings, workers and WebAssembly included`, async ({
    open,
    server,
  }) => {
    const page = await open(DEVICES[device]);
    await begin(page, server.address);
    await page.context().setOffline(true);
    await openAbout(page);
    const about = page.getByRole('dialog', { name: 'About' });
    const names = await about.getByRole('heading', { level: 2 }).allTextContents();
    const expected = ['@jitl/quickjs-wasmfile-release-sync', '@tabler/icons', 'idb', 'leaflet', 'utif2', 'zxing-wasm'];
    // Further names may be there too, but a build tool such as vite must not.
    expect(names).toEqual(expect.arrayContaining(expected));
    expect(names).not.toContain('vite');
    const licences = about.locator('section p');
    expect(await licences.filter({ hasText: /copyright/i }).count()).toBe(names.length);
    await licences.filter({ hasText: 'Jake Archibald <jaffathecake@gmail.com>' }).waitFor();
    await tap(page, 'Close');
    await about.waitFor({ state: 'hidden' });
  });
}
