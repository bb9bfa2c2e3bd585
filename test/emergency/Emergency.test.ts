/*
 * Runs `Emergency` together with `Comm` against a stubbed `fetch`: the countdown, the alarm, its
 * end, and the resending of both. `answers` gives the server its replies one by one, and `heard`
 * collects events and messages in the order in which they happen, so that one list shows both.
 * Time is faked and moves with `pass`. Session and arrays are shared by the tests, so each test
 * has to use up its answers or drop them.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Emergency } from 'Morlan/mobile/logic/Emergency';
import { getSession } from 'Morlan/mobile/logic/login/session';
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { beginAnew, pass, SERVER } from '../comm/support';
import { expectError } from '../support/setup';

/** What the screen is told, and what reaches the server. */
const heard: (string | number)[] = [];
/** What the server answers next, a status or a text; 204 when there is nothing more. */
const answers: (number | string)[] = [];

beforeAll(() => {
  createStores();
  Comm.start();
  Emergency.start();
  getStore('CurrentUserStore').add({ LogonID: 'crew1' });
  getStore('UserSessionStore').add({ LoginID: 'crew1' });
  Emergency.on('countdown', (seconds) => heard.push(seconds));
  for (const event of ['raised', 'signInNeeded', 'confirmed', 'ended'] as const)
    Emergency.on(event, () => heard.push(event));
  vi.stubGlobal('fetch', async (url: string, { body }: RequestInit) => {
    // The client looks whether a page comes from a hotspot.
    if (url.endsWith('/MapProperties.json')) return new Response('{}');
    const answer = answers.shift() ?? 204;
    heard.push(`${Object.keys(JSON.parse(String(body)))[0]} ${answer}`);
    // The address is noted only where it is not the expected one, which then makes the comparison
    // fail. A text is sent with status 200, a number with no body.
    if (url !== `${SERVER}/ZVWeb/resources/users/crew1/state`) heard.push(url);
    return typeof answer === 'string' ? new Response(answer) : new Response(null, { status: answer });
  });
});
beforeEach(async () => {
  await beginAnew();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance', 'Date'] });
  heard.length = 0;
  // Ends whatever emergency the test before has left and waits for its message, so that a test
  // begins unlocked.
  Emergency.clearEmergency();
  await expectHeard('ended', 'ClearEmergency 204');
  await pass(100);
});

/** Waits until so much has been heard. What is stored in between takes some real time. */
async function expectHeard(...expected: typeof heard): Promise<void> {
  for (let tries = 0; tries < 40 && heard.length < expected.length; tries++) await pass();
  // Takes out everything and not just the expected part: anything extra fails here, and the next
  // call starts with an empty list.
  expect(heard.splice(0)).toEqual(expected);
}

const isLocked = () => getSession()!.data.IsInEmergency;

test('an emergency can be called off for ten seconds, and is raised then', async () => {
  Emergency.countDown();
  await pass(7000);
  Emergency.callOff();
  await pass(20_000);
  // The first number comes at once, so seven seconds lead from 10 to 3.
  expect(heard.splice(0)).toEqual([10, 9, 8, 7, 6, 5, 4, 3, 'ended']);
  Emergency.countDown();
  await pass(5000);
  // A second call does not start anew: 5000 + 4990 is ten milliseconds short of ten seconds since
  // the first one.
  Emergency.countDown();
  await pass(4990);
  expect([heard.splice(0), isLocked()]).toEqual([[10, 9, 8, 7, 6, 5, 4, 3, 2, 1], false]);
  await pass(10);
  await expectHeard('raised', 'Emergency 204', 'confirmed');
  expect(isLocked()).toBe(true);
});

test.each([
  { title: 'after a sleep it is raised at once', change: 60_000, left: 1000 },
  { title: 'a clock that is set back holds up nothing', change: -3_600_000, left: 8000 },
])('$title', async ({ change, left }) => {
  Emergency.countDown();
  await pass(2000);
  // Moves the date without running any timer. A minute ahead, the time is over and the next second
  // raises the alarm; an hour back, 2 + 8 seconds are still enough.
  vi.setSystemTime(Date.now() + change);
  await pass(left);
  expect(isLocked()).toBe(true);
});

test('the alarm goes out when the screen fails', async () => {
  expectError('no lock screen');
  Emergency.once('raised', () => {
    throw new Error('no lock screen');
  });
  Emergency.setEmergency();
  await expectHeard('raised', 'Emergency 204', 'confirmed');
});

