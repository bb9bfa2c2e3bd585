import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { beforeEach, describe, expect, test } from 'vitest';

beforeEach(() => {
  localStorage.clear();
  createStores();
});

describe('the session', () => {
  test('lies where the start script reads it, before any store exists', async () => {
    const sessions = getStore('UserSessionStore');
    const [session] = sessions.add({ LoginID: 'crew1', LoggedOn: true, UserRole: 'SUPERVISOR', PushPort: 8081 });
    await sessions.sync();
    const id = localStorage.getItem('usersessionstorage');
    expect(id).toBe(session!.id);
    const stored = JSON.parse(localStorage.getItem(`usersessionstorage-${id}`)!);
    expect(stored).toMatchObject({ LoggedOn: true, UserRole: 'SUPERVISOR', PushPort: 8081, IsInEmergency: false });
  });

  test('is there as soon as the stores are made, and gone when it was cleared', async () => {
    const sessions = getStore('UserSessionStore');
    sessions.add({ LoginID: 'crew1', LoggedOn: true, GpsTimeInterval: 60 });
    await sessions.sync();
    createStores();
    expect(getStore('UserSessionStore').first?.data).toMatchObject({ LoggedOn: true, GpsTimeInterval: 60 });
    await getStore('UserSessionStore').clearAllData('UserSessionModel');
    expect(localStorage).toHaveLength(0);
  });
});
