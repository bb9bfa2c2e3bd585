/*
 * Plays sign-ins, sign-offs, alarms and restarts in a client page, against a desk that logs its
 * requests and answers chosen ones with faults. Each test starts with empty storage, a reset desk
 * and a new page; what is to outlast a restart has to be saved by then, hence the calls of `sync`.
 * `leaveMessage` queues one recognizable message, which `isMessageWaiting` finds on the device and
 * `senders` at the desk. For sessions that the server has ended, `guardSession` steps between the
 * client and the desk and turns requests away until the action in `awaited` comes.
 */
import { REQUEST_TIMEOUT } from 'Morlan/mobile/comm/request';
import { LOG_FILE } from 'Morlan/mobile/common/Email';
import { LogFile } from 'Morlan/mobile/common/LogFile';
import { files } from 'platform/Files';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Desk } from '../backoffice/Desk';
import { openClient } from '../support/openClient';
import { emptyBrowserStorage } from '../support/setup';

const PATIENCE = { timeout: 20_000 };
/**
 * The mark of the one message that the tests follow, both in the queue and in the log of the desk.
 */
const TIME = '1970-01-01T00:00:07Z';

const desk = new Desk(location.origin);
let page: Awaited<ReturnType<typeof openClient<'list'>>>;
/**
 * These are functions because the page, its window and its stores are replaced by a restart or a
 * new page.
 */
const client = () => page.window.client;
const screen = () => page.window.document;
const session = () => client().getStore('UserSessionStore').first?.data;

/** Who has the task pane before them, in an open session. */
const signedIn = () =>
  screen().querySelector('#btnpendingqueuemessage') &&
  session()?.LoggedOn &&
  client().getStore('CurrentUserStore').first?.data.LogonID;

/** Waits for a message box with this text, and presses one of its buttons. */
async function answer(text: string, button = 'ok'): Promise<void> {
  await expect.poll(() => screen().querySelector('dialog')?.textContent ?? '', PATIENCE).toContain(text);
  screen().querySelector<HTMLElement>(`dialog [value=${button}]`)!.click();
}

async function signIn(user: string, password?: string): Promise<void> {
  await client().signIn(user, password);
  await expect.poll(signedIn, PATIENCE).toBe(user);
}

/** Leaves the session of somebody who did something that the server hasn't learned of yet. */
async function leaveSession(LoginID: string): Promise<() => void> {
  await client().started;
  // An open session put directly into the store, so that the device looks used without a real
  // sign-in. `started` is awaited first, so that the client has finished starting before its store
  // is filled.
  client().getStore('UserSessionStore').add({ LoginID, LoggedOn: true, ServerPath: location.origin });
  return leaveMessage();
}

/** Gives what lets the queue go on. */
function leaveMessage(): () => void {
  // Held before the message is queued, so that it can't leave until the test allows it.
  const sendAgain = client().Comm.holdQueue();
  const message = { Acknowledgement: { OrderNumber: '1', UserID: 'crew2', SubmittedAt: TIME } };
  client().Comm.queuePutRequest(`${location.origin}/ZVWeb/resources/orders/1/acknowledgement`, JSON.stringify(message));
  return () => {
    sendAgain();
    // Releasing the queue only permits sending; restarting the timer sets it going.
    client().Comm.restartTimer();
  };
}

const messages = () => client().getStore('MessageLoStore');
const isMessageWaiting = () => messages().allRecords.some(({ data }) => String(data.params).includes(TIME));

/** On another device. */
async function changePassword(): Promise<void> {
  const body = JSON.stringify({ LogonID: 'crew2', OldPassword: 'crew2', NewPassword: 'new' });
  // Sent from the test and not through the client, which therefore still holds the old password.
  await fetch('/ZVWeb/resources/auth/changepassword', { method: 'PUT', body });
}

/** Whose right credential that message came with. */
async function senders(): Promise<(string | undefined)[]> {
  const requests = await desk.requests();
  // A 401 is left out, since the message then came with a credential that the server didn't
  // accept. Other failures count as arrivals.
  const arrived = requests.filter(({ body, status }) => body?.Acknowledgement?.SubmittedAt === TIME && status !== 401);
  return arrived.map(({ user }) => user);
}

