/*
 * Passes links of the supervisor app to `MobileApp.handleSupervisorAppRequest` and checks the
 * outcome, which depends on the link, the role in the session and whether a hand-off is set.
 * Stores, session and hand-off must therefore be in place before the link is handled.
 */
import { MobileApp } from 'Mobile/MobileApp';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { beforeEach, expect, test } from 'vitest';

const SUPERVISOR = { UserRole: 'Supervisor' };
const TECHNICIAN = { UserRole: 'TECHNICIAN' };

const calls: string[] = [];
const handOff = { start: () => calls.push('start'), failLogon: () => calls.push('failLogon') };

beforeEach(() => {
  // Empties the array in place, since the functions of `handOff` push to this very one.
  calls.length = 0;
  localStorage.clear();
});

// It leads to a call of the hand-off, or to notes: `supervisorLogon` and `supervisorStarted`.
test.each([
  { link: 'supv_state=S_ON', session: SUPERVISOR, handOff, leadsTo: ['start', null, null] },
  { link: 'supv_state=S_IN', session: SUPERVISOR, handOff, leadsTo: [undefined, null, 'true'] },
  { link: 'supv_state=S_ON', session: TECHNICIAN, handOff, leadsTo: ['failLogon', null, null] },
  { link: 'supv_state=S_IN', session: TECHNICIAN, handOff, leadsTo: ['failLogon', null, null] },
  { link: 'supv_state=S_ON', session: SUPERVISOR, leadsTo: [undefined, 'true', null] },
  { link: 'supv_state=S_IN', leadsTo: [undefined, null, 'true'] },
  { link: 'supv_state=S_OFF', session: SUPERVISOR, handOff, leadsTo: [undefined, 'false', null] },
  { link: 'supervisorlogoff=true', session: SUPERVISOR, handOff, leadsTo: [undefined, 'false', 'false'] },
])('a link of the supervisor app with $link, opened in the session $session', (given) => {
  createStores();
  if (given.session) getStore('UserSessionStore').add(given.session);
  // Rows without a hand-off set undefined here, which also removes the one that an earlier row
  // left on the shared `MobileApp`.
  MobileApp.supervisor = given.handOff;
  MobileApp.handleSupervisorAppRequest(`trekwell://start?${given.link}`);
  const notes = ['supervisorLogon', 'supervisorStarted'].map((key) => localStorage.getItem(key));
  // `calls[0]` is undefined when nothing was called. For a supervisor, S_ON gives 'start' and no
  // notes with a hand-off, but `supervisorLogon` 'true' without one.
  expect([calls[0], ...notes]).toEqual(given.leadsTo);
});
