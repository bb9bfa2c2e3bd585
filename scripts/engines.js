import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { build } from 'vite';
import { serve } from './serve.js';
import { ROOT } from './setup.js';

/** @typedef {(command: keyof typeof COMMANDS, values?: object) => Promise<any>} Send */

/** What a browser is told, in the words of Firefox, and where the driver of WebKit hears it. */
const COMMANDS = {
  NewSession: '',
  SetWindowRect: '/window/rect',
  Navigate: '/url',
  ExecuteScript: '/execute/sync',
  PerformActions: '/actions',
  TakeScreenshot: '/screenshot',
};

/** What the crew taps. */
const TARGETS = 'button, input, [role=combobox], [role=row], [role=switch], [role=tab], .ui-wheel > *';

const ORDER = '4170002';

/**
 * Runs before each worker of the client. WebKitGTK has the call by which they write files in name only. Its stand-in
 * here writes later than they believe, so their answer waits for it.
 */
const FILE_ACCESS = `if (navigator.userAgent.includes('AppleWebKit')) {
  let written;
  const answer = self.postMessage.bind(self);
  self.postMessage = async (message) => answer(message, await written);
  FileSystemFileHandle.prototype.createSyncAccessHandle = async function () {
    const stream = await this.createWritable({ keepExistingData: true });
    const { size } = await this.getFile();
    const write = (data, { at }) => stream.write({ type: 'write', position: at, data }) && data.length;
    return { getSize: () => size, write, close: () => void (written = stream.close()) };
  };
}`;

const [firefox = 'firefox-esr'] = process.argv.slice(2);
const programs = spawnSync('which', [firefox, 'WebKitWebDriver', 'Xvfb']);
const library = spawnSync('/usr/bin/python3', ['-c', 'import gi; gi.require_version("WebKit2", "4.1")']);
if (programs.status || library.status) {
  console.error('Something is missing. This installs it:');
  console.error('apt-get install firefox-esr webkit2gtk-driver gir1.2-webkit2-4.1 python3-gi xvfb');
  process.exit(1);
}

const folder = mkdtempSync(join(tmpdir(), 'engines-'));
/** @type {(number | undefined)[]} */
const groups = [];
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => process.exit(1));
process.once('exit', () => {
  spawnSync('kill', ['-KILL', '--', ...groups.map((group) => `-${group}`)]);
  rmSync(folder, { recursive: true, maxRetries: 5 });
});

/** It ends with this script, and so does all that it has started. @param {string} program @param {string[]} args */
function start(program, ...args) {
  const { pid, stdout } = spawn(program, args, { detached: true, stdio: ['ignore', 'pipe', 'ignore'] });
  groups.push(pid);
  return stdout;
}

/** @param {string} what @param {() => any} find @returns {Promise<any>} */
async function waitFor(what, find) {
  for (const end = Date.now() + 20_000; Date.now() < end; await wait(50)) {
    const found = await find();
    if (found) return found;
  }
  throw new Error(`waited in vain for ${what}`);
}

/** Before each message of Firefox stands its length. @param {import('node:net').Socket} socket */
async function* messagesOf(socket) {
  let text = '';
  for await (const part of socket.setEncoding('latin1')) {
    text += part;
    const start = text.indexOf(':') + 1;
    if (!start || text.length < start + Number.parseInt(text, 10)) continue;
    yield JSON.parse(text.slice(start));
    text = '';
  }
}

async function openFirefox() {
  const profile = join(folder, 'firefox');
  mkdirSync(join(profile, 'chrome'), { recursive: true });
  // It takes any port that is free, asks nobody about the position, and has windows as narrow as a phone.
  const settings = `
    user_pref("marionette.port", 0);
    user_pref("permissions.default.geo", 2);
    user_pref("toolkit.legacyUserProfileCustomizations.stylesheets", true);
  `;
  writeFileSync(join(profile, 'user.js'), settings);
  writeFileSync(join(profile, 'chrome/userChrome.css'), ':root { min-width: 0 !important; }');
  start(firefox, '--headless', '--kiosk', '--marionette', '--profile', profile);
  const port = join(profile, 'MarionetteActivePort');
  const socket = connect(await waitFor('Firefox', () => Number(existsSync(port) && readFileSync(port))));
  const messages = messagesOf(socket);
  await messages.next();
  /** @type {Send} */
  const send = async (command, values = {}) => {
    const message = JSON.stringify([0, 0, `WebDriver:${command}`, values]);
    socket.write(`${Buffer.byteLength(message)}:${message}`);
    const [, , failure, result] = (await messages.next()).value;
    if (failure) throw new Error(failure.message);
    return result.value;
  };
  await send('NewSession');
  return send;
}

async function openWebKit() {
  const display = Number(await once(start('Xvfb', '-displayfd', '1'), 'data'));
  process.env.DISPLAY = `:${display}`;
  // No other driver has this display, and so none this port.
  const port = 4400 + display;
  start('WebKitWebDriver', `--port=${port}`);
  let address = `http://127.0.0.1:${port}/session`;
  await waitFor('WebKit', () => fetch(address).catch(() => {}));
  /** @type {Send} */
  const send = async (command, values = {}) => {
    const request = command === 'TakeScreenshot' ? {} : { method: 'POST', body: JSON.stringify(values) };
    const answer = await fetch(address + COMMANDS[command], request);
    const { value } = await answer.json();
    if (!answer.ok) throw new Error(value.message || value.error);
    return value;
  };
  const browser = { binary: join(ROOT, 'scripts/webkitWindow.py'), args: [join(folder, 'webkit')] };
  const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': browser } };
  address += `/${(await send('NewSession', { capabilities })).sessionId}`;
  return send;
}

