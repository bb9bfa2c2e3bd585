import { createServer, preview } from 'vite';
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { backOffice } from '../../backoffice/plugin.ts';
import { launchChromium } from '../../scripts/browser.js';
import { CrewClient, uploadHeaders } from './CrewClient.ts';
import { Desk, type Recorded } from './Desk.ts';

const config = { configFile: false as const, root: import.meta.dirname, logLevel: 'error' as const };
const server = await createServer({
  ...config,
  plugins: [backOffice({ byName: true })],
  server: { port: 0 },
  optimizeDeps: { noDiscovery: true },
});
await server.listen();
const otherServer = await preview({ ...config, plugins: [backOffice()], preview: { port: 0 } });
const originOf = ({ resolvedUrls }: typeof server | typeof otherServer) => new URL(resolvedUrls!.local[0]).origin;
const origin = originOf(server);
const otherOrigin = originOf(otherServer);

const browser = await launchChromium();
const page = await browser.newPage();

beforeAll(() => page.goto(`${origin}/Vuv/index.html`));
afterAll(() => Promise.all([browser.close(), server.close(), otherServer.close()]));

/** What the page gets: status and text, or nothing when there was no answer. */
const ask = (url: string, method = 'GET', body?: object, headers: Record<string, string> = {}) =>
  page.evaluate(
    ([url, request]) =>
      fetch(url, request).then(
        async (answer) => [answer.status, await answer.text()],
        () => undefined,
      ),
    [url, { method, body: body && JSON.stringify(body), headers }] as const,
  );
const json = { 'Content-Type': 'application/json' };

describe.each([
  ['its own server', origin],
  ['another server', otherOrigin],
])('a page in the browser, with %s', (_, address) => {
  const features = `${address}/ServerCore/admin/featuresList`;
  beforeEach(async () => expect(await ask(`${address}/backoffice/reset`, 'POST', {}, json)).toEqual([204, '']));

  test('signs its requests and announces uploads', async () => {
    const headers = { ...new CrewClient(address, 'crew1').headers, ...uploadHeaders({ 'File-Length': '2' }) };
    const list = await ask(`${address}/ZVWeb/resources/users/crew1/notification`, 'GET', undefined, headers);
    expect(list?.[0]).toBe(200);
    expect((await ask(`${address}/Vuv/upload`, 'PUT', {}, headers))?.[0]).toBe(204);
    const requests = JSON.parse((await ask(`${address}/backoffice/requests`))![1] as string);
    expect(requests.map(({ method }: Recorded) => method)).toEqual(['GET', 'PUT']);
  });

  test('notices a cut on a connection that was kept open', async () => {
    await ask(features);
    expect(await ask(`${address}/backoffice/faults`, 'POST', { status: 0 }, json)).toEqual([204, '']);
    expect(await ask(features)).toBeUndefined();
    expect((await ask(features))?.[0]).toBe(200);
  });

  test('is woken by a notification', async () => {
    const greeting = JSON.stringify({ user: 'crew1', sessionKey: await new CrewClient(address, 'crew1').sessionKey() });
    const heard = page.evaluate(
      ([push, greeting]) =>
        new Promise<string>((done) => {
          const socket = new WebSocket(push);
          socket.onopen = () => socket.send(greeting);
          socket.onmessage = ({ data }) => done(data);
        }),
      [`${address.replace('http', 'ws')}/ZVWeb/push`, greeting] as const,
    );
    await vi.waitFor(async () => expect((await new Desk(address).requests()).at(-1)?.status).toBe(101));
    const notice = { Type: 'ORDER', Action: 'ADD', CorrelationKey: '4711' };
    expect(await ask(`${address}/backoffice/notify`, 'POST', { user: 'crew1', ...notice }, json)).toEqual([204, '']);
    expect(JSON.parse(await heard)).toMatchObject(notice);
  });
});

test.each([origin, otherOrigin])('pages of any origin may ask %s, with a credential', async (address) => {
  const headers = { Origin: 'https://crews.example', 'Access-Control-Request-Headers': 'authorization,file-length' };
  const answer = await fetch(`${address}/ZVWeb/resources/x`, { method: 'OPTIONS', headers });
  expect(answer.status).toBe(204);
  expect(answer.headers.get('Access-Control-Allow-Origin')).toBe('*');
  expect(answer.headers.get('Access-Control-Allow-Headers')).toBe('authorization,file-length');
});

test('browsers with different cookies have different back offices, where the server is told so', async () => {
  const ask = async (address: string, name: string) => {
    const headers = { Cookie: `a=1; backoffice=${name}` };
    await fetch(`${address}/ServerCore/admin/featuresList`, { headers });
    return (await (await fetch(`${address}/backoffice/requests`, { headers })).json()).length;
  };
  expect([await ask(origin, 'one'), await ask(origin, 'one'), await ask(origin, 'two')]).toEqual([1, 2, 1]);
  await new Desk(otherOrigin).reset();
  expect([await ask(otherOrigin, 'one'), await ask(otherOrigin, 'two')]).toEqual([1, 2]);
});

test('the development server keeps its own files and its own web socket', async () => {
  expect((await ask(`${origin}/@vite/client`))?.[0]).toBe(200);
  const opened = page.evaluate(
    (address) =>
      new Promise((done) => {
        const socket = new WebSocket(address, 'vite-ping');
        socket.onopen = () => done(true);
        socket.onerror = () => done(false);
      }),
    origin.replace('http', 'ws'),
  );
  expect(await opened).toBe(true);
});
