// Runs before any package is there, so it uses none.
import { execSync } from 'node:child_process';
import { copyFileSync, existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

/** @param {string} command */
function run(command) {
  console.log(`> ${command}`);
  execSync(command, { cwd: ROOT, stdio: 'inherit' });
}

/** Ends here on a Node.js that `engines` refuses: npm would leave out the packages that don't fit it, for good. */
function checkNode() {
  const { engines } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'));
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  const needed = [];
  for (const [, sign, first, second] of engines.node.matchAll(/(\^|>=)(\d+)\.(\d+)/g)) {
    if (major === Number(first) ? minor >= Number(second) : sign === '>=' && major > Number(first)) return;
    needed.push(sign === '^' ? `${first} from ${first}.${second} on` : `${first}.${second} or newer`);
  }
  console.error(`This needs Node.js ${needed.join(', or ')}. The one here is ${process.versions.node}.`);
  process.exit(1);
}

/** Installs the packages that the lock file names, unless that was done already. */
export function installPackages() {
  checkNode();
  const wanted = join(ROOT, 'package-lock.json');
  const installed = join(ROOT, 'node_modules/.installed.json');
  if (existsSync(installed) && readFileSync(installed).equals(readFileSync(wanted))) return;
  run('npm install --no-save --include=dev --no-audit --no-fund');
  copyFileSync(wanted, installed);
}

/** The Chromium that `CHROMIUM` names, or one on the PATH. Without either, Playwright takes its own. */
export function findChromium() {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const candidates = folders.flatMap((folder) => ['chromium', 'google-chrome'].map((name) => join(folder, name)));
  return process.env.CHROMIUM ?? candidates.find((path) => existsSync(path));
}

/** Installs a Chromium where there is none: the system's, or else Playwright's. */
export async function installChromium() {
  if (findChromium()) return;
  const { chromium } = await import('playwright');
  if (existsSync(chromium.executablePath())) return;
  try {
    run('apt-get update && apt-get install -y --no-install-recommends chromium');
  } catch {
    console.log("The system's packages can't be had.");
  }
  if (!findChromium()) run('npx playwright install chromium');
}
