import type { IncomingMessage } from 'node:http';
import type { Plugin, PreviewServer, ViteDevServer } from 'vite';
import { BackOffice } from './BackOffice.ts';

const COOKIE = /(?:^|; )backoffice=([^;]*)/;

/** Finds the back office that serves a request: one for all, or one for each name that the header `backoffice` has, or the cookie. */
function officeFinder(byName: boolean) {
  const offices = new Map<string | undefined, BackOffice>();
  return ({ headers }: IncomingMessage): BackOffice => {
    const name = byName ? (headers.backoffice?.toString() ?? COOKIE.exec(headers.cookie ?? '')?.[1]) : undefined;
    const office = offices.get(name) ?? new BackOffice();
    offices.set(name, office);
    return office;
  };
}

/** Serves a back office beside the client, in development, preview and browser tests alike. */
export function backOffice({ byName = false } = {}): Plugin {
  const serve = ({ middlewares, httpServer }: ViteDevServer | PreviewServer) => {
    const officeOf = officeFinder(byName);
    middlewares.use((request, response, next) => officeOf(request).handle(request, response, next));
    httpServer?.on('upgrade', (request, stream, head) => officeOf(request).upgrade(request, stream, head));
  };
  return {
    name: 'back-office',
    // Vite would answer the preflights of other origins before the back office sees them.
    config: () => ({ server: { cors: false }, preview: { cors: false } }),
    configureServer: serve,
    configurePreviewServer: serve,
  };
}
