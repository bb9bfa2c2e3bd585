import { execFileSync } from 'node:child_process';
import { hash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { type BuildOptions, build, type Connect, type Plugin } from 'vite';
import { ROOT } from './setup.js';

const WORKER = 'serviceworker.js';
const APP_INFO = 'data/AppInfo.json';

/** Besides its own name the start page has these. By the last two, other applications hand something over. */
const START_ADDRESSES = ['/', '/hostrequest', '/updateform'];

/** Only the client's own scripts run. What it shows and whom it talks to is free. */
const SECURITY_POLICY = [
  "default-src 'self'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "style-src 'self'",
  "style-src-attr 'unsafe-inline'",
  'connect-src http: https: ws: wss: data: blob:',
  'img-src http: https: data: blob:',
  "object-src 'none'",
  "base-uri 'none'",
].join('; ');
const SECURITY_TAG = `<meta http-equiv="Content-Security-Policy" content="${SECURITY_POLICY}" />`;

/** What browsers take from headers alone. */
const SECURITY_HEADERS = {
  // No other page shows the client in a frame, where taps would reach it unseen.
  'Content-Security-Policy': `${SECURITY_POLICY}; frame-ancestors 'none'`,
  // A page that opens the client can't lead its window elsewhere afterwards.
  'Cross-Origin-Opener-Policy': 'same-origin-allow-popups',
};

function commitId(): string {
  try {
    const git = ['--git-dir', join(ROOT, '.git'), 'rev-parse', 'HEAD'];
    return execFileSync('git', git, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).slice(0, 9);
  } catch {
    return '000000000';
  }
}

/** The build identity as the client reports it to the server. */
function appInfo(): string {
  const { version } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'));
  const data = {
    version: `${version}.0.0`,
    internalVersion: `${version}.0`,
    about: `Oxvale Trekwell ${version}`,
    gitCommitId: commitId(),
  };
  return JSON.stringify({ data }, null, 2);
}

/** Every file that is served with the client, and its digest. */
function digests(folder: string): Record<string, string> {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  const paths = files.map((file) => relative(folder, join(file.parentPath, file.name)).replaceAll(sep, '/'));
  const digest = (path: string) => `sha256-${hash('sha256', readFileSync(join(folder, path)), 'base64')}`;
  const startPage = digest('index.html');
  return Object.fromEntries([
    ...START_ADDRESSES.map((address) => [address, startPage]),
    ...paths.filter((path) => path !== WORKER).map((path) => [`/${path}`, digest(path)]),
  ]);
}

/** The service worker is a script of its own that knows what belongs to this version. */
async function buildWorker(folder: string, target: BuildOptions['target']): Promise<void> {
  await build({
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    define: { __FILES__: JSON.stringify(digests(folder)) },
    build: {
      outDir: folder,
      target,
      emptyOutDir: false,
      rolldownOptions: {
        input: join(ROOT, 'app', 'start', 'serviceworker.ts'),
        output: { format: 'iife', entryFileNames: WORKER },
      },
    },
  });
}

const openStartPage: Connect.NextHandleFunction = (request, _, next) => {
  if (START_ADDRESSES.includes(request.url!.split('?')[0]!)) request.url = '/index.html';
  next();
};

/** What makes the application's code an installable client: build identity, security policy, off-line start. */
export function client(): Plugin {
  return {
    name: 'client',
    config: () => ({
      appType: 'mpa',
      publicDir: 'resources/public',
      preview: { headers: SECURITY_HEADERS },
      // Vite finds the packages of pages by itself, but not those of workers, and would load the page anew.
      optimizeDeps: { include: ['utif2'] },
      // In a worker of another format, `utif2` doesn't find the package that unfolds compressed scans.
      worker: { format: 'es' },
      build: {
        modulePreload: { polyfill: false },
        rolldownOptions: {
          input: ['index.html'],
          // Log lines name classes, and controllers are found by theirs.
          output: { keepNames: true },
        },
      },
    }),
    configureServer({ middlewares }) {
      middlewares.use(openStartPage);
      middlewares.use(`/${APP_INFO}`, (_, response) => {
        response.setHeader('Content-Type', 'application/json').end(appInfo());
      });
    },
    configurePreviewServer: ({ middlewares }) => void middlewares.use(openStartPage),
    transformIndexHtml: {
      order: 'post',
      handler: (html, { server }) => (server ? html : html.replace('<head>', `<head>\n    ${SECURITY_TAG}`)),
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: APP_INFO, source: appInfo() });
    },
    writeBundle: {
      order: 'post',
      handler({ dir }) {
        return buildWorker(dir!, this.environment.config.build.target);
      },
    },
  };
}
