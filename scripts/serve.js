import { createServer, preview } from 'vite';
import { ROOT } from './setup.js';

/** @param {import('vite').PreviewServer | import('vite').ViteDevServer} server */
function running(server) {
  const addresses = server.resolvedUrls;
  const address = addresses?.local[0] ?? addresses?.network[0] ?? '';
  const { hostname, port, protocol } = new URL(address);
  const names = { host: hostname, port: port || '80', protocol: protocol.slice(0, -1), servername: 'Tarnbridge' };
  return {
    address,
    /** Opens the client and tells it its server, as the link does that an administrator sends to the crews. */
    link: `${address}?${new URLSearchParams(names)}`,
    close: () => server.close(),
  };
}

/**
 * Serves a built client and the embedded back office on one origin. Without a `host`, this machine alone
 * reaches it; without a `port`, it takes a free one.
 *
 * @param {{ host?: string, port?: number, folder?: string }} [options]
 */
export async function serve({ host, port = 0, folder = 'dist' } = {}) {
  const server = await preview({
    root: ROOT,
    logLevel: 'error',
    build: { outDir: folder },
    preview: { host: host ?? 'localhost', port, strictPort: true, allowedHosts: host ? true : [] },
  });
  return running(server);
}

/** Serves the sources as they are, with the pages that only developers see. */
export async function serveSources() {
  const server = await createServer({ root: ROOT, logLevel: 'error', server: { hmr: false, watch: null } });
  return running(await server.listen());
}

/**
 * Has the server for development print the link, too: a client that knows no server lets nobody sign in.
 *
 * @type {import('vite').Plugin}
 */
export const printLink = {
  name: 'print-link',
  configureServer(server) {
    server.printUrls = () => console.log(`Open ${running(server).link}`);
  },
};
