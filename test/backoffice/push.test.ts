import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { CrewClient } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
afterAll(stop);
beforeEach(() => desk.reset());
const key1 = await new CrewClient(origin, 'crew1').sessionKey();
const key2 = await new CrewClient(origin, 'crew2').sessionKey();
afterEach(() => vi.useRealTimers());

/** An open push socket, what it heard, and the code that it will be closed with. */
async function connect(greeting?: string | Buffer) {
  const socket = new WebSocket(`${origin.replace('http', 'ws')}/ZVWeb/push`);
  const heard: unknown[] = [];
  socket.on('message', (data) => heard.push(JSON.parse(data.toString())));
  const closed = new Promise((done) => socket.on('close', done));
  await new Promise((done) => socket.on('open', done));
  if (greeting) socket.send(greeting);
  return { heard, closed };
}

const greet = (user: string, sessionKey: string) => connect(JSON.stringify({ user, sessionKey }));
const admitted = (count: number) =>
  vi.waitFor(async () => expect((await desk.requests()).filter(({ status }) => status === 101)).toHaveLength(count));

test('a notification wakes every client of its user and no other', async () => {
  deployment().crew[1].logonID = 'Jörg B';
  const clients = [await greet('crew1', key1), await greet('CREW1', key1), await greet('J%C3%B6rg%20B', key2)];
  await admitted(3);
  await desk.notify('crew1', 'ORDER', '4711', 'ADD');
  await desk.notify('Jörg B', 'SWITCHING', '12');
  const order = expect.objectContaining({ Type: 'ORDER', Action: 'ADD', CorrelationKey: '4711' });
  const step = expect.objectContaining({ Type: 'SWITCHING', CorrelationKey: '12' });
  await vi.waitFor(() => expect(clients.map(({ heard }) => heard)).toEqual([[order], [order], [step]]));
  expect((await desk.requests())[0].body).toEqual({ user: 'crew1', sessionKey: '***' });
});

test.each([
  ['the session key of another', JSON.stringify({ user: 'crew1', sessionKey: key2 })],
  ['a missing one', '{"user": "crew1"}'],
  ['an unknown user', '{"user": "nobody", "sessionKey": ""}'],
  ['no JSON', 'crew1'],
])('%s closes the socket', async (_, greeting) => {
  expect(await (await connect(greeting)).closed).toBe(4401);
});

test('the desk cuts the sockets of one user', async () => {
  const [first, second] = [await greet('crew1', key1), await greet('crew2', key2)];
  await admitted(2);
  await desk.cutSockets('crew1');
  expect(await first.closed).toBe(1006);
  await desk.notify('crew2', 'ORDER', '4711', 'ADD');
  await vi.waitFor(() => expect(second.heard).toHaveLength(1));
});

test('a session key outlives the server', async () => {
  const restarted = await startBackOffice();
  expect(await new CrewClient(restarted.origin, 'crew1').sessionKey()).toBe(key1);
  restarted.stop();
});

test('too long a greeting closes the socket and harms nobody else', async () => {
  expect(await (await connect('x'.repeat(10_000))).closed).not.toBe(4401);
  await greet('crew1', key1);
  await admitted(1);
});

test('a client that says nothing is closed after a few seconds', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const { closed } = await connect();
  vi.advanceTimersByTime(5000);
  expect(await closed).toBe(4401);
});
