/*
 * Checks the port setting, then that the port can be bound, and only then installs, builds and
 * serves. Packages are installed before vite and the server module are imported, which is why
 * those two are loaded inside the function. A failed check leaves exit code 1 and builds nothing.
 */
import { createServer } from 'node:net';
import { installPackages, ROOT } from './setup.js';

const host = process.env.HOST || undefined;
const port = Number(process.env.PORT || 8080);

/** Whoever holds the port may be serving the very files that a build replaces. */
function portIsFree() {
  return new Promise((resolve) => {
    const probe = createServer().once('error', () => resolve(false));
    probe.listen(port, host ?? 'localhost', () => probe.close(() => resolve(true)));
  });
}

async function start() {
  installPackages();
  const { build } = await import('vite');
  const { serve } = await import('./serve.js');
  await build({ root: ROOT, logLevel: 'warn' });
  const { link } = await serve({ host, port });
  console.log(`Oxvale Trekwell runs. Open ${link}`);
  console.log('User name crew1, password crew1. Ctrl+C stops it.');
}

// NaN fails both comparisons, so PORT=abc is turned down here, as are 0 and 70000.
if (!(port > 0 && port < 65536)) {
  console.error('PORT must be a number up to 65535.');
  process.exitCode = 1;
} else if (!(await portIsFree())) {
  console.error(`Port ${port} can't be had. Another one can be set, as in PORT=8081 npm start.`);
  process.exitCode = 1;
} else await start();
