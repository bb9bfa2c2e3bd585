/*
 * Checks when the client opens the supervisor app by a link, what the link carries and which
 * questions come first. openLink is replaced by one that only records, so opened holds the links
 * in order, and localValues shows what the client remembers between steps. signIn stores a session
 * with a role and fires appActivated, which brings up the question when supervisorLogon was set to
 * true beforehand; answer then waits for the dialog and clicks a button.
 */
import { app } from 'Mobile/app';
import { MobileApp } from 'Mobile/MobileApp';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { localValues } from 'Morlan/mobile/common/localValues';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { Emergency } from 'Morlan/mobile/logic/Emergency';
import { Login } from 'Morlan/mobile/logic/Login';
import { Supervisor } from 'Morlan/mobile/logic/Supervisor';
import { otherApps } from 'platform/Apps';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { lines } from '../support/setup';

const OWN = 'oxvalewfmsupervisor://?host=a.example&port=8443';

/** The links by which the supervisor app was opened. */
const opened: string[] = [];

beforeAll(() => {
  createStores();
  getStore('CurrentUserStore').add({ LogonID: 'crew 1' });
  Supervisor.start();
});

beforeEach(() => {
  localStorage.clear();
  opened.length = 0;
  // The password has characters that would split a query if they went in unencoded.
  vi.spyOn(Login, 'getPassword').mockReturnValue('a&b=c +');
  // The result is true for one package id alone, so a link opened with another counts as not
  // opened.
  vi.spyOn(otherApps, 'openLink').mockImplementation(async (link, packageId) => {
    opened.push(link);
    return packageId === 'com.tov.vrsk.wfm.supervisor';
  });
});
afterEach(() => vi.restoreAllMocks());

function signIn(UserRole: string): void {
  // The session of an earlier test goes first, so that the new role is the only one.
  getStore('UserSessionStore').removeAll();
  getStore('UserSessionStore').add({ UserRole });
  app.fire('appActivated');
}

const question = () => document.querySelector('dialog')?.textContent ?? '';

async function answer(text: string, button: string): Promise<void> {
  await expect.poll(question).toContain(text);
  document.querySelector<HTMLElement>(`dialog [value=${button}]`)!.click();
}

test('the log-off link names the server before anybody signs in', async () => {
  localValues.set('serverhost', 'a.example');
  localValues.set('serverport', '8443');
  await Supervisor.stopSupervisor();
  expect(opened).toEqual([`${OWN}&logoff`]);
});

test('the app starts with the user’s credential, which no log line has', async () => {
  setHostUrl('a.example', '8443', 'https');
  for (const [key, value] of [
    ['servername', 'Depot 1'],
    ['supportemail', 'help@desk.example'],
    ['serverprotocol', 'https'],
  ] as const) {
    localValues.set(key, value);
  }
  await Supervisor.startSupervisor();
  const server = 'servername=Depot%201&supportemail=help%40desk.example&protocol=https';
  const [link = ''] = opened;
  // The 36 characters of the ID are replaced by a fixed word, so that the rest of the link can be
  // compared exactly, encoding included.
  expect(link.replace(/[\w-]{36}/, 'ID')).toBe(
    `${OWN}&${server}&userId=crew%201&password=a%26b%3Dc%20%2B&appSignatureID=ID&mobile_state=M_IN`,
  );
  const log = lines.map(({ message }) => message).join();
  expect(log).toContain('userId=crew%201&password=****&appSignatureID=****&mobile_state=M_IN');
  expect(log).not.toMatch(/a%26b/);
  expect(localValues.get('supervisorStarted')).toBe('true');
});

test('where it is not installed the crew member is told', async () => {
  vi.spyOn(otherApps, 'isAvailable').mockResolvedValue(false);
  // This call has to end while the question is still open; if it waited for the answer, the test
  // would never get to give it.
  await Supervisor.startSupervisor();
  await answer('SupervisorNotInstalled_Body', 'ok');
  expect([opened, localValues.get('supervisorStarted')]).toEqual([[], null]);
});

test.each([
  { role: 'Supervisor', asks: 'signed in as you', button: 'yes', leadsTo: 'userId' },
  { role: 'Supervisor', asks: 'signed in as you', button: 'no' },
  { role: 'TECHNICIAN', asks: 'no supervisor', button: 'yes', leadsTo: 'techlogon=true' },
])('a $role is asked before the app gets an answer, and says $button', async ({ role, asks, button, leadsTo }) => {
  // After the sign-in that it had asked for, and by a link that comes later.
  localValues.set('supervisorLogon', 'true');
  signIn(role);
  await expect.poll(question).toContain(asks);
  // Nothing is opened, and the request stays noted, until somebody answers.
  expect([opened, localValues.get('supervisorLogon')]).toEqual([[], 'true']);
  await answer(asks, button);
  await expect.poll(() => localValues.get('supervisorLogon')).toBe('false');
  MobileApp.handleSupervisorAppRequest('trekwell://start?supv_state=S_ON');
  await answer(asks, button);
  // With yes there is one link for the sign-in and one for the later request, so 2. The row
  // without leadsTo expects 0, and the loop below then has nothing to check.
  await expect.poll(() => opened.length).toBe(leadsTo ? 2 : 0);
  for (const link of opened) expect(link).toContain(leadsTo);
});

test('in an emergency nobody is asked, and the matter is closed', async () => {
  vi.spyOn(Emergency, 'isUnderWay', 'get').mockReturnValue(true);
  localValues.set('supervisorLogon', 'true');
  signIn('SUPERVISOR');
  await expect.poll(() => localValues.get('supervisorLogon')).toBe('false');
  expect([question(), opened]).toEqual(['', []]);
});
