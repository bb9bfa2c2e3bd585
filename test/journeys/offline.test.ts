/*
 * Visits the client once, closes the server, and then checks that two start addresses still open
 * and that the files in dist can still be fetched from the page.
 */
import { readdirSync } from 'node:fs';
import { expect } from 'vitest';
import { test } from './support/client.ts';

test('after one visit the client starts with the network cut, all its parts included', async ({ phone, server }) => {
  await phone.goto('/');
  // Resolves once a service worker is active; closing the server earlier could leave the page
  // without one.
  await phone.evaluate(() => navigator.serviceWorker.ready);
  await server.close();

  for (const address of ['/?deviceType=Phone&host=a.example', '/hostrequest?formid=1']) {
    await phone.goto(address);
    await phone.locator('#tovFrame').waitFor({ state: 'hidden' });
  }

  const reaches = (path: string) =>
    fetch(path).then(
      (answer) => answer.ok,
      () => false,
    );
  const files = readdirSync('dist', { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  for (const { name, parentPath } of files) {
    // A file app.js in dist/assets becomes /assets/app.js.
    const path = `${parentPath.replaceAll('\\', '/').slice('dist'.length)}/${name}`;
    if (name !== 'serviceworker.js') expect(await phone.evaluate(reaches, path), path).toBe(true);
  }
  // A path that must fail shows that the server is really gone.
  expect(await phone.evaluate(reaches, '/ZVWeb/Mobile/production/data/MapProperties.json')).toBe(false);
});