/** Lets a table, that of waiting messages if not another one, refuse once to be emptied. */
function failToClear(table = 'MessageQueueLowPriorityModel'): void {
  const { prototype } = page.window.IDBObjectStore;
  const { clear } = prototype;
  // Patches the prototype in the window of the client, whose object stores are not those of the
  // test. It is a `function` because `this` has to be the store being cleared. The original is put
  // back before the throw, so the next attempt succeeds.
  prototype.clear = function (this: IDBObjectStore) {
    if (this.name !== table) return clear.call(this);
    prototype.clear = clear;
    throw new Error('full');
  };
}

beforeEach(async () => {
  await emptyBrowserStorage();
  await desk.reset();
  page = await openClient('list');
});

afterEach(() => page.close());

test('another user signs in only once nothing of the last one is left', async () => {
  await leaveSession('crew1');
  // Saves the message, which is looked for again after the restart.
  await messages().sync();
  failToClear();
  // Not awaited yet: the sign-in waits for the answers below, so awaiting it here would never end.
  const failing = client().signIn('crew2');
  await answer('last used by another user', 'yes');
  await answer('Failed to remove');
  await failing;
  // No box is left, nobody has the task pane, and the session of the last user is closed although
  // the removal has failed.
  expect([screen().querySelector('dialog'), signedIn(), session()?.LoggedOn]).toEqual([null, null, false]);

  await page.restart();
  await client().started;
  await expect.poll(isMessageWaiting, PATIENCE).toBe(true);
  // Whoever is at the sign-in card can have the log sent.
  await new LogFile().append('typed by crew1');
  await files.write(LOG_FILE, 'typed by crew1');
  const signingIn = client().signIn('crew2');
  await answer('last used by another user', 'yes');
  await signingIn;
  await expect.poll(signedIn, PATIENCE).toBe('crew2');
  // The message is gone from the device and has not reached the desk either: it was removed, not
  // sent under the name of the new user.
  expect([session()?.LoginID, isMessageWaiting(), await senders()]).toEqual(['crew2', false, []]);
  // The log is empty, while the other file no longer exists: `size` rejects, and `String` makes a
  // text of the failure that can be compared.
  expect([await new LogFile().read(), await files.size(LOG_FILE).catch(String)]).toEqual([
    '',
    expect.stringContaining('NOT_FOUND'),
  ]);
});

test('the last user can go on working where another one could not take over', async () => {
  const goOn = await leaveSession('crew2');
  failToClear();
  const failing = client().signIn('crew1');
  await answer('last used by another user', 'yes');
  await answer('Failed to remove');
  await failing;
  // The message of crew2 has survived the failed takeover and may now be sent.
  goOn();
  await signIn('crew2');
  await expect.poll(() => client().getStore('TaskDetailStore').count, PATIENCE).toBeGreaterThan(0);
});

test('a sign-off during which the page is loaded anew is finished, and leaves no secret', async () => {
  await signIn('crew2');
  const path = '/ZVWeb/resources/users/crew2/state';
  // Keeps the request of the sign-off open for a minute, so that the page can be loaded anew in
  // the middle of it.
  await desk.fault({ method: 'PUT', path, status: 503, delay: 60_000 });
  client().app.fire('forceLogOff');
  await answer('You will be signed out');
  // Only once the desk has the request is the sign-off really under way; an earlier restart would
  // test something else.
  await expect.poll(async () => (await desk.requests()).some((request) => request.path === path), PATIENCE).toBe(true);
  await page.restart();
  await client().started;
  // The client completes the sign-off by itself after the restart, and empties both the password
  // and the session key.
  await expect.poll(session).toMatchObject({ LoggedOn: false, Password: '', SessionKey: '' });
});

