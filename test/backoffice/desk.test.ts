/*
 * Runs a back office and checks how its desk steers and watches it: faults put in the way of
 * requests, the record of requests, the reset, and the question of whom the desk serves. One
 * server starts as the module loads and serves the whole run, so the reset before each test is
 * what keeps leftover faults, notifications and records from reaching the next one. A typical test
 * queues something through `desk`, sends an ordinary request with `ask`, and then reads the
 * answer, the record or the number of waiting notifications to see the effect.
 */
import type { IncomingMessage } from 'node:http';
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { isFromThisMachine } from '../../backoffice/desk.ts';
import type { Fault } from './Desk.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, stop } = await startBackOffice();
afterAll(stop);
beforeEach(() => desk.reset());

const features = `${origin}/ServerCore/admin/featuresList`;
const list = `${origin}/ZVWeb/resources/users/crew1/notification`;
const headers = { Authorization: `Basic ${btoa('crew1:crew1')}` };

/** The status and the text of the answer, or none when the connection was cut. */
const ask = (address: string, init?: RequestInit) =>
  fetch(address, init).then(
    async (answer) => [answer.status, await answer.text()],
    () => undefined,
  );

/** How many notifications the user has not acknowledged. */
const waiting = async () => (await (await fetch(list, { headers })).json()).Notifications.Notification.length as number;

describe('faults', () => {
  test('meet as many requests of their method and path as asked, one after another', async () => {
    // The faults queue up in the order given, and `path` matches as a beginning. Requests one and
    // two use up the 503, the third gets the cut JSON, the fourth the 401, and the fifth finds the
    // queue empty and is answered normally.
    await desk.fault({ method: 'GET', path: '/ServerCore/', status: 503, times: 2 });
    await desk.fault({ path: '/ServerCore/', status: 200, body: '{"Features":' });
    await desk.fault({ path: '/ServerCore/', status: 401, body: { Status: 1 } });
    // This address lies under another path, so it must pass without using up a fault. Otherwise
    // the four answers below would shift by one.
    expect(await ask(list, { headers })).toEqual([200, expect.anything()]);
    const answers = [await ask(features), await ask(features), await ask(features), await ask(features)];
    // A fault without a body is answered with JSON made from its status. A text is sent as it is,
    // even if it isn't valid JSON, and an object is serialised.
    const unavailable = [503, '{"Status":503,"Message":"Service Unavailable"}'];
    expect(answers).toEqual([unavailable, unavailable, [200, '{"Features":'], [401, '{"Status":1}']]);
    expect((await ask(features))?.[0]).toBe(200);
  });

  // Each row has the fault, the expected answer and the number of notifications left. With `after`
  // the work is done before the fault strikes, so the client sees a failure although the
  // notification is gone (0). Without it a failing status stops the work (1). A mere delay changes
  // neither answer nor work.
  test.each<[Fault, unknown, number]>([
    [{ status: 500 }, [500, expect.any(String)], 1],
    [{ status: 500, after: true }, [500, expect.any(String)], 0],
    [{ status: 0 }, undefined, 1],
    [{ status: 0, after: true, delay: 20 }, undefined, 0],
    [{ delay: 20 }, [204, ''], 0],
    [{ delay: 20, after: true }, [204, ''], 0],
  ])('of the kind %o are answered so, and leave the work done or not', async (fault, expected, left) => {
    await desk.notify('crew1', 'ORDER', '4711', 'ADD');
    const body = (await ask(list, { headers }))![1] as string;
    await desk.fault({ method: 'DELETE', ...fault });
    const start = performance.now();
    expect(await ask(list, { method: 'DELETE', headers, body })).toEqual(expected);
    // The millisecond of tolerance is for timers and clocks that round differently.
    expect(performance.now() - start).toBeGreaterThanOrEqual((fault.delay ?? 0) - 1);
    expect(await waiting()).toBe(left);
  });

  // With `after` the work precedes the delay, so it is done by the time the client hangs up.
  // Without it the delay comes first, the client is gone when it ends, and the notification stays.
  test.each([
    ['done if it came first', true, 0],
    ['not done any more', false, 1],
  ])('that only delay: the work for a client that gave up is %s', async (_, after, left) => {
    await desk.notify('crew1', 'ORDER', '4711', 'ADD');
    const body = (await ask(list, { headers }))![1] as string;
    await desk.fault({ method: 'DELETE', delay: 800, after });
    const client = new AbortController();
    const answer = ask(list, { method: 'DELETE', headers, body, signal: client.signal });
    const request = async () => (await desk.requests()).at(-1)!;
    // A recorded body shows that the server has read the request. Hanging up earlier could end the
    // request before the fault is met, and the case would test nothing.
    await vi.waitFor(async () => expect(await request()).toHaveProperty('body'));
    client.abort();
    expect(await answer).toBeUndefined();
    // Status 0 stands for a connection that ended without an answer. The server notices this in
    // its own time, so the count below has to wait for it.
    await vi.waitFor(async () => expect(await request()).toHaveProperty('status', 0));
    expect(await waiting()).toBe(left);
  });

  test('can be meant for messages with one root key', async () => {
    const send = async (message: object) =>
      (await ask(list, { method: 'PUT', headers, body: JSON.stringify(message) }))![0];
    // Without `times` a fault is met once. The `Refer` message passes it by and gets the usual
    // 501, the first `Complete` takes the 503, and the second gets 501 again.
    await desk.fault({ action: 'Complete', status: 503 });
    expect([await send({ Refer: {} }), await send({ Complete: {} }), await send({ Complete: {} })]).toEqual([
      501, 503, 501,
    ]);
  });

  test('are lifted', async () => {
    await desk.fault({ status: 503, times: 9 });
    await desk.liftFaults();
    expect((await ask(features))?.[0]).toBe(200);
  });

  test.each([
    [{ path: '/ZVWeb/' }, 'A fault needs a status or a delay, or has to be cacheable.'],
    [{ status: 99 }, '"status" must be 0 or an HTTP status from 200 on.'],
    [{ method: 'put', status: 500 }, '"method" must be one of GET, HEAD, PUT, POST, DELETE.'],
    [{ status: 500, time: 2 }, '"time" is not allowed here.'],
    [{ status: 500, times: 0 }, '"times" must be a whole number from 1 to 1000000.'],
  ])('like %o are refused', async (fault, message) => {
    await expect(desk.fault(fault)).rejects.toThrow(message);
  });
});

