import { Logger } from 'Morlan/mobile/common/Logger';

const HOUR = 3_600_000;

/** Development has no service worker, and so only the one version that the server has. */
const keepsVersions = import.meta.env.PROD && !!navigator.serviceWorker;

/** The versions of the client on this device, the oldest first. */
async function versions(): Promise<string[]> {
  const names = await caches.keys();
  const startPages = await Promise.all(names.map((cacheName) => caches.match('/', { cacheName })));
  return names.filter((_, index) => startPages[index]);
}

/** Whether another window replaced this page's version while the page was on its way. */
async function wasReplaced(): Promise<boolean> {
  const fromCache = navigator.serviceWorker.controller && (await caches.match('/'));
  return !!fromCache && !(await caches.match(import.meta.url));
}

/**
 * Lets the newest version on the device take the place of those before it. Gives whether the page must be loaded anew
 * for that. Only the one window that runs the client may ask.
 */
export async function newerVersionTookOver(): Promise<boolean> {
  if (!keepsVersions) return false;
  try {
    const outdated = (await versions()).slice(0, -1);
    await Promise.all(outdated.map((name) => caches.delete(name)));
    return outdated.length > 0 || (await wasReplaced());
  } catch (failure) {
    Logger.warn(`The client starts without looking for a newer version: ${failure}`);
    return false;
  }
}

/** Newer versions are downloaded while the client runs, and wait for its next start. */
export async function downloadNewerVersions(): Promise<void> {
  if (!keepsVersions) return;
  try {
    const registration = await navigator.serviceWorker.register('/serviceworker.js');
    setInterval(() => registration.update().catch(() => {}), HOUR);
  } catch (failure) {
    Logger.warn(`The client can't start off-line: ${failure}`);
  }
}
