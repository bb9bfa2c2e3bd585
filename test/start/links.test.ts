import { MobileApp } from 'Mobile/MobileApp';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';

const SERVER = 'http://client.example/?host=a.example&port=8443';
const KEYS = ['serverhost', 'serverport', 'serverprotocol', 'servername', 'supportemail', 'newUrl'];
const kept = (...keys: string[]) => keys.map((key) => localStorage.getItem(key));

beforeEach(() => {
  localStorage.clear();
  vi.spyOn(history, 'replaceState').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

describe('a link that sets the server', () => {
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
    { link: `${SERVER}&protocol=ftp`, leadsTo: KEYS.map(() => null) },
    { link: 'https://client.example/?host=&port=1', leadsTo: KEYS.map(() => null) },
    { link: 'https://client.example/', leadsTo: KEYS.map(() => null) },
  ])('leads to $leadsTo', async ({ link, leadsTo }) => {
    MobileApp.initialize(link);
    expect(kept('urlscheme')).toEqual([null]);
    await MobileApp.decideServerLink(false);
    expect(kept(...KEYS)).toEqual(leadsTo);
  });

  test('with the same server keeps its protocol, and a wipe that is still due', async () => {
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

  test('does not keep the client from starting where there is no room for it', async () => {
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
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
  MobileApp.handleOpenURL('trekwell://updateform?formid=2&formname=Twice&data={}');
  vi.runAllTimers();
  vi.useRealTimers();
  expect(kept('externalInterfaceURLScheme')).toEqual([expected]);
});
