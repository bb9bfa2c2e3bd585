/*
 * Checks that log lines survive a client that ends at any moment, that a failing or cleared file
 * does no harm, and that secrets are masked. Clients run in a page of their own, which start opens
 * or reloads and kill removes without notice. Lines wait in localStorage until they are in the
 * file, so tests look at both places. The files are shared between the test and the client, which
 * lets LogFile read here what a client wrote there. The last part tests maskSecrets by itself.
 */
import { LogFile } from 'Morlan/mobile/common/LogFile';
import { maskSecrets } from 'Morlan/mobile/common/maskSecrets';
import { files } from 'platform/Files';
import { beforeEach, expect, test, vi } from 'vitest';
import { openClient } from '../support/openClient';

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

let running: Awaited<ReturnType<typeof openClient<'log'>>> | undefined;

/** Starts a client that only logs, or starts it anew. */
async function start() {
  if (running) await running.restart();
  else running = await openClient('log');
  return running.window.client;
}

/** Ends the client before it notices. */
function kill(): void {
  // Capturing on the window comes before the listeners on the document, so the client's handlers
  // there don't learn that the page is going and can't save anything at the last moment.
  running!.window.addEventListener('visibilitychange', (event) => event.stopImmediatePropagation(), true);
  running!.close();
  // Makes the next start open a new page, as a closed one can't be restarted.
  running = undefined;
}

beforeEach(async () => {
  for (const name of await files.list('')) await files.remove(name);
});

test('the log has every line once and in order, at whatever moment the client ends', async () => {
  const expected: string[] = [];
  // Sixteen rounds give 16 × 3 lines plus a fourth in the 8 even rounds, 56 in all. Even rounds
  // end with kill, odd ones with the reload at the next start.
  for (let round = 0; round < 16; round++) {
    const { device, log } = await start();
    log('VERBOSE', `line ${round}.1`);
    // Not awaited, so that lines are logged before, during and after the start of the device.
    void device.start();
    log('ERROR', `line ${round}.2`);
    // The pause grows from 0 to 15 ms, which moves the end of the client to a different point of
    // the writing each time.
    await pause(round);
    log('INFO', `line ${round}.3`);
    expected.push(`VERBOSE line ${round}.1`, `ERROR line ${round}.2`, `INFO line ${round}.3`);
    if (round % 2) continue;
    log('ERROR', `line ${round}.4`);
    expected.push(`ERROR line ${round}.4`);
    await pause(round);
    kill();
  }
  const { device, LogWriter } = await start();
  void device.start();
  const lines = (await LogWriter.read()).split('\n').filter((line) => line.includes(' line '));
  // Takes the time off the front of each line, then compares the whole list, so a lost, doubled or
  // misplaced line is noticed.
  expect(lines.map((line) => line.replace(/^\d{4}(-\d\d){2}T(\d\d:){2}\d\d\.\d{3}Z /, ''))).toEqual(expected);
  // Once everything is in the file, nothing may be left behind, or it would be written again at
  // the next start.
  expect(Object.keys(localStorage).filter((key) => key.startsWith('LogWriter'))).toEqual([]);
  kill();
});

test('what a library writes to the console is logged as well, once and without secrets', async () => {
  const { console, device, log, LogWriter } = await start();
  await device.start();
  const circle = {};
  // An object that contains itself can't be turned into JSON. It has to appear as "[object
  // Object]" instead of making the call to the console fail.
  Object.assign(circle, { circle });
  log('WARN', 'line 1');
  console.warn('line 2', { password: 'secret' }, undefined, circle);
  // The error is made in the client's window, as each window has an Error class of its own.
  console.error(new running!.window.Error('line 3'));
  const text = await LogWriter.read();
  expect(text.match(/\w+ (Error: )?line .*/g)).toEqual([
    'WARN line 1',
    'WARN line 2 {"password":"****"} undefined [object Object]',
    'ERROR Error: line 3',
  ]);
  kill();
});