test('who is about to remove an alarm or unsent work is told whose it is', async () => {
  await leaveSession('crew1');
  session()!.IsInEmergency = true;
  // Gives the text of the question and then answers no, so that the device keeps everything and
  // the next reading starts from the same state.
  const read = async () => {
    const signingIn = client().signIn('crew2');
    await expect.poll(() => screen().querySelector('dialog')?.textContent, PATIENCE).toBeTruthy();
    const question = screen().querySelector('dialog')!.textContent;
    await answer('last used by another user', 'no');
    await signingIn;
    return question;
  };
  expect(await read()).toMatch(/crew1 has raised an emergency on this device.*crew1 has done work on this device/);
  // Refusing has kept the message and has signed nobody in.
  expect([isMessageWaiting(), signedIn()]).toEqual([true, null]);
  session()!.IsInEmergency = false;
  messages().removeAll();
  // A request that only fetches something is no work of crew1. The question still comes, but no
  // longer names anybody.
  client().Comm.queueGetRequest(`${location.origin}/ZVWeb/resources/orders/1/detailsonly`);
  expect(await read()).not.toContain('crew1');
});

test('answers that are none end a sign-in with a message, and leave what the device has', async () => {
  // A status of 200 alone is not enough: text that isn't the expected answer is treated like a
  // server that can't be reached.
  await desk.fault({ method: 'PUT', path: '/ZVWeb/resources/v2/', status: 200, body: '<html>' });
  await client().signIn('crew2');
  await answer('Cannot contact server');
  const elements = () => client().getStore('ConfigStore').getAllCount();
  const count = elements();
  // An element without its name makes the whole answer unusable. It has to be noticed before the
  // old elements are removed, which is why their count is compared.
  await desk.fault({ path: '/ZVWeb/resources/config/', status: 200, body: [{ value: 'nameless' }] });
  await client().signIn('crew2');
  await answer('Error retrieving configuration data');
  expect([screen().querySelector('.ui-mask'), signedIn(), elements()]).toEqual([null, null, count]);
  await signIn('crew2');
});

test('without room for a new configuration a sign-in goes on with the old one and its rules, if any', async () => {
  const version = () => client().getStore('ConfigStore').findAllExact('obj', 'DeployID')?.data.value;
  /** The version of the configuration that the rules belong to. */
  const rules = () => localStorage.getItem('ValidationVersion');
  await client().started;
  // On the first sign-in there is no older configuration to fall back on, so the same failure that
  // is passed over further down ends the attempt here.
  failToClear('ConfigModel');
  await client().signIn('crew2');
  await answer('Error retrieving configuration data');
  await signIn('crew2');
  const before = version();
  expect(rules()).toBe(before);

  // Gives the desk another version of the configuration, which the next sign-in would have to
  // store.
  await desk.configure('features', { ResumeLogin: true });
  await page.restart();
  await client().started;
  failToClear('ConfigModel');
  await signIn('crew2');
  // Both stay at the old version: new rules with an old configuration would not fit together.
  expect([version(), rules()]).toEqual([before, before]);

  await page.restart();
  await signIn('crew2');
  // With room again, configuration and rules move on together.
  expect(version()).not.toBe(before);
  expect(rules()).toBe(version());
});

test('without the server the password counts that the last sign-in had', async () => {
  await leaveSession('crew2');
  // Replaced by the password of the sign-in that follows; otherwise the last line, without the
  // server, would not get in.
  session()!.Password = 'an earlier one';
  await signIn('crew2');
  await page.restart();
  // Enough refusals for the three sign-ins below, so that none of them finds the server.
  await desk.fault({ method: 'HEAD', status: 503, times: 9 });
  await client().signIn('crew2', 'wrong');
  await answer('Please enter a valid user name and password');
  // The device can check only the user who was last signed in. Anybody else is told of the missing
  // connection, not of a wrong password.
  await client().signIn('crew1', 'crew2');
  await answer('cannot connect to the server');
  await signIn('crew2');
});

/** A server that is silent for long is so after a moment. */
function hurry(window: Window): void {
  const { setTimeout } = window;
  // Timers shorter than the time limit of a request keep their time; the others end after half a
  // second. The case with a delay of a minute thus runs into its limit quickly.
  const hurried = (work: () => void, time = 0) => setTimeout(work, time < REQUEST_TIMEOUT ? time : 500);
  Object.assign(window, { setTimeout: hurried });
}

