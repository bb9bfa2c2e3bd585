/*
 * Checks how date texts are read and how dates, times and durations are written out. The browser
 * is put into a time zone whose offset isn't a whole number of hours, so a mix-up of local time
 * and UTC shows in the minutes as well. Reading is compared as UTC instants, writing as the local
 * text that a user sees.
 */
import { type DateKind, DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { formatDate, formatUtcDate } from 'Morlan/common/formatDate';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { browser } from '../platform/browser';
import { expectError } from '../support/setup';

/** Newfoundland is two and a half hours behind UTC in summer, three and a half in winter. */
beforeAll(() => browser('Emulation.setTimezoneOverride', { timezoneId: 'America/St_Johns' }));
afterAll(() => browser('Emulation.setTimezoneOverride', { timezoneId: '' }));

describe('a date is read from', () => {
  // A text without a zone counts as local time, even a bare date, which Date itself would take as
  // UTC: 2024-07-01 is local midnight, 02:30 UTC. Digits beyond milliseconds are cut off, not
  // rounded.
  test.each([
    ['2024-07-01T10:00:00Z', '2024-07-01T10:00:00.000Z'],
    ['2024-07-01T10:00:00.1234567Z', '2024-07-01T10:00:00.123Z'],
    ['2024-07-01 10:00:00,5+0200', '2024-07-01T08:00:00.500Z'],
    ['2024-07-01T10:00', '2024-07-01T12:30:00.000Z'],
    ['2024-01-01T10:00:00', '2024-01-01T13:30:00.000Z'],
    ['2024-07-01', '2024-07-01T02:30:00.000Z'],
    ['2024-07', '2024-07-01T02:30:00.000Z'],
    ['2024-07-01+02:00', '2024-06-30T22:00:00.000Z'],
    ['2024-07-01Z', '2024-07-01T00:00:00.000Z'],
    ['9:05', '2024-07-15T11:35:00.000Z'],
    ['23:59:58', '2024-07-16T02:29:58.000Z'],
    ['9:05:07Z', '2024-07-15T09:05:07.000Z'],
    ['09:05:07.25+02:00', '2024-07-15T07:05:07.250Z'],
  ])('%s', (text, instant) => {
    // This is 22:30 on 15 July in local time. A bare time takes the local day, not the UTC one, so
    // 9:05 becomes 11:35 UTC on the 15th; 9:05:07Z gets the 15th too, although it names a zone.
    vi.setSystemTime('2024-07-16T01:00:00Z');
    expect(DateTimeUtil.convertToDate(text)?.toISOString()).toBe(instant);
    vi.useRealTimers();
  });

  // A time on its own may name a zone only if it has seconds: 9:05Z is refused, while 9:05:07Z is
  // read.
  test.each(['', null, 'soon', '07/01/2024', '2024-13-01T10:00:00Z', '2024-07-01T10:00:00Z.', '9:05Z', '25:00'])(
    'nothing like %j',
    (value) => expect(DateTimeUtil.convertToDate(value)).toBe(null),
  );
});

describe('a date shows', () => {
  const evening = new Date('2024-07-05T02:34:00Z');

  // Seconds since 1970 are accepted as text under their own kind. The same number given as a plain
  // datetime yields null.
  test.each<[unknown, DateKind, string | null]>([
    [evening, 'date', '7/5/24'],
    [evening, 'time', '12:04 AM'],
    ['2024-07-04T15:35:00Z', 'datetime', '7/4/24 1:05 PM'],
    ['1720107300', '_epoch_to_datetime', '7/4/24 1:05 PM'],
    ['soon', 'datetime', null],
    ['', '_epoch_to_datetime', null],
    [1720107300, 'datetime', null],
    [new Date(Number.NaN), 'date', null],
  ])('%s as %s: %s', (value, kind, shown) => {
    expect(DateTimeUtil.getFormattedDateValue(value, kind)).toBe(shown);
  });

  test('in no way that a configuration made up', () => {
    expectError('DateTimeUtil.getFormattedDateValue invalid format: year');
    expect(DateTimeUtil.getFormattedDateValue(evening, 'year' as DateKind)).toBe(null);
  });

  test('by every letter of a pattern, in local time and in UTC', () => {
    // A backslash keeps the next character as it is, and characters without a meaning, such as the
    // brackets, pass through. The instant lies on 3 March locally and on 4 March in UTC, so day,
    // weekday and hour all differ while the epoch seconds agree.
    const pattern = String.raw`c D M j n y G g h A u U \Y\\ [T]`;
    const date = new Date('2009-03-04T02:03:04.005Z');
    expect(formatDate(date, pattern)).toBe(
      String.raw`2009-03-03T22:33:04-03:30 Tue Mar 3 3 09 22 10 10 PM 005 1236132184 Y\ [T]`,
    );
    expect(formatUtcDate(date, pattern)).toBe(
      String.raw`2009-03-04T02:03:04+00:00 Wed Mar 4 3 09 2 2 02 AM 005 1236132184 Y\ [T]`,
    );
  });
});

test('time entries show their day above their time, and hours and minutes', () => {
  expect(DateTimeUtil.gridDateTimeRenderer(new Date(2024, 6, 4, 13, 5))).toBe('7/4/24<br>1:05 PM');
  // The renderers are handed to map as bare functions, so they have to work without their class as
  // this.
  expect([null, new Date(Number.NaN)].map(DateTimeUtil.gridDateTimeRenderer)).toEqual(['', '']);
  // The sign is set apart before the split: -65 is 65 minutes, 1:05, with a minus in front. Zero
  // shows as nothing, like a missing value.
  expect([5, 61, 600, -65, 0, null, 'x'].map(DateTimeUtil.gridDurationRenderer)).toEqual([
    '0:05',
    '1:01',
    '10:00',
    '-1:05',
    '',
    '',
    '',
  ]);
});

test('durations are whole minutes', () => {
  const start = new Date(2024, 6, 4, 13, 5);
  const after = (seconds: number) => new Date(start.getTime() + seconds * 1000);
  // Minutes are rounded down, not towards zero: 59 seconds give 0, but one second before the start
  // gives -1.
  expect([59, 60, -1].map((seconds) => DateTimeUtil.calculateDurationMinutes(start, after(seconds)))).toEqual([
    0, 1, -1,
  ]);
  expect(DateTimeUtil.calculateDurationMinutes('13:05', start)).toBe(0);
});