test('a logged error says what it is, also where its stack has only places in the code or is missing', async () => {
  const { console, device, logFailure, LogWriter } = await start();
  const { window } = running!;
  await device.start();
  const places = 'send@client.js:1:2';
  // In some browsers a stack begins with the name and message, in others it holds places only.
  // This one is of the second kind, so the log has to put "TypeError: no answer" in front.
  const failure = Object.assign(new window.TypeError('no answer'), { stack: places });
  logFailure('Sending', failure);
  console.error(failure);
  // Without a stack, the name and message alone make up the entry.
  console.error(Object.defineProperty(new window.DOMException('no room', 'AbortError'), 'stack', { value: undefined }));
  const text = await LogWriter.read();
  expect(text.match(/(?<=ERROR ).*(\nsend.*)?/g)).toEqual([
    `Sending: TypeError: no answer\n${places}`,
    `TypeError: no answer\n${places}`,
    'AbortError: no room',
  ]);
  kill();
});

test('a file system that fails is left in peace, and gets the newest lines once it works again', async () => {
  const { device, files, log, LogWriter } = await start();
  const append = files.append.bind(files);
  let attempts = 0;
  files.append = async () => {
    attempts++;
    // Logs from within the failing write. If every new line started another attempt, this would go
    // round without end.
    log('ERROR', 'not written');
    throw new Error('broken');
  };
  await device.start();
  const reply = 'x'.repeat(20_000);
  for (let line = 0; line < 400; line++) log('ERROR', `line ${line} ${reply}`);
  const kept = Object.entries(localStorage).filter(([key]) => key.startsWith('LogWriter'));
  // Of about 8 million characters logged, roughly 200,000 may stay in localStorage, so the oldest
  // lines have to go.
  expect(kept.join('').length).toBeLessThan(201_000);
  await vi.waitFor(() => expect(attempts).toBe(1));
  await pause(500);
  // Half a second later there is still one attempt, although hundreds of lines are waiting.
  expect(attempts).toBe(1);
  files.append = append;
  const text = await LogWriter.read();
  expect(text).toContain('ERROR not written');
  const numbers = text.match(/(?<=line )\d+/g)!;
  expect(numbers).toEqual(['391', '392', '393', '394', '395', '396', '397', '398', '399']);
  kill();
});

test.each(['is being written', 'waits for room'])(
  'a log that is cleared while a line %s begins anew',
  async (state) => {
    const { device, files, log, LogWriter } = await start();
    await device.start();
    log('INFO', 'old line 1');
    // Reading brings the first line into the file, so the clearing has both a written line and
    // waiting ones to deal with.
    await LogWriter.read();
    const append = files.append.bind(files);
    let isWriting = false;
    files.append = async (path, text) => {
      isWriting = true;
      // Keeps the write open for 100 ms, so that the third line and the clearing both fall within
      // it. It then either goes through or fails, depending on the case.
      await pause(100);
      if (state === 'waits for room') throw new Error('full');
      return append(path, text);
    };
    log('ERROR', 'old line 2');
    await vi.waitFor(() => expect(isWriting).toBe(true));
    log('ERROR', 'old line 3');
    // Not awaited yet, as it has to begin while the write is under way. The write already running
    // keeps its slow version, and later ones get the real one.
    const clearing = LogWriter.clear();
    files.append = append;
    expect(await clearing).toBe(true);
    log('ERROR', 'new line');
    expect(JSON.stringify(localStorage)).not.toContain('old line');
    expect((await LogWriter.read()).match(/\w+ line.*/g)).toEqual(['new line']);
    // A new client and a direct look into the file show that no old line comes back after a
    // restart.
    await start();
    expect((await new LogFile().read()).match(/\w+ line.*/g)).toEqual(['new line']);
    kill();
  },
);

