/*
 * Tests signing in to the back office, from checking and changing a password to beginning and
 * ending a session, and the record that a client keeps of its user. `authenticate` and `change`
 * send the credentials in the body, while `logOn` uses those its `CrewClient` was made with.
 * `outcome` turns each answer into a pair of status and body, so that one comparison covers both.
 * Changed passwords, sessions and forms stay on the shared server until the desk resets it before
 * the next test.
 */
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { pushPort } from '../../backoffice/resources/userState.ts';
import { CrewClient } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
afterAll(stop);
beforeEach(() => desk.reset());

const crew1 = new CrewClient(origin, 'crew1');

/** The HTTP status of an answer, and what its body says, if it has one. */
async function outcome(request: Promise<Response>): Promise<[number, any?]> {
  const answer = await request;
  // Read as text first, because `json()` would throw on the empty body of a 204.
  const body = await answer.text();
  return body ? [answer.status, JSON.parse(body)] : [answer.status];
}

const authenticate = (LogonID: string, Password: string) =>
  outcome(new CrewClient(origin, 'nobody').put('auth/authenticate', { LogonID, Password }));
const change = (OldPassword: string, NewPassword: string) =>
  outcome(new CrewClient(origin, 'nobody').put('auth/changepassword', { LogonID: 'crew3', OldPassword, NewPassword }));

/**
 * The HTTP status is 401 here and for a wrong password alike, so a client has to look at `Status`
 * in the body: 1 means expired, 401 means wrong.
 */
const expired = [401, { Status: 1, Message: 'The password has expired.' }];
const wrong = [401, { Status: 401, Message: 'The user name or the password is wrong.' }];

test('a client learns whether the password is right, or has expired', async () => {
  // The case of the user name does not matter: CREW1 is let in with the password of crew1.
  expect(await authenticate('CREW1', 'crew1')).toEqual([204]);
  expect(await authenticate('crew1', 'crew2')).toEqual(wrong);
  expect(await authenticate('nobody', '')).toEqual(wrong);
  // The password of crew3 has expired, but only someone who knows it is told so. With another
  // password the answer is the usual one.
  expect(await authenticate('crew3', 'wrong')).toEqual(wrong);
  expect(await authenticate('crew3', 'crew3')).toEqual(expired);
});

test('an expired password opens nothing until it is changed, and is back after a reset', async () => {
  expect(await outcome(new CrewClient(origin, 'crew3').logOn())).toEqual(expired);
  // Both refusals have to come before the change that succeeds, since they count on the old
  // password being unchanged. The first fails on the old password, the second because the new one
  // is the same.
  expect(await change('wrong', 'new')).toEqual([401, expect.objectContaining({ Status: 401 })]);
  expect(await change('crew3', 'crew3')).toEqual([400, expect.objectContaining({ Status: 400 })]);
  // A letter outside ASCII and a colon must both survive the change and the log-on that follows.
  expect(await change('crew3', 'ä:1')).toEqual([204]);
  expect((await new CrewClient(origin, 'crew3', 'ä:1').logOn()).status).toBe(200);
  // Once changed, the old password is merely wrong and no longer expired.
  expect(await outcome(new CrewClient(origin, 'crew3').logOn())).toEqual(wrong);
  await desk.reset();
  expect(await authenticate('crew3', 'crew3')).toEqual(expired);
});

describe('a session', () => {
  test('begins with all that the client has to know, goes on, and ends', async () => {
    // A coordinate may come as a number or as a string of digits; this log-on has one of each.
    expect(await outcome(crew1.logOn({ Latitude: 54.1, Longitude: '-2.3' }))).toEqual([
      200,
      {
        SessionKey: expect.any(String),
        PushPort: Number(new URL(origin).port),
        UserRole: expect.any(String),
        TimesheetOption: 3,
        SLR: true,
        AutoEnroute: expect.any(Boolean),
        AutoOnsite: expect.any(Boolean),
      },
    ]);
    // Reconnecting and logging off rely on the session that the log-on above has begun for the
    // same client.
    expect((await crew1.reconnect()).status).toBe(204);
    expect((await crew1.logOff()).status).toBe(204);
  });

  // A port in the host wins. Without one it is 80 for localhost and 443 for others, and the colons
  // within the brackets of `[::1]` must not be taken for the start of a port.
  test.each([
    ['localhost', 80],
    ['crews.example', 443],
    ['crews.example:8443', 8443],
    ['[::1]', 443],
  ])('with %s has its push socket on port %i', (host, port) => {
    expect(pushPort(host)).toBe(port);
  });

  // Each case breaks one rule. A blank latitude has to be refused although `Number(' ')` is 0,
  // while a longitude of 0 is a value and not a missing one. A time with fractions of a second is
  // refused too.
  test.each([
    [{ SoftwareVersion: '21.0.7' }, '"SoftwareVersion" must be 9.5.0.0.'],
    [{ SignatureID: 'another' }, '"SignatureID" must be that of this deployment.'],
    [{ SubmittedAt: '2026-03-01T08:00:00.123Z' }, '"SubmittedAt" must be a time in UTC such as 2026-03-01T08:00:00Z.'],
    [{ Latitude: 91, Longitude: 0 }, '"Latitude" must be a number of degrees up to 90.'],
    [{ Latitude: ' ', Longitude: 0 }, '"Latitude" must be a number of degrees up to 90.'],
    [{ Latitude: 54.1, Longitude: '' }, '"Latitude" and "Longitude" belong together.'],
  ])('does not begin with %o', async (members, Message) => {
    expect(await outcome(crew1.logOn(members))).toEqual([400, { Status: 400, Message }]);
  });

  test('begins and ends with what its forms say, where the deployment has them', async () => {
    // Replaces the data that `beforeEach` has just set up, which asks for no forms.
    await desk.resetWithSignOnForms();
    // A log-on that succeeds also has a body, but without `Message`, so `undefined` stands for
    // success below.
    const logOn = async (ExtendedData: unknown) => (await outcome(crew1.logOn({ ExtendedData })))[1].Message;
    const LogOnRecord = { '@xmlns': 'http://tarnbridge.example/records/LogOnRecord', LogOnOdometer: 48210 };
    expect(await logOn('')).toBe('The form for the start of the day is missing.');
    expect(await logOn({})).toBe('The form for the start of the day is missing.');
    expect(await logOn({ LogOnRecord: { ...LogOnRecord, LogOnOdometer: 'low' } })).toContain('a whole number');
    expect(await logOn({ LogOnRecord })).toBeUndefined();
    // Who is signed off by force has no form.
    expect((await crew1.logOff()).status).toBe(204);
  });
});

test('the record of a crew member is as the client sent it last', async () => {
  const UserRecord = { '@xmlns': 'http://tarnbridge.example/records/UserRecord' };
  // The first vehicle comes again at the end, so a server that kept the earlier record, or
  // collected all of them, would fail.
  for (const LastVehicle of ['VAN-01', 'VAN-02', 'VAN-01']) {
    const message = { SendUserDetails: { ExtendedData: { UserRecord: { ...UserRecord, LastVehicle } } } };
    expect((await crew1.put('users/crew1/userdetails', message)).status).toBe(204);
    // `toEqual` also makes sure that the namespace is not stored with the record.
    expect(deployment().member('crew1')!.userRecord).toEqual({ LastVehicle });
  }
});
