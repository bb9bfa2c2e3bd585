import { log } from 'platform/log';

const HOUR = 3_600_000;

/** Every window that runs the client holds this lock, all of them together. */
const LOCK = 'client';

/** The versions of the client on this device, the running one first. */
async function versions(): Promise<string[]> {
  const names = await caches.keys();
  const startPages = await Promise.all(names.map((cacheName) => caches.match('/', { cacheName })));
  return names.filter((_, index) => startPages[index]);
}

/** Removes the versions before the newest, unless another window runs the client. Says whether it did. */
async function newerVersionTookOver(): Promise<boolean> {
  const outdated = (await versions()).slice(0, -1);
  if (!outdated.length) return false;
  return navigator.locks.request(LOCK, { ifAvailable: true }, async (alone) => {
    if (alone) await Promise.all(outdated.map((name) => caches.delete(name)));
    return !!alone;
  });
}

/** From now on no other window replaces the version, as long as this one is open. */
function holdVersion(): Promise<void> {
  return new Promise((held) => {
    navigator.locks.request(LOCK, { mode: 'shared' }, () => {
      held();
      return new Promise(() => {});
    });
  });
}

/** Whether another window replaced this page's version while the page was on its way. */
async function wasReplaced(): Promise<boolean> {
  const fromCache = navigator.serviceWorker.controller && (await caches.match('/'));
  return !!fromCache && !(await caches.match(import.meta.url));
}

async function mustLoadAnew(): Promise<boolean> {
  try {
    if (await newerVersionTookOver()) return true;
    await holdVersion();
    return await wasReplaced();
  } catch (failure) {
    log('WARN', `The client starts without looking for a newer version: ${failure}`);
    return false;
  }
}

/** Newer versions are downloaded while the client runs, and wait for its next start. */
async function downloadNewerVersions(): Promise<void> {
  try {
    const registration = await navigator.serviceWorker.register('/serviceworker.js');
    setInterval(() => registration.update().catch(() => {}), HOUR);
  } catch (failure) {
    log('WARN', `The client can't start off-line: ${failure}`);
  }
}

// Development has no service worker, and neither has a page that came unencrypted from another machine.
const startsOffline = import.meta.env.PROD && !!navigator.serviceWorker;

if (startsOffline && (await mustLoadAnew())) {
  location.reload();
} else {
  const { startApplication } = await import('Mobile/application');
  await startApplication();
  if (startsOffline) await downloadNewerVersions();
}