/**
 * Runs in the page. Once nothing moves there, it gives the middle of what has this name, if a finger would hit that.
 *
 * @param {string} name
 * @param {string} targets
 */
function findPlace(name, targets) {
  const running = document.getAnimations().filter(({ playState }) => playState === 'running');
  // Only spinners go on for ever.
  if (running.some(({ effect }) => effect?.getTiming().iterations === 1)) return;
  for (const element of document.querySelectorAll(targets)) {
    const { textContent } = element.closest('.ui-field') ?? element;
    const names = [textContent, element.getAttribute('placeholder'), element.getAttribute('title')];
    if (!names.join().includes(name)) continue;
    const { left, top, width, height } = element.getBoundingClientRect();
    const place = { x: Math.round(left + width / 2), y: Math.round(top + height / 2) };
    if (element.contains(document.elementFromPoint(place.x, place.y))) return place;
  }
}

/** Runs in the page. Takes away what Safari 18 lacks, and stands in for the album, which can't be driven. */
function prepare() {
  Reflect.deleteProperty(FileSystemFileHandle.prototype, 'createWritable');
  HTMLInputElement.prototype.showPicker = async function () {
    const photo = await fetch('/Vuv/download?file=remote-control.jpg');
    const album = new DataTransfer();
    album.items.add(new File([await photo.blob()], 'photo.jpg', { type: 'image/jpeg' }));
    this.files = album.files;
    this.dispatchEvent(new Event('change'));
  };
}

/**
 * A crew member signs in, goes to an order and sends a form with a photo.
 *
 * @param {Send} send
 * @param {Awaited<ReturnType<typeof serve>>} client
 */
async function work(send, client) {
  /** @param {Function} script @param {string[]} args */
  const run = (script, ...args) => send('ExecuteScript', { script: `return (${script})(...arguments)`, args });
  /** @param {string} type @param {object[]} actions */
  const act = (type, ...actions) => send('PerformActions', { actions: [{ type, id: type, actions }] });

  /** @param {string} name */
  async function tap(name, targets = TARGETS, duration = 0) {
    const place = await waitFor(`“${name}”`, () => run(findPlace, name, targets));
    const [down, up] = ['pointerDown', 'pointerUp'].map((type) => ({ type, button: 0 }));
    await act('pointer', { type: 'pointerMove', ...place }, down, { type: 'pause', duration }, up);
  }

  /** A second is enough, but a busy machine counts slowly. @param {string} step */
  const hold = (step) => tap(step, '.m-taphold', 3000);

  /** @param {string} field @param {string} text */
  async function fill(field, text) {
    await tap(field);
    await act('key', ...[...text].flatMap((value) => ['keyDown', 'keyUp'].map((type) => ({ type, value }))));
  }

  await send('SetWindowRect', { width: 390, height: 844 });
  await send('Navigate', { url: `${client.link}&deviceType=Phone` });
  await run(prepare);
  await fill('Username', 'crew1');
  await fill('Password', 'crew1');
  for (const next of ['Sign in', 'Regular', ORDER]) await tap(next);
  await hold('EN ROUTE');
  await tap('OK');
  await tap(ORDER, '.leaflet-marker-icon');
  await hold('ON SITE');
  for (const next of ['Actions', 'Time to complete', 'Cancel', 'Job report']) await tap(next);
  const lastYear = `${new Date().getFullYear() - 1}`;
  for (const next of ['Finished at', lastYear, 'Done', 'Supply is on', 'Site left safe']) await tap(next);
  for (const next of ['Work done', 'Repaired', 'Choose photo', 'Send']) await tap(next);
  await waitFor('the form and its photo at the server', async () => {
    const order = await fetch(`${client.address}backoffice/orders/${ORDER}`);
    const { forms, photos } = await order.json();
    return photos.length && forms[0].data.WorkFinishedAt.startsWith(lastYear);
  });
}

const outDir = join(folder, 'client');
const output = { banner: FILE_ACCESS };
await build({ root: ROOT, logLevel: 'error', build: { outDir }, worker: { rolldownOptions: { output } } });
for (const [name, open] of Object.entries({ Firefox: openFirefox, WebKit: openWebKit })) {
  const client = await serve({ folder: outDir });
  const send = await open();
  try {
    await work(send, client);
    console.log(`${name}: passed`);
  } catch (failure) {
    console.error(`${name}: ${failure}`);
    process.exitCode = 1;
    const picture = join(ROOT, 'pictures', `engines-${name}.png`);
    mkdirSync(join(ROOT, 'pictures'), { recursive: true });
    writeFileSync(picture, await send('TakeScreenshot'), 'base64');
    console.error(`What was on the screen is in ${picture}`);
  }
}
process.exit();
