/*
 * Signs in while each fetch fails, with a session that is already stored, and checks that the
 * socket is opened with the stored port and key and closed at sign-off.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { getHostServer, setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { Login } from 'Morlan/mobile/logic/Login';
import { LoginSynchronization } from 'Morlan/mobile/logic/LoginSynchronization';
import { encryptPassword } from 'Morlan/mobile/logic/login/savedPassword';
import { push } from 'platform/Push';
import { expect, test, vi } from 'vitest';

test('a session that goes on without a network opens the socket it knows, and the sign-off closes it', async () => {
  createStores();
  // Has to come before the session is stored, since `getHostServer` supplies its server path.
  setHostUrl('server', '8443', 'https');
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  vi.spyOn(LoginSynchronization, 'loadCached').mockResolvedValue();
  const start = vi.spyOn(push, 'startSocket').mockReturnValue();
  const stop = vi.spyOn(push, 'stopSocket').mockReturnValue();
  getStore('UserSessionStore').add({
    LoginID: 'Jörg B',
    Password: encryptPassword('secret'),
    LoggedOn: true,
    ServerPath: getHostServer(),
    SessionKey: 'key',
    PushPort: 9443,
  });
  await Login.submitLogin('Jörg B', 'secret');
  // The port is the 9443 of the session, not the 8443 of the host. The name is encoded twice:
  // `Jörg B` becomes `J%C3%B6rg%20B`, and then each percent sign becomes `%25`.
  expect(start.mock.calls).toEqual([['server', 9443, 'J%25C3%25B6rg%2520B', 'key', true]]);
  await Login.logOff();
  expect(stop).toHaveBeenCalledOnce();
});