test.each([
  { title: 'the feature list', fault: { path: '/ServerCore/', status: 503 } },
  { title: 'the authentication', fault: { path: '/ZVWeb/resources/auth/', status: 502 } },
  { title: 'the rules, in silence', fault: { path: '/ZVWeb/resources/config/validation', delay: 60_000 } },
  { title: 'the answer to Reconnect', fault: { action: 'Reconnect', status: 0, after: true } },
])('an open session goes on where a sign-in loses the service at $title', async ({ fault }) => {
  await signIn('crew2');
  leaveMessage();
  await messages().sync();
  // Opened anew instead of restarted, so that `hurry` can be given along to change the timers of
  // the new window.
  page.close();
  page = await openClient('list', { prepare: hurry });
  await desk.fault(fault);
  // Keeps the message on the device throughout the sign-in, so that the test can tell whether it
  // was lost.
  await desk.fault({ path: '/ZVWeb/resources/orders/1/', status: 503, times: 99 });
  await signIn('crew2');
  expect([screen().querySelector('dialog'), isMessageWaiting()]).toEqual([null, true]);
  await desk.liftFaults();
  client().Comm.restartTimer();
  await expect.poll(isMessageWaiting, PATIENCE).toBe(false);
  // Earlier arrivals may have been refused with a 503, so only the last one is checked: it came
  // with a valid credential of crew2.
  expect((await senders()).at(-1)).toBe('crew2');
});

test('a password that the server has accepted counts from then on, also where the service is away next', async () => {
  await signIn('crew2');
  await changePassword();
  await page.restart();
  // The authentication has accepted the new password by then, and only the step after it fails.
  // The password has to be kept all the same.
  await desk.fault({ action: 'Reconnect', status: 503 });
  await signIn('crew2', 'new');
  await page.restart();
  // One refusal for each of the two sign-ins below, which are therefore decided by what the device
  // has kept.
  await desk.fault({ path: '/ServerCore/', status: 503, times: 2 });
  await client().signIn('crew2');
  await answer('Please enter a valid user name and password');
  await signIn('crew2', 'new');
});

test('a server that refuses to go on with the session is asked for a new one, and then again to go on', async () => {
  await signIn('crew2');
  await page.restart();
  await client().started;
  const entries = client().getStore('TimesheetEntryStore');
  entries.add({});
  const refusal = { status: 403, body: { Message: 'Not now' } };
  await desk.fault({ path: '/ZVWeb/resources/v2/', times: 3, ...refusal });
  // Each refusal turns the flag round. The open session is first asked to go on; refused, it
  // counts as closed and the next attempt asks for a new one; refused again, the one after that
  // asks to go on. The session stays open on the device throughout.
  for (const isClosed of [true, false, true]) {
    await client().signIn('crew2');
    await answer('Not now');
    expect([session(), entries.count]).toMatchObject([{ LoggedOn: true, IsClosedByServer: isClosed }, 1]);
  }
  await signIn('crew2');
  await expect.poll(session).toMatchObject({ LoggedOn: true, IsClosedByServer: false });
  // Nobody has agreed to lose what the crew member has changed in a timesheet.
  expect(entries.count).toBe(1);
  const signOns = (await desk.requests()).filter(({ path }) => path.startsWith('/ZVWeb/resources/v2/'));
  const actions = signOns.map(({ body }) => Object.keys(body)[0]);
  // The first is the ordinary sign-in at the beginning, the next three were refused, and the last
  // one was accepted.
  expect(actions).toEqual(['Logon', 'Reconnect', 'Logon', 'Reconnect', 'Logon']);
});

/** A server that has ended the session refuses whatever the user says, until it accepts this. It has no time for others. */
let awaited = '';
/** How the client has asked to go on since. */
const signOns: string[] = [];

