/*
 * Checks `request`, `upload` and `download` against the `Desk` server, whose faults set the
 * status, body, delay and number of disturbed answers. The main rule is that status 0 means no
 * answer from the server itself: a sign-in page in its place, a lost connection, an ended call or
 * a timeout. Error statuses such as 401, 404 and 500 are passed on as they are. The last group
 * narrows the browser's network to check that a timeout doesn't cut off a file that still moves.
 */
import {
  download,
  isSuccess,
  type RequestOptions,
  request,
  type ServerResponse,
  upload,
} from 'Morlan/mobile/comm/request';
import { getMapPropertiesUrl, resource, setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { uploadHeaders } from '../backoffice/CrewClient';
import { Desk } from '../backoffice/Desk';
import { browser } from '../platform/browser';

/**
 * The line break in front makes sure that a page is recognised even if its markup doesn't start at
 * the first character.
 */
const PAGE = '\n<!doctype html><title>Welcome</title>';

const SIZE = 120_000;

const desk = new Desk(location.origin);
const credential = { Authorization: `Basic ${btoa('crew1:crew1')}` };

function send(options: RequestOptions): Promise<ServerResponse> {
  // The caller's options come last, so headers given there replace these altogether.
  const headers = { ...credential, ...uploadHeaders({ 'File-Length': String(SIZE) }) };
  return upload('PUT', `${location.origin}/Vuv/upload`, new Uint8Array(SIZE), { headers, ...options });
}

const fetchFile = (options: RequestOptions = {}) =>
  download(resource`config/0/14`, { headers: credential, ...options });

beforeEach(async () => {
  await desk.reset();
  setHostUrl(location.hostname, location.port, 'http');
});

test.for([
  { answer: 'no text', fault: { status: 200 }, status: 200 },
  { answer: 'plain text', fault: { status: 200, body: 'OK' }, status: 200 },
  { answer: 'JSON', fault: { status: 200, body: '{}' }, status: 200 },
  { answer: 'no content', fault: { status: 204 }, status: 204 },
  { answer: 'a page with the server behind it', fault: { status: 200, body: PAGE }, status: 200 },
  { answer: 'a page in place of the server', fault: { status: 200, body: PAGE, times: 9 }, status: 0 },
  { answer: 'a network that wants a sign-in', fault: { status: 511, body: PAGE }, status: 0 },
  { answer: 'an error page, not found', fault: { status: 404, body: PAGE }, status: 404 },
  { answer: 'an error page, failed', fault: { status: 500, body: PAGE }, status: 500 },
])('$answer gives status $status, to a text and to a file', async ({ fault, status }) => {
  const url = resource`orders/1/state`;
  // Without an answer the text is empty, whatever the page contained, and so it is for faults
  // without a body.
  const responseText = (status && fault.body) || '';
  await desk.fault(fault);
  expect(await request('PUT', url, { body: '{}' })).toMatchObject({ status, responseText });
  // The first call may leave some of the nine faults unused. They are lifted and set again, so
  // that the upload meets the same conditions.
  await desk.liftFaults();
  await desk.fault(fault);
  expect(await upload('PUT', url, new Uint8Array(1))).toMatchObject({ status, responseText });
});

test('a refused password is an answer like others, and the browser asks for no other one', async () => {
  const headers = { Authorization: `Basic ${btoa('crew1:wrong')}` };
  // If the browser opened a dialog for the password, the call would hang and end without the 401.
  expect(await request('GET', resource`config/0/14`, { headers, timeout: 5000 })).toMatchObject({ status: 401 });
});

test('a page that answers the question who is there raises no further questions', async () => {
  await desk.fault({ status: 200, body: PAGE, times: 9 });
  expect(await request('GET', getMapPropertiesUrl())).toMatchObject({ status: 0 });
  // One request is the call itself, the other the question that its page gave rise to. Nine faults
  // are set, so a third request would get a page too and show up here.
  expect(await desk.requests()).toHaveLength(2);
});

test('a file comes as it is, with its type, unless the network wants a sign-in', async () => {
  await desk.fault({ status: 200, body: PAGE });
  const { bytes, ...file } = await fetchFile();
  expect(file).toMatchObject({ status: 200, contentType: 'text/plain' });
  // A download keeps a page as its content, where a text request would doubt it. Only the 511
  // below counts as no answer.
  expect(new TextDecoder().decode(bytes)).toBe(PAGE);
  await desk.fault({ status: 511, body: PAGE });
  expect(await fetchFile()).toMatchObject({ status: 0, bytes: new ArrayBuffer() });
});

test('what its caller ends has no answer', async () => {
  await desk.fault({ delay: 60_000, times: 9 });
  // One signal has ended before the calls begin, the other ends while they wait for the delayed
  // answer.
  for (const signal of [AbortSignal.abort(), AbortSignal.timeout(100)]) {
    const answers = [request('GET', getMapPropertiesUrl(), { signal }), send({ signal }), fetchFile({ signal })];
    expect(await Promise.all(answers)).toEqual(answers.map(() => expect.objectContaining({ status: 0 })));
  }
});

test.for([
  { outcome: 'has arrived', status: 200 },
  { outcome: 'was lost on its way', status: 0 },
])('a file that $outcome is no longer held by the signal that could have ended it', async ({ status }) => {
  const end = new AbortController();
  // Watches the prototype, so it sees an abort on whichever request object `upload` creates.
  const abort = vi.spyOn(XMLHttpRequest.prototype, 'abort');
  await desk.fault({ status });
  expect(await send({ signal: end.signal })).toMatchObject({ status });
  // The transfer is over by now. A listener still attached to the signal would call `abort` at
  // this point.
  end.abort();
  expect(abort).not.toHaveBeenCalled();
  abort.mockRestore();
});

describe('a file has time', () => {
  const timeout = 600;

  /** Lets so many bytes a second through, in each direction. */
  const narrow = (throughput: number) =>
    browser('Network.emulateNetworkConditions', {
      offline: false,
      latency: 0,
      uploadThroughput: throughput,
      downloadThroughput: throughput,
    });

  // A throughput of -1 lifts the limit; otherwise the following tests would run on the narrow
  // line.
  afterEach(() => narrow(-1));

  test.for([
    { way: 'up', exchange: send },
    { way: 'down', exchange: fetchFile },
  ])('on its way $way for as long as it moves', async ({ exchange }) => {
    // At 80,000 bytes a second the upload of 120,000 takes about 1.5 seconds, well over the
    // timeout of 600 ms, and must still succeed.
    await narrow(80_000);
    const start = performance.now();
    expect(isSuccess(await exchange({ timeout }))).toBe(true);
    expect(performance.now() - start).toBeGreaterThan(timeout);
    // At 2000 bytes a second barely 1200 bytes pass within the timeout, and the exchange is given
    // up.
    await narrow(2000);
    expect(await exchange({ timeout })).toMatchObject({ status: 0 });
  });

  // After a file has gone up the server may take longer than the timeout: 1800 ms is still
  // accepted, a minute isn't.
  test.for([
    { exchange: send, way: 'up', delay: 3 * timeout, isAnswered: true },
    { exchange: send, way: 'up', delay: 60_000, isAnswered: false },
    { exchange: fetchFile, way: 'down', delay: 60_000, isAnswered: false },
  ])('for an answer: $way, after $delay ms: $isAnswered', async ({ exchange, delay, isAnswered }) => {
    await desk.fault({ delay });
    expect(isSuccess(await exchange({ timeout }))).toBe(isAnswered);
  });
});
