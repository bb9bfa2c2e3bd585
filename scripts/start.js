import { installPackages, ROOT } from './setup.js';

installPackages();
const { build } = await import('vite');
const { serve } = await import('./serve.js');

const { HOST: host, PORT: port = 8080 } = process.env;
await build({ root: ROOT, logLevel: 'warn' });
try {
  const { address } = await serve({ host, port: Number(port) });
  console.log(`Oxvale Trekwell runs at ${address}`);
  console.log('Sign in as crew1 with the password crew1. Ctrl+C stops it.');
} catch (failure) {
  console.error(`${failure}. Another port can be set, as in PORT=8081 npm start.`);
  process.exitCode = 1;
}
