/// <reference lib="webworker" />

declare const self: ServiceWorkerGlobalScope;

/** Put in by the build: the path of every file that is served with this version, and its digest. */
declare const __FILES__: Record<string, string>;

/** The client's own files lie at the root and in these folders. All other paths are the server's. */
const OWN_PATH = /^\/((assets|data)\/.*|[^/]*)$/;

/** Here the server searches orders. It knows its users by a cookie. */
const SEARCH_PATH = /^\/viewport\//;

/**
 * Each version has a cache of its own, whole or not at all. The start page comes last: a cache that has it
 * is complete. There the version waits until the start script removes those before it.
 */
async function download(): Promise<void> {
  await removeParts();
  const cache = await caches.open(`client ${Date.now()}`);
  const { '/': startPage, ...parts } = __FILES__;
  const request = (path: string, integrity = '') => new Request(path, { integrity, cache: 'no-cache' });
  await cache.addAll(Object.entries(parts).map(([path, integrity]) => request(path, integrity)));
  await cache.add(request('/', startPage));
}

/**
 * Removes what downloads have left that broke off: it would be searched before later versions. The browser installs one
 * version at a time, so no other download is under way.
 */
async function removeParts(): Promise<void> {
  for (const cacheName of await caches.keys()) {
    if (!(await caches.match('/', { cacheName }))) await caches.delete(cacheName);
  }
}

/** The oldest version is the one that runs, and the first that is searched. */
async function answer(request: Request, path: string): Promise<Response> {
  return (await caches.match(path)) ?? fetch(request);
}

/**
 * When a page has sent cookies and is refused, the browser keeps the answer to itself and asks for a password. It doesn't
 * where a worker has asked.
 */
async function ask(request: Request): Promise<Response> {
  const { url, method, headers, signal } = request;
  const body = await request.text();
  return fetch(url, { method, headers, body, signal, credentials: 'include', cache: 'no-store' });
}

/** New in browsers. */
interface InstallEvent extends ExtendableEvent {
  addRoutes?(rule: { condition: { urlPattern: string }; source: 'network' }): Promise<void>;
}

self.addEventListener('install', (event: InstallEvent) => {
  // Where the browser can, it doesn't ask here about what is the server's, which takes longer than some answers.
  for (const urlPattern of ['/ZVWeb/*', '/map/*']) event.addRoutes?.({ condition: { urlPattern }, source: 'network' });
  event.waitUntil(download());
});

self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

self.addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url);
  if (event.request.method === 'GET' && origin === location.origin && OWN_PATH.test(pathname)) {
    event.respondWith(answer(event.request, pathname));
  } else if (event.request.method === 'POST' && SEARCH_PATH.test(pathname)) {
    event.respondWith(ask(event.request));
  }
});

export {};