test('of a long log the oldest part goes', async () => {
  const fullPiece = ' '.repeat(500_000);
  // Twelve pieces of half a million characters are added, each beginning with its number. The
  // first two are gone afterwards and the ten newest remain, about 5 million characters.
  for (let part = 1; part <= 12; part++) await new LogFile().append(`${part}${fullPiece}`);
  expect((await new LogFile().read()).match(/\d+/g)).toEqual(['3', '4', '5', '6', '7', '8', '9', '10', '11', '12']);
});

/**
 * Contains the characters that end a value in JSON, in headers or in an address, so masking that
 * stops at the first of them would leave part of the password readable.
 */
const password = 'a"b,c\\d}e &f=g';
const message = JSON.stringify({ user: 'crew1', Password: password, n: 1 });
const masked = '{"user":"crew1","Password":"****","n":1}';
const link = `trekwell://open?data=${encodeURIComponent(message)}&n=2`;
const maskedLink = `trekwell://open?data=${encodeURIComponent(masked)}&n=2`;

// The cases cover addresses, JSON, JSON within JSON, links within links and headers. A text cut
// off at 32 characters ends inside the password, after a\"b, and must still be masked although its
// closing quote is missing. The last case has the word but no value, and stays as it is.
test.each([
  ['?user=crew1&password=a%26b&n=1 opened', '?user=crew1&password=****&n=1 opened'],
  ['?appSignatureID=3f0c9a52-7d1e&SessionKey=1', '?appSignatureID=****&SessionKey=****'],
  ['?p%61ssword=secret&n=1', '?p%61ssword=****&n=1'],
  ['{"url":"http://server?password=secret","status":404}', '{"url":"http://server?password=****","status":404}'],
  [message, masked],
  [message.slice(0, 32), '{"user":"crew1","Password":"****"'],
  [
    '{"OldPassword": "a", "NewPassword": "b", "SignatureID": 12}',
    '{"OldPassword": "****", "NewPassword": "****", "SignatureID": "****"}',
  ],
  [JSON.stringify({ body: message, n: 2 }), JSON.stringify({ body: masked, n: 2 })],
  [link, maskedLink],
  [`?link=${encodeURIComponent(link)}&n=3`, `?link=${encodeURIComponent(maskedLink)}&n=3`],
  ['Authorization: Basic Y3JldzE6c2VjcmV0', 'Authorization: ****'],
  ['{"Authorization":"Basic Y3JldzE6c2VjcmV0"}', '{"Authorization":"****"}'],
  ['{"Authorization":["Basic Y3JldzE6c2VjcmV0", "]\\\\"],"n":1}', '{"Authorization":"****","n":1}'],
  ['{"Authorization":{"a":[{}],"b":"secret', '{"Authorization":"****"'],
  ['Error encrypting password: TypeError', 'Error encrypting password: TypeError'],
])('%s is logged as %s', (text, expected) => expect(maskSecrets(text)).toBe(expected));

test.each([
  ['blanks', 'name="password"\n', ' '],
  ['encoded blanks', 'password"', '%20'],
  ['encoded backslashes', 'password', '%5C'],
  ['quotes after as many backslashes', `password${'\\'.repeat(100_000)}":[`, '"'],
  ['backslashes in a value', '"password":"', '\\'],
  ['secrets', '', 'password":"'],
  ['blanks in a header', 'authorization:', ' '],
])('a line with many %s takes no time', (_, beginning, repeated) => {
  // Thirty repeats are enough to expose a pattern whose time doubles with each character, and
  // 100,000 expose one whose time grows with the square of the length.
  for (const times of [30, 100_000]) {
    // Backtracking would take far longer than this, a busy machine doesn't.
    const start = performance.now();
    // The final "<" keeps the repeated part from ending the text, so a pattern that tries to match
    // up to the end has to fail there.
    maskSecrets(`${beginning}${repeated.repeat(times)}<`);
    expect(performance.now() - start).toBeLessThan(4000);
  }
});