function guardSession(window: Window & typeof globalThis): void {
  const { fetch } = window;
  window.fetch = async (input, options) => {
    // Without an awaited action, and for addresses that concern no user, requests pass untouched.
    if (!awaited || !String(input).includes('/users/')) return fetch(input, options);
    // The first key of the body names the action. A request without a body has none and so never
    // matches.
    const action = Object.keys(JSON.parse(String(options?.body ?? '{}')))[0]!;
    if (String(input).includes('/v2/')) signOns.push(action);
    const refusal = new Response('', { status: action === 'Logon' ? 503 : 401 });
    // Only the awaited action reaches the desk. Once the desk accepts it, `awaited` is emptied and
    // the guard lets everything through.
    const response = action === awaited ? await fetch(input, options) : refusal;
    if (response.ok) awaited = '';
    return response;
  };
}

/** The client then knows its server from the start. */
async function openByLink(prepare?: typeof guardSession): Promise<void> {
  page.close();
  const query = `?host=${location.hostname}&port=${location.port}&protocol=http`;
  page = await openClient('list', { query, prepare });
}

const isInEmergency = async () => (await desk.member('crew2')).IsInEmergency;
/**
 * Counts the connections asked for so far, so the number never falls within a test.
 */
const sockets = async () => (await desk.requests()).filter(({ path }) => path === '/ZVWeb/push').length;

test.each([
  { title: 'goes on with it', accepted: 'Reconnect', said: ['Reconnect'] },
  { title: 'only begins a new one', accepted: 'Logon', said: ['Reconnect', 'Logon'] },
])('an alarm reaches a server that has ended the session and $title, and the crew works on', async (given) => {
  await signIn('crew2');
  // The first connection has to be there before the guard is set, or the count further down could
  // not tell a new one from a late one.
  await expect.poll(sockets, PATIENCE).toBe(1);
  const { SessionKey } = session()!;
  guardSession(page.window);
  // The list is shared by the tests and still holds what the last one has collected.
  signOns.length = 0;
  awaited = given.accepted;
  // Overwrites the key read above. The comparison with that key further down succeeds only if the
  // new sign-on has replaced this text.
  if (awaited === 'Logon') session()!.SessionKey = 'that of the ended session';
  client().Emergency.setEmergency();
  await expect.poll(isInEmergency, PATIENCE).toBe(true);
  expect([signOns, screen().querySelector('dialog')]).toEqual([given.said, null]);
  // Going on with the session keeps the one connection; a new session after a refused attempt
  // opens a second.
  await expect.poll(sockets, PATIENCE).toBe(given.said.length);
  client().Emergency.clearEmergency();
  await expect.poll(isInEmergency, PATIENCE).toBe(false);
  expect(session()).toMatchObject({ SessionKey, IsClosedByServer: false });
  expect(screen().querySelector('dialog')).toBeNull();

  client().Emergency.countDown();
  // Both forced sign-offs arrive while a countdown is running. The message about them is answered
  // after it was called off.
  client().app.fire('forceLogOff');
  client().app.fire('forceLogOff', 'notice');
  client().Emergency.callOff();
  await answer('You will be signed out');
});

test('an alarm gets through to an ended session after a restart, too, where days begin with a form', async () => {
  await desk.resetWithSignOnForms(0);
  await desk.setRules('LogOnRecord', 'ZVHE.validation.rules.LogOnRecord = {};');
  await desk.configure('features', { ResumeLogin: true });
  await openByLink(guardSession);
  await client().signIn('crew2');
  const submit = () => screen().querySelector<HTMLElement>('#btnextendedlogonsend:enabled');
  await expect.poll(submit, PATIENCE).toBeTruthy();
  submit()!.click();
  await expect.poll(() => session()?.LoggedOn, PATIENCE).toBe(true);
  // No action has this name, so the guard refuses whatever concerns the user until the client
  // marks the session as closed.
  awaited = 'nothing';
  client().Emergency.setEmergency();
  await expect.poll(() => session()!.IsClosedByServer, PATIENCE).toBe(true);
  await page.restart();
  // From here on a new session is accepted. The test signs nobody in: the client has to do so by
  // itself and get the alarm through without showing the form.
  awaited = 'Logon';
  await expect.poll(isInEmergency, PATIENCE).toBe(true);
  expect(screen().querySelector('dialog, #extendedlogonpanel')).toBeNull();
});

