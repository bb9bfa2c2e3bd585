import { request } from 'node:http';
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
afterAll(stop);
beforeEach(() => desk.reset());

const basic = (user: string, password: string) => ({
  Authorization: `Basic ${btoa(`${encodeURIComponent(user)}:${encodeURIComponent(password)}`)}`,
});
const crew1 = basic('crew1', 'crew1');
const list = (user: string) => `${origin}/ZVWeb/resources/users/${encodeURIComponent(user)}/notification`;

describe('without a credential', () => {
  test('clients find the server, its map settings, its features and its credits', async () => {
    const settings = `${origin}/ZVWeb/Mobile/production/data/MapProperties.json?${Date.now()}`;
    const head = await fetch(settings, { method: 'HEAD' });
    expect([head.status, await head.text()]).toEqual([200, '']);
    const { providerList } = await (await fetch(settings)).json();
    expect(providerList[0]).toMatchObject({ name: 'Map', provider: expect.any(String), overlay: false, cache: true });
    const { Features } = await (await fetch(`${origin}/ServerCore/admin/featuresList`)).json();
    expect(Features).toContain('WorkHistory');
    expect((await fetch(`${origin}/Vuv/index.html?1`, { method: 'HEAD' })).status).toBe(200);
    expect(await (await fetch(`${origin}/ZVWeb/Credits.html`)).text()).toContain('<h1>Credits of the server</h1>');
  });

  test('nothing else is served, and the answer says what kind of credential is wanted', async () => {
    const answer = await fetch(list('crew1'));
    expect([answer.status, answer.headers.get('WWW-Authenticate')]).toEqual([401, expect.stringMatching(/^Basic /)]);
    expect(await answer.json()).toEqual({ Status: 401, Message: 'The user name or the password is wrong.' });
  });
});

test.each([
  ['a wrong password', basic('crew1', 'crew2')],
  ['more than the password', { Authorization: `Basic ${btoa('crew1:crew1:x')}` }],
  ['an unknown user without a password', basic('nobody', '')],
  ['malformed escapes', { Authorization: `Basic ${btoa('crew1:%E0%A4%A')}` }],
  ['another scheme', { Authorization: 'Bearer crew1' }],
])('%s opens nothing', async (_, headers) => {
  expect((await fetch(list('crew1'), { headers })).status).toBe(401);
});

test('user names and passwords may hold any character', async () => {
  Object.assign(deployment().crew[0], { logonID: 'Jörg B:1', password: 'a:b %ü' });
  expect((await fetch(list('jörg b:1'), { headers: basic('Jörg B:1', 'a:b %ü') })).status).toBe(200);
});

describe('notifications', () => {
  const read = async () => (await (await fetch(list('crew1'), { headers: crew1 })).json()).Notifications.Notification;
  const acknowledge = (Notification: unknown) =>
    fetch(list('crew1'), {
      method: 'DELETE',
      headers: crew1,
      body: JSON.stringify({ Notifications: { Notification } }),
    });

  test('wait for their user until acknowledged, also when that is done twice', async () => {
    await desk.notify('crew1', 'ORDER', '4711', 'MOD');
    await desk.notify('crew2', 'ORDER', '4712', 'ADD');
    const first = await read();
    expect(first).toEqual([expect.objectContaining({ Type: 'ORDER', Action: 'MOD', CorrelationKey: '4711' })]);
    await desk.notify('crew1', 'ORDER', '4711', 'MOD');
    expect((await acknowledge(first)).status).toBe(204);
    expect((await acknowledge(first)).status).toBe(204);
    expect(await read()).toHaveLength(1);
  });

  test('of another user stay out of reach', async () => {
    expect((await fetch(list('crew2'), { headers: crew1 })).status).toBe(403);
  });

  test('are kept when the acknowledgement makes no sense', async () => {
    await desk.notify('crew1', 'ORDER', '4711', 'MOD');
    const answer = await acknowledge([{ Type: 'ORDER' }]);
    expect([answer.status, await answer.json()]).toEqual([
      400,
      { Status: 400, Message: '"NotificationID" is missing.' },
    ]);
    expect(await read()).toHaveLength(1);
  });
});

test.each([
  ['a resource', 'GET', '/ZVWeb/resources/nothing?password=topsecret', undefined, 'GET /ZVWeb/resources/nothing'],
  ['a method', 'PUT', '/Vuv/index.html', undefined, 'PUT /Vuv/index.html'],
  ['an action', 'PUT', '/ZVWeb/resources/users/crew1/state', '{"Nap": {}}', '"Nap" at PUT'],
])(
  '%s that the server does not know is refused for good, and named on its console',
  async (_, method, path, body, line) => {
    const log = vi.spyOn(console, 'warn').mockReturnValue();
    const answer = await fetch(origin + path, { method, headers: crew1, body });
    expect([answer.status, await answer.json()]).toEqual([501, { Status: 501, Message: 'The server cannot do this.' }]);
    expect(log.mock.calls).toEqual([[expect.stringContaining(line)]]);
    expect(log.mock.calls[0]![0]).not.toContain('topsecret');
    log.mockRestore();
  },
);

test('of a large body without a credential only the size is kept', async () => {
  const body = JSON.stringify({ Notifications: 'x'.repeat(2 ** 20) });
  const answer = await fetch(list('crew1'), { method: 'DELETE', body });
  expect([answer.status, (await desk.requests())[0]!.body]).toEqual([401, `${body.length} bytes`]);
});

test.each([
  [
    'a body that is not JSON',
    list('crew1').slice(origin.length),
    { method: 'DELETE', headers: crew1, body: '{' },
    400,
    'The request body is not valid JSON.',
  ],
  [
    'too large a body',
    list('crew1').slice(origin.length),
    { method: 'DELETE', headers: crew1, body: new Uint8Array(33 * 2 ** 20) },
    413,
    'The request body is too large.',
  ],
])('%s is refused with a reason', { timeout: 30_000 }, async (_, path, request, Status, Message) => {
  const answer = await fetch(origin + path, request);
  expect([answer.status, await answer.json()]).toEqual([Status, { Status, Message }]);
});

test('a client that leaves in the middle of a request harms nobody', async () => {
  const upload = request(list('crew1'), { method: 'DELETE', headers: { ...crew1, 'Content-Length': 100 } });
  upload.on('error', () => {});
  upload.write('{');
  await vi.waitFor(async () => expect(await desk.requests()).toHaveLength(1));
  upload.destroy();
  await vi.waitFor(async () => expect((await desk.requests())[0].status).toBe(0));
});

test('a failure of the server itself is answered as one', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  deployment().identify = () => {
    throw new Error('broken');
  };
  const answer = await fetch(list('crew1'), { headers: crew1 });
  expect([answer.status, await answer.json()]).toEqual([500, { Status: 500, Message: 'The server failed.' }]);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});
