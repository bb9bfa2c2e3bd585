/*
 * Checks what the client says in its messages and requests: server addresses, UTC timestamps, JSON
 * text, rounded times, the device's identity, the sender and the position. createStores runs
 * before each test, and the tests then fill the stores that these functions read. A faked clock
 * and a faked position allow the expected texts to be written out in full.
 */
import { getStore } from 'Mobile/store/getStore';
import { createStores } from 'Mobile/store/stores';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { getHostServer, getHostUrl, getSearchHostUrl, setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { generateDeviceID, getDeviceToken } from 'Morlan/mobile/common/utilities/deviceIdentity';
import { roundDateTime } from 'Morlan/mobile/common/utilities/roundDateTime';
import { addGeoAndSubmitTimeToJson, updateRequestRecord } from 'Morlan/mobile/common/utilities/submission';
import {
  convertDatetimeToUtc,
  getCurrentTimestamp,
  getCurrentTimestampNoSeconds,
  getFileNameTimestamp,
} from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { RecordType } from 'framework/data/RecordType';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { lines } from '../support/setup';

beforeEach(createStores);
// In a hook, the real clock comes back even after a failed expectation.
afterEach(() => vi.useRealTimers());

test('addresses are built on the server that was set last; an empty port is the usual one', () => {
  // All three parts differ from those of the second call, so anything left over from this one
  // would show in the addresses.
  setHostUrl('old', '1', 'http');
  setHostUrl('crews.example', '', 'https');
  // The colon stays when the port is empty. URL parsers accept that and take the default port of
  // the protocol, 443 for https.
  expect([getHostUrl(), getSearchHostUrl(), getHostServer()]).toEqual([
    'https://crews.example:/ZVWeb/resources/',
    'https://crews.example:/viewport/',
    'https://crews.example:',
  ]);
});

test('the server gets its time in UTC, without a fraction', () => {
  // Rounding up would turn 59.999 seconds into 03:05:00. The expected texts show that the rest is
  // cut off.
  vi.useFakeTimers({ now: Date.UTC(2026, 0, 2, 3, 4, 59, 999) });
  expect([
    getCurrentTimestamp(),
    getCurrentTimestampNoSeconds(),
    getFileNameTimestamp(),
    convertDatetimeToUtc(new Date(), 'Ymd_H:i:s'),
  ]).toEqual(['2026-01-02T03:04:59Z', '2026-01-02T03:04:00Z', '2026-01-02T03-04-59Z', '20260102_03:04:59']);
});

test('messages carry dates without a fraction, and texts that look like dates as they are', () => {
  const date = new Date('2026-01-02T03:04:05.678Z');
  const text = '2026-01-02T03:04:05.678Z';
  // The date and the text stand for the same moment. JSON.stringify turns a Date into a string
  // before a replacer gets it, so a replacer that looks at its value alone cannot tell the two
  // apart.
  const message = { date, text, list: [date, { date }], none: null, absent: undefined, unreadable: new Date('x') };
  expect(JSON.parse(toMessageText(message))).toEqual({
    date: '2026-01-02T03:04:05Z',
    text,
    list: ['2026-01-02T03:04:05Z', { date: '2026-01-02T03:04:05Z' }],
    none: null,
    unreadable: null,
  });
  expect(toMessageText(date)).toBe('"2026-01-02T03:04:05Z"');
  // The shorter form belongs to toMessageText alone: plain JSON.stringify still writes the
  // fraction.
  expect(JSON.stringify(date)).toBe(`"${text}"`);
});

test('times of time sheets move to the step that the deployment sets', () => {
  // Given and expected times both carry 30 seconds, so only the minutes move. The seconds do not
  // count either: 10:07:30 is exactly half of a 15-minute step and still goes down.
  const at = (hour: number, minute: number) => new Date(2026, 4, 14, hour, minute, 30);
  expect(roundDateTime('2026-05-14T10:07:00Z')).toBe('2026-05-14T10:07:00Z');
  // The minutes go to the nearest multiple of the step within the hour: 59 / 7 is about 8.4, so 8
  // * 7 = 56. For 55 / 10 = 5.5 the half goes up to 60, which is the next hour.
  const cases: [step: number, time: Date, rounded: Date][] = [
    [15, at(10, 7), at(10, 0)],
    [15, at(10, 8), at(10, 15)],
    [10, at(10, 55), at(11, 0)],
    [7, at(10, 59), at(10, 56)],
    [10, at(10, 0), at(10, 0)],
  ];
  for (const [RoundingTime, time, rounded] of cases) {
    // Each step has to replace the one before. With 10 still in force, 10:59 would become 11:00
    // instead of 10:56.
    getStore('ConfigStore').add({ obj: 'features', value: { Timesheet: { RoundingTime } } });
    expect(roundDateTime(time)).toEqual(rounded);
  }
});

test('a device keeps its id, and has a token once the push service has given one', () => {
  const id = generateDeviceID();
  // The form of a random UUID, version 4: the third group starts with 4, the fourth with 8, 9, a
  // or b.
  expect(id).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  expect([generateDeviceID(), localStorage.getItem('deviceID')]).toEqual([id, id]);
  expect(getDeviceToken()).toBe('');
  expect(lines).toContainEqual({ level: 'WARN', message: 'No devToken' });
  // The token is read again at each call, so the empty answer from before must not stick.
  getStore('ApplicationStore').add({ DeviceToken: 'abc' });
  expect(getDeviceToken()).toBe('abc');
});

test('requests say who sends them and from where, or nothing of the place', () => {
  getStore('CurrentUserStore').add({ LogonID: 'crew1' });
  const type = new RecordType({ name: 'Request', fields: [{ name: 'Latitude' }, { name: 'Longitude' }] });
  const place = vi.spyOn(DevicePosition, 'getGeoLatLong');
  // Each call stamps a new record, so no coordinates from the call before can remain in it.
  const stamp = (position: ReturnType<typeof DevicePosition.getGeoLatLong>) => {
    place.mockReturnValue(position);
    const { Latitude, Longitude, UserID } = updateRequestRecord(type.create()).data;
    return [Latitude, Longitude, UserID];
  };
  // A latitude of 0 is a real place on the equator. A test for truthiness would lose it.
  expect(stamp({ latitude: 0, longitude: 12.5 })).toEqual([0, 12.5, 'crew1']);
  expect(stamp({})).toEqual(['', '', 'crew1']);
  place.mockRestore();
});

test('what happens to a crew goes out with place and time', () => {
  vi.useFakeTimers({ now: Date.UTC(2026, 0, 2, 3, 4, 5) });
  const place = vi.spyOn(DevicePosition, 'getGeoLatLong').mockReturnValue({ latitude: 53.1, longitude: 0 });
  const message = { Unavailable: { Reason: 'Lunch' } };
  // The message is extended in place and returned, so the caller's own object carries the
  // additions, too.
  expect(addGeoAndSubmitTimeToJson('Unavailable', message)).toBe(message);
  expect(message.Unavailable).toEqual({
    Reason: 'Lunch',
    Latitude: 53.1,
    Longitude: 0,
    SubmittedAt: '2026-01-02T03:04:05Z',
  });
  place.mockReturnValue({});
  const bare = addGeoAndSubmitTimeToJson('Emergency');
  // Compared as text, because toEqual would overlook keys that are undefined. Unlike the request
  // records above, which get empty strings, this message has no coordinates at all.
  expect(toMessageText(bare)).toBe('{"Emergency":{"SubmittedAt":"2026-01-02T03:04:05Z"}}');
  place.mockRestore();
});