test('the list of requests shows what clients asked since the reset, in order, without their secrets', async () => {
  // JSON inside a JSON text, with the password both as a property and in the query of a link.
  // Masking has to reach into such texts too.
  const text = (Password: string) => JSON.stringify({ Password, Link: `/?password=${Password}&a=1` });
  await ask(`${origin}/ZVWeb/resources/auth/authenticate?1&password=topsecret&SessionKey=topsecret&a=1`, {
    method: 'PUT',
    body: JSON.stringify({ LogonID: 'crew1', Password: 'topsecret', Deeper: [{ Text: text('topsecret') }] }),
  });
  // The closing brace is missing, so the body can't be parsed and masked. The record then keeps
  // only its length, 24 bytes.
  await ask(list, { method: 'DELETE', headers, body: '{"Password": "topsecret"' });
  await desk.fault({ status: 0 });
  await ask(list, { headers: { ...headers, 'File-Length': '2' } });
  const requests = await desk.requests();
  expect(requests).toEqual([
    {
      method: 'PUT',
      path: '/ZVWeb/resources/auth/authenticate?1&password=***&SessionKey=***&a=1',
      headers: expect.any(Object),
      status: 401,
      body: { LogonID: 'crew1', Password: '***', Deeper: [{ Text: text('***') }] },
      at: expect.stringMatching(/^\d{4}-\d\d-\d\dT.*Z$/),
    },
    expect.objectContaining({ method: 'DELETE', status: 400, body: '24 bytes' }),
    expect.objectContaining({
      method: 'GET',
      status: 0,
      user: 'crew1',
      headers: expect.objectContaining({ 'file-length': '2' }),
    }),
  ]);
  // The header merely encodes name and password, so masking by property name wouldn't catch it
  // inside another text.
  expect(JSON.stringify(requests)).not.toContain(headers.Authorization);
  await desk.reset();
  expect(await desk.requests()).toEqual([]);
});

test('a reset forgets notifications and faults, and what was under way before it', async () => {
  await desk.notify('crew1', 'ORDER', '4711', 'ADD');
  // The request below meets the delay, while the 500 is still queued when the reset comes. If it
  // survived, the next request for the list would fail.
  await desk.fault({ delay: 50 });
  await desk.fault({ status: 500 });
  const late = ask(features);
  // The request must have arrived before the reset. If it came later, it would rightly be on the
  // new list.
  await vi.waitFor(async () => expect(await desk.requests()).toHaveLength(1));
  await desk.reset();
  expect(await ask(list, { headers })).toEqual([200, '{"Notifications":{"Notification":[]}}']);
  expect((await late)?.[0]).toBe(200);
  // The one entry is the request for the list after the reset. The late one was answered but is
  // not recorded, and calls to the desk itself don't count.
  expect(await desk.requests()).toHaveLength(1);
});

test('a notification for nobody is refused', async () => {
  await expect(desk.notify('nobody', 'ORDER', '4711', 'ADD')).rejects.toThrow('There is no user "nobody".');
});

// The columns are the name, whether it is served, the address of the peer, the Host, the Origin
// and further headers. A local peer isn't enough: the Host and any Origin must be local as well,
// and a header that a proxy adds rules the request out. `null` is the text that browsers send for
// a page without an origin.
test.each([
  ['a tool', true, '127.0.0.1', 'localhost:8080', undefined],
  ['a page of this server', true, '::1', '[::1]:8080', 'http://[::1]:8080'],
  ['a page of another server on this machine', true, '::ffff:127.0.0.1', 'localhost:8080', 'http://localhost:9000'],
  ['a foreign page', false, '127.0.0.1', 'localhost:8080', 'https://localhost.example'],
  ['a page without an origin of its own', false, '127.0.0.1', 'localhost:8080', 'null'],
  ['a foreign host name that leads here', false, '127.0.0.1', 'page.example:8080', undefined],
  ['another machine', false, '192.168.1.7', 'localhost:8080', undefined],
  ['a proxy on this machine', false, '127.0.0.1', 'localhost:8080', undefined, { 'x-forwarded-for': '192.168.1.7' }],
  ['one that only names itself', false, '127.0.0.1', 'localhost:8080', undefined, { via: '1.1 proxy' }],
])('the desk serves %s: %s', (_, served, remoteAddress, host, origin, others: object = {}) => {
  const request = { socket: { remoteAddress }, headers: { host, origin, ...others } } as IncomingMessage;
  expect(isFromThisMachine(request)).toBe(served);
});

test('a foreign page changes nothing', async () => {
  await ask(features);
  const answer = await fetch(`${origin}/backoffice/reset`, {
    method: 'POST',
    headers: { Origin: 'https://page.example' },
  });
  expect([answer.status, answer.headers.get('Access-Control-Allow-Origin')]).toEqual([403, null]);
  // The earlier request is still listed, so the refused reset had no effect.
  expect(await desk.requests()).toHaveLength(1);
});
