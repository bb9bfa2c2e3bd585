import type { Plugin, PreviewServer, ViteDevServer } from 'vite';
import { BackOffice } from './BackOffice.ts';

/** Serves a back office beside the client, in development, preview and browser tests alike. */
export function backOffice(): Plugin {
  const serve = ({ middlewares, httpServer }: ViteDevServer | PreviewServer) => {
    const office = new BackOffice();
    middlewares.use(office.handle);
    httpServer?.on('upgrade', office.upgrade);
  };
  return {
    name: 'back-office',
    // Vite would answer the preflights of other origins before the back office sees them.
    config: () => ({ server: { cors: false }, preview: { cors: false } }),
    configureServer: serve,
    configurePreviewServer: serve,
  };
}