test('the alarm waits for no other message, and is sent until the server takes it', async () => {
  expectError('Failed changing emergency state');
  expectError('Status=500');
  const page = '<!DOCTYPE html><title>Proxy</title>';
  // The first 503 goes to the other message, the second to the alarm. Thirty seconds later the
  // alarm is tried first and gets 500, then the other message gets 204. The page has status 200
  // but confirms nothing; the 204 that follows the end of the list does.
  answers.push(503, 503, 500, 204, page);
  Comm.queuePutRequest(`${SERVER}/ZVWeb/resources/users/crew1/state`, '{"Other":{}}');
  await expectHeard('Other 503');
  Emergency.setEmergency();
  await expectHeard('raised', 'Emergency 503');
  await pass(30_000);
  await expectHeard('Emergency 500', 'Other 204');
  Comm.setNetworkConnectivity(false);
  // Without a network nothing is tried, so no answer is used up.
  await pass(30_000);
  expect(heard).toEqual([]);
  Comm.setNetworkConnectivity(true);
  await pass(30_000);
  await expectHeard(`Emergency ${page}`);
  await pass(30_000);
  await expectHeard('Emergency 204', 'confirmed');
});

test('nor does the end of an emergency wait for another message', async () => {
  answers.push(503);
  Comm.queuePutRequest(`${SERVER}/ZVWeb/resources/users/crew1/state`, '{"Other":{}}');
  await expectHeard('Other 503');
  Emergency.clearEmergency();
  await expectHeard('ended', 'ClearEmergency 204', 'Other 204');
});

describe('the end of an emergency that the server refuses', () => {
  const MINUTE = 60_000;
  const refused = 'ClearEmergency 500';

  beforeEach(async () => {
    expectError('Failed changing emergency state');
    expectError('Status=500');
    // One refusal is used here, the other six after half a minute and after 1, 2, 4, 8 and 10
    // minutes more.
    answers.push(...Array(7).fill(500));
    Emergency.clearEmergency();
    await expectHeard('ended', refused);
  });

  /** Waits that long, and expects that nothing was sent before. */
  async function expectAfter(time: number, ...expected: typeof heard): Promise<void> {
    await pass(time - 1000);
    expect(heard).toEqual([]);
    await pass(1000);
    await expectHeard(...expected);
  }

  test('is sent again at growing intervals, whatever is called off meanwhile, until the server takes it', async () => {
    await expectAfter(MINUTE / 2, refused);
    // Calling off a countdown tells `ended` too, but it neither sends the end again nor shifts the
    // interval under way.
    Emergency.countDown();
    Emergency.callOff();
    await expectHeard(10, 'ended');
    for (const minutes of [1, 2, 4, 8, 10]) await expectAfter(minutes * MINUTE, refused);
    await expectAfter(10 * MINUTE, 'ClearEmergency 204');
    await pass(60 * MINUTE);
    expect(heard).toEqual([]);
  });

  test('is sent again after a restart', async () => {
    // The timers of the last run are gone.
    const release = Comm.holdQueue();
    vi.clearAllTimers();
    release();
    // The timer for the next try is cleared, yet the end is still known and goes out a minute
    // after this call.
    Emergency.repeatEnd();
    answers.length = 0;
    await expectAfter(MINUTE, 'ClearEmergency 204');
  });

  test('is forgotten with a new alarm, which does not wait for it', async () => {
    // One 400 takes the place of the six refusals left, so that the alarm gets 204.
    answers.splice(0, 7, 400);
    await expectAfter(MINUTE / 2, 'ClearEmergency 400');
    Emergency.setEmergency();
    await expectHeard('raised', 'Emergency 204', 'confirmed');
    await pass(60 * MINUTE);
    expect(heard).toEqual([]);
  });
});

test('a new alarm does not wait for the end of the last one, which the server may yet take', async () => {
  answers.push(400);
  Emergency.clearEmergency();
  await expectHeard('ended', 'ClearEmergency 400');
  Emergency.setEmergency();
  await expectHeard('raised', 'Emergency 204', 'confirmed');
  await pass(60 * 60_000);
  expect(heard).toEqual([]);
});

test('where the server has ended the session, a new sign-in is asked for, once in each interval', async () => {
  answers.push(401, 403, 401);
  Emergency.setEmergency();
  await expectHeard('raised', 'Emergency 401', 'signInNeeded');
  // Sends at once instead of after the interval. The 403 asks for no second sign-in; that comes
  // with the next regular try.
  Emergency.urge();
  await expectHeard('Emergency 403');
  await pass(30_000);
  await expectHeard('Emergency 401', 'signInNeeded');
  Emergency.urge();
  await expectHeard('Emergency 204', 'confirmed');
});

test('the answer to an earlier emergency confirms nothing', async () => {
  Comm.setNetworkConnectivity(false);
  Emergency.setEmergency();
  Emergency.clearEmergency();
  Emergency.setEmergency();
  await expectHeard('raised', 'ended', 'raised');
  Comm.setNetworkConnectivity(true);
  Comm.restartTimer();
  // All three messages go out in order, but the first 204 belongs to an alarm that has since
  // ended, so only the last one confirms.
  await expectHeard('Emergency 204', 'ClearEmergency 204', 'Emergency 204', 'confirmed');
  expect(isLocked()).toBe(true);
});
