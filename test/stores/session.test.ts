import { MobileApp } from 'Mobile/MobileApp';
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { beforeEach, describe, expect, test } from 'vitest';

beforeEach(() => {
  localStorage.clear();
  createStores();
});

describe('the session', () => {
  test('can be read before any store exists', async () => {
    const sessions = getStore('UserSessionStore');
    const [session] = sessions.add({ LoginID: 'crew1', LoggedOn: true, UserRole: 'SUPERVISOR', PushPort: 8081 });
    await sessions.sync();
    const values = { id: session!.id, LoggedOn: true, UserRole: 'SUPERVISOR', PushPort: 8081, IsInEmergency: false };
    expect(MobileApp.getUserSessionFromStorage()).toMatchObject(values);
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