test.each([
  { left: 'a countdown', says: 'may not have reached anybody yet' },
  {
    left: 'an alarm that waits',
    isHeld: true,
    isRaised: true,
    says: 'may not have reached anybody yet',
  },
  { left: 'an alarm that the server knows', isRaised: true, says: 'Enter your password when you are safe' },
])('the sign-in card tells of $left, until somebody has signed in', async ({ isHeld, isRaised, says }) => {
  const notice = () => screen().querySelector('#signinemergency:not([hidden])')?.textContent;
  await signIn('crew2');
  // Keeps the alarm on the device, so that the server can't confirm it.
  if (isHeld) client().Comm.holdQueue();
  client().Emergency.countDown();
  if (isRaised) client().Emergency.setEmergency();
  if (isRaised && !isHeld) await expect.poll(isInEmergency, PATIENCE).toBe(true);
  // True for the countdown, which was not raised, and for the alarm held in the queue; false for
  // the one that the server has.
  await expect.poll(() => session()!.IsEmergencyUnconfirmed).toBe(isHeld || !isRaised);
  // The card is drawn after a restart and can only tell what was saved of the session.
  await client().getStore('UserSessionStore').sync();
  await page.restart();
  await expect.poll(notice, PATIENCE).toContain(says);
  await signIn('crew2');
  expect(session()).toMatchObject({ IsInEmergency: false, IsEmergencyUnconfirmed: false });
});

test('a client that signs in by itself goes on with the countdown', async () => {
  await desk.configure('features', { ResumeLogin: true });
  await openByLink();
  await signIn('crew2');
  client().Emergency.countDown();
  await client().getStore('UserSessionStore').sync();
  // No sign-in follows: the client resumes on its own, and the countdown must be visible again
  // without anybody's doing.
  await page.restart();
  const countdown = () => screen().querySelector('#emergencypanel')?.textContent;
  await expect.poll(countdown, PATIENCE).toContain('Seconds until your emergency');
});

test('a refused credential ends the session without losing a message, or what the crew has still to read', async () => {
  await signIn('crew2');
  const goOn = leaveMessage();
  // From now on the server refuses the credential that the client still uses, which shows as soon
  // as the queue goes on.
  await changePassword();
  for (const order of [1, 2]) client().app.fire('onReceiveNotification', `Refused: ${order}`, 'refusal');
  goOn();
  // One box holds the announcement and both refusals, in the order in which they came. The client
  // starts anew only after it was closed.
  await page.restart(() => answer('You will be signed out.Refused: 1Refused: 2'));
  await client().started;
  await expect.poll(isMessageWaiting, PATIENCE).toBe(true);
  expect(session()?.LoggedOn).toBe(false);
  await signIn('crew2', 'new');
  // Exactly one arrival: the message was kept through the refusal and is not sent twice after the
  // new sign-in.
  await expect.poll(senders, PATIENCE).toEqual(['crew2']);
});

test('what was refused while somebody signs off is read before the client starts anew, and nothing is sent meanwhile', async () => {
  await signIn('crew2');
  client().app.fire('performLogout');
  await answer('sign out', 'yes');
  // This notice is no refusal and does not hold up the sign-off: the box that appears is that of
  // the refusal after it.
  client().app.fire('onReceiveNotification', 'Timesheet submitted', true);
  client().app.fire('onReceiveNotification', 'Refused: 1', 'refusal');
  const message = () => screen().querySelector('dialog p')?.textContent;
  await expect.poll(message, PATIENCE).toBe('Refused: 1');
  // Arrives while the first refusal is still open, and has to wait for its own box instead of
  // replacing the text.
  client().app.fire('onReceiveNotification', 'Refused: 2', 'refusal');
  // Queues a message and lets the queue go on at once, in the middle of the sign-off.
  leaveMessage()();
  // Gives a message that should stay the time to leave. That it is still waiting after the restart
  // shows that it wasn't sent.
  await new Promise((done) => setTimeout(done, 500));
  await answer('Refused: 1');
  await expect.poll(message, PATIENCE).toBe('Refused: 2');
  await page.restart(() => answer('Refused: 2'));
  await client().started;
  await expect.poll(isMessageWaiting, PATIENCE).toBe(true);
});
