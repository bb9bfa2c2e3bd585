/*
 * Hands links to `MobileApp` and checks what they leave in `localStorage`. Links that set a server
 * go through two steps in order: `initialize` takes the link, then `decideServerLink` settles
 * whether its values are stored, and with `true` it may first ask in a dialog. Requests of another
 * application go through `handleOpenURL` instead, with fake timers. Storage is shared by all of
 * them, so it is emptied before each test.
 */
import { MobileApp } from 'Mobile/MobileApp';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';

const SERVER = 'http://client.example/?host=a.example&port=8443';
/**
 * The order counts: each `leadsTo` list gives its values in it, and the dialog test takes the last
 * one to be `newUrl`.
 */
const KEYS = ['serverhost', 'serverport', 'serverprotocol', 'servername', 'supportemail', 'newUrl'];
/**
 * A key that was never written gives null, so null in an expectation means that nothing was
 * stored, which differs from a stored 'false'.
 */
const kept = (...keys: string[]) => keys.map((key) => localStorage.getItem(key));

beforeEach(() => {
  localStorage.clear();
  vi.spyOn(history, 'replaceState').mockReturnValue();
});
// One test makes `setItem` throw; without this, the tests after it could store nothing.
afterEach(() => vi.restoreAllMocks());

describe('a link that sets the server', () => {
  // Without a `protocol` the link's own counts, and an https link stays https even with
  // `protocol=http`. A name of 31 characters is cut to 30, and `Nord%20%` stays as written, since
  // its lone percent sign cannot be decoded. An unknown protocol, an empty host, or a host or port
  // that would change where the address points leaves all the keys unset, not just the bad one.
  test.each([
    { link: SERVER, leadsTo: ['a.example', '8443', 'http', null, null, 'true'] },
    { link: SERVER.replace('http', 'https'), leadsTo: ['a.example', '8443', 'https', null, null, 'true'] },
    {
      link: `${SERVER}&protocol=HTTPS&servername=Nord%20%&supportemail=help%40desk.example`,
      leadsTo: ['a.example', '8443', 'https', 'Nord%20%', 'help@desk.example', 'true'],
    },
    {
      link: `${SERVER}&servername=${'x'.repeat(31)}`,
      leadsTo: ['a.example', '8443', 'http', 'x'.repeat(30), null, 'true'],
    },
    {
      link: `${SERVER.replace('http', 'https')}&protocol=http`,
      leadsTo: ['a.example', '8443', 'https', null, null, 'true'],
    },
    { link: `${SERVER}&protocol=ftp`, leadsTo: KEYS.map(() => null) },
    // Requests would go to `b.example`.
    { link: `${SERVER}@b.example`, leadsTo: KEYS.map(() => null) },
    { link: SERVER.replace('a.', 'b.example/a.'), leadsTo: KEYS.map(() => null) },
    // So begins what a browser opens at `/updateform`, also where it has the client by https.
    { link: 'trekwell://updateform?host=a.example&port=8443&protocol=http', leadsTo: KEYS.map(() => null) },
    { link: 'https://client.example/?host=&port=1', leadsTo: KEYS.map(() => null) },
    { link: 'https://client.example/', leadsTo: KEYS.map(() => null) },
  ])('leads to $leadsTo', async ({ link, leadsTo }) => {
    MobileApp.initialize(link);
    expect(kept('urlscheme')).toEqual([null]);
    await MobileApp.decideServerLink(false);
    expect(kept(...KEYS)).toEqual(leadsTo);
  });

  test('with the same server keeps its protocol, and a wipe that is still due', async () => {
    // The link says http and the storage https for the same host and port, and https stays. A
    // `newUrl` of 'true' survives the link, while 'done' becomes 'false'. Nobody answers a dialog
    // here, so the call has to settle without one.
    for (const [due, expected] of [
      ['true', 'true'],
      ['done', 'false'],
    ] as const) {
      localStorage.clear();
      const values = { serverhost: 'a.example', serverport: '8443', serverprotocol: 'https', newUrl: due };
      for (const [key, value] of Object.entries(values)) localStorage.setItem(key, value);
      MobileApp.initialize(SERVER);
      await MobileApp.decideServerLink(true);
      expect(kept('serverprotocol', 'newUrl')).toEqual(['https', expected]);
    }
  });

  // Rows without `asks` open no dialog: the address is the stored one, or too long at 255
  // characters. Markup, line breaks and direction marks are shown percent-encoded but stored as
  // they are. The Cyrillic letter in the last host looks like a Latin one, so the dialog shows the
  // `xn--` form. Only that row changes the server, hence its `newUrl` of 'true'.
  test.each([
    { link: `${SERVER}&supportemail=help%40desk.example`, asks: undefined },
    { link: `${SERVER}&supportemail=${'x'.repeat(255)}`, asks: undefined },
    {
      link: `${SERVER}&supportemail=help%40b.example`,
      asks: ['Support Email Address: help@b.example'],
      leadsTo: ['a.example', '8443', 'http', null, 'help@b.example', 'false'],
    },
    {
      link: `${SERVER}&supportemail=${encodeURIComponent('a<br>\n\u202E@b')}`,
      asks: ['Support Email Address: a%3Cbr%3E%0A%E2%80%AE@b'],
      leadsTo: ['a.example', '8443', 'http', null, 'a<br>\n\u202E@b', 'false'],
    },
    {
      link: `${SERVER.replace('a.example', encodeURIComponent('\u0430.example'))}&supportemail=help%40b.example`,
      asks: ['Server Host: xn--80a.example', 'Server Port: 8443', 'Support Email Address: help@b.example'],
      leadsTo: [encodeURIComponent('\u0430.example'), '8443', 'http', null, 'help@b.example', 'true'],
    },
  ])('asks a crew at work about $asks, and No changes nothing', async ({ link, asks, leadsTo }) => {
    const values = { serverhost: 'a.example', serverport: '8443', serverprotocol: 'http', newUrl: 'false' };
    for (const [key, value] of Object.entries(values)) localStorage.setItem(key, value);
    localStorage.setItem('supportemail', 'help@desk.example');
    const before = kept(...KEYS);
    // No comes first, because Yes overwrites the values that `before` holds. Where a row has no
    // `leadsTo`, both rounds expect the old values.
    for (const [answer, expected] of [
      ['no', before],
      ['yes', leadsTo ?? before],
    ] as const) {
      MobileApp.initialize(link);
      // Not awaited yet: the promise waits for the answer, so awaiting it before the click would
      // hang.
      const decided = MobileApp.decideServerLink(true);
      const lines = document.querySelector('[role=alertdialog] p')?.innerHTML.split('<br>');
      // The first line and the last two are fixed text around the questions. Splitting at `<br>`
      // also shows that a `<br>` inside a value adds no line of its own. Without a dialog this is
      // undefined, as is `asks`.
      expect(lines?.slice(1, -2)).toEqual(asks);
      expect(!!lines?.at(-1)?.includes('delete')).toBe(leadsTo?.at(-1) === 'true');
      document.querySelector<HTMLElement>(`[role=alertdialog] [value=${answer}]`)?.click();
      await decided;
      expect(kept(...KEYS)).toEqual(expected);
    }
  });

  test('does not keep the client from starting where there is no room for it', async () => {
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    // Both writes fail and are expected to be reported; an error that escaped from either call
    // below would fail the test.
    expectError('MobileApp.handleSupervisorAppRequest');
    expectError('MobileApp.storeServerLink');
    MobileApp.initialize(SERVER);
    await MobileApp.decideServerLink(false);
  });
});

test.each([
  [
    'trekwell://HostRequest/?formid=1&formname=Meter&data={"Read":"1/2"}',
    'trekwell:HostRequest?formid=1&formname=Meter&data={"Read":"1/2"}',
  ],
  ['trekwell://updateform?formid=1&formname=Meter&data=', null],
  ['trekwell://other?formid=1&formname=Meter&data={}', null],
])('a request of another application, %s, is kept when it is whole', (link, expected) => {
  vi.useFakeTimers();
  MobileApp.handleOpenURL(link);
  // This request is whole, but it arrives before the timers of the first have run. No row expects
  // it to be kept, not even where the first one is turned down.
  MobileApp.handleOpenURL('trekwell://updateform?formid=2&formname=Twice&data={}');
  vi.runAllTimers();
  vi.useRealTimers();
  expect(kept('externalInterfaceURLScheme')).toEqual([expected]);
});
