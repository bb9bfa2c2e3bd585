/*
 * Runs pieces of rule scripts and checks what they give and what they write into a record.
 * `evaluate` loads a rule that stores the results of several expressions as one array under
 * 'Pole.Result', lets `check` run it on a record, and reads the array from field F3. The later
 * tests hand whole statements to `loadRules` and look at the record: its values, its dirty state
 * and the changes noted for it. Decimal sign, language, time zone and clock are shared by all
 * tests, so those that change them set them back before they compare.
 */
import { devicePatterns } from 'Morlan/common/devicePatterns';
import { Internationalization } from 'Morlan/common/Internationalization';
import { ActiveRecordTracker } from 'Morlan/common/validation/ActiveRecordTracker';
import { describe, expect, test, vi } from 'vitest';
import { browser } from '../platform/browser';
import { check, loadRules } from './support';

/** What these expressions of a rule give. Dates are texts. */
async function evaluate(expressions: readonly string[]): Promise<unknown[]> {
  // `local` and `show` count months from 1, unlike `Date`: local(2026, 3, 28) is a day in March.
  // The expressions share one array literal, so if one of them throws, `setValue` is not reached
  // and there is no result for the others either.
  const name = await loadRules({
    all: `function local(y, m, d, h, min, s) { return new Date(y, m - 1, d, h || 0, min || 0, s || 0); }
      function show(date) { return [date.getFullYear(), date.getMonth() + 1, date.getDate(), date.getHours(), date.getMinutes()].join(' '); }
      get('String', 'Pole.Result').setValue([${expressions.join(', ')}]);`,
  });
  return check(name).data.F3;
}

describe('rules have operations on', () => {
  // Each key is the source of an expression, each value what it must give. Halves round upwards
  // with `moRound` (-2.5 to -2, 2.5 to 3), while `moToInteger` makes -3 of -2.5. 1.005 rounds to 1
  // because its binary value lies just below. Dividing 1 by a result tells 0 from -0. Day counts
  // ignore the time: from 23:00 on the 28th to 1:00 on the 30th are 2 days. Times ignore the day:
  // from 23:00 to 1:00 are -22 hours, or -79200 seconds.
  test.for([
    {
      kind: 'texts',
      results: {
        "'\\u00a0 ağ\\n'.moTrim()": 'ağ',
        "'🔧'.moLength()": 2,
        "' -7 '.moIsInteger()": true,
        "'12abc'.moIsInteger()": false,
        "'5.'.moIsInteger()": false,
        "''.moIsInteger()": false,
        "'1e3'.moToInteger()": 1,
        "'0x1A'.moToInteger()": 0,
        "'x'.moToInteger()": null,
        "'.5'.moToDecimal()": 0.5,
        "'-5.0'.moToDecimal()": -5,
        "'-5'.moIsDecimal()": false,
        "'5.'.moIsDecimal()": false,
        "'5 '.moIsDecimal()": false,
      },
    },
    {
      kind: 'formats of texts',
      results: {
        "'12-ab'.moMatchFormat('##-??')": true,
        "'123-ab'.moMatchFormat('##-??')": false,
        "'A\\nb'.moMatchFormat('A*')": true,
        "'x1'.moMatchFormat('[!0-9]*')": true,
        "'1x'.moMatchFormat('[!0-9]*')": false,
        "'a.b+c(d)[e]$^{1}\\\\'.moMatchFormat('a.b+c(d)([)e(])$^{1}\\\\')": true,
        "'axb'.moMatchFormat('a.b')": false,
        "'x'.moMatchFormat('[')": false,
      },
    },
    {
      kind: 'numbers and booleans',
      results: {
        '(1234.5675).moToString()': '1234.568',
        '(-0.0001).moToString()': '0',
        '(12.50).moLength()': 4,
        '(-2.5).moToInteger()': -3,
        '(-2.5).moRound(0)': -2,
        '(2.5).moRound(0)': 3,
        '(1.005).moRound(2)': 1,
        '(1234).moRoundUp(-2)': 1300,
        '(1.29).moRoundDown(1)': 1.2,
        'true.moToString()': 'True',
        'false.moToString()': 'False',
        'val.util.truncateRemainder(-10 / 3)': -3,
        '1 / val.util.truncateRemainder(-0.5) > 0': true,
      },
    },
    {
      kind: 'dates',
      results: {
        'local(2026, 3, 28, 14, 30).moDateToString()': '3/28/26',
        'local(2026, 3, 28, 14, 30).moTimeToString()': '2:30 PM',
        'local(2026, 3, 28, 14, 30).moDTToString()': '3/28/26 2:30 PM',
        'show(local(2026, 3, 28, 14, 30).moDTAddDays(4))': '2026 4 1 14 30',
        'local(2026, 3, 28, 23).moDateDaysBetween(local(2026, 3, 30, 1))': 2,
        'local(2026, 3, 28).moDTSecondsBetween(local(2026, 3, 27, 23, 59))': -60,
        'show(local(2026, 3, 28, 23, 30).moTimeAddSeconds(3600))': '2000 1 2 0 30',
        'local(2026, 3, 28, 23).moTimeSecondsBetween(local(2026, 5, 1, 1))': -79200,
        'show(local(2026, 3, 28).moToDateTime(local(2020, 1, 1, 7, 15)))': '2026 3 28 7 15',
        'show(val.util.getDate(2026, 2, 30))': '2026 3 2 0 0',
      },
    },
  ] as { kind: string; results: Record<string, unknown> }[])('$kind', async ({ results }) => {
    const expressions = Object.keys(results);
    const given = await evaluate(expressions);
    // The results come in the order of the keys and are matched by index. Comparing them as an
    // object makes a failure name the expression that differs.
    expect(Object.fromEntries(expressions.map((expression, index) => [expression, given[index]]))).toEqual(results);
  });

  test('what a language writes its own way', async () => {
    // The decimal sign and the locale are set separately. With a comma as the sign, '1.5' is no
    // decimal any more. The locale decides the letters: Turkish pairs i with İ and ı with I, so
    // 'iı' becomes 'İI'.
    devicePatterns._numberPatternDecimal = ',';
    Internationalization.setLocale('tr-TR');
    const results = await evaluate([
      "'1,5'.moToDecimal()",
      "'-1,5'.moToDecimal()",
      "'1.5'.moIsDecimal()",
      "',5'.moIsDecimal()",
      "'iı'.moUpperCase()",
      "'Iİ'.moLowerCase()",
    ]);
    // Set back before the comparison, so that a failure here does not leave later tests with a
    // comma and Turkish letters.
    devicePatterns._numberPatternDecimal = undefined;
    Internationalization.setLocale('en-US');
    expect(results).toEqual([1.5, -1.5, false, false, 'İI', 'ıi']);
  });
});

test('now is now, also in the hour that comes a second time', async () => {
  await browser('Emulation.setTimezoneOverride', { timezoneId: 'Europe/London' });
  // In London the clocks go back at 01:00 UTC on this day, so 01:15:30Z is the second 1:15:30 of
  // the night. A time put together from its local parts could land on the first, an hour earlier.
  // Only `Date` is faked, so timers go on working while the rule is loaded.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-10-25T01:15:30.250Z') });
  const times = await evaluate(['val.util.currentTime().getTime()', 'val.util.currentDateTime().getTime()']);
  vi.useRealTimers();
  await browser('Emulation.setTimezoneOverride', { timezoneId: '' });
  // The 250 milliseconds of the faked time are dropped by both operations.
  expect(times).toEqual([Date.parse('2026-10-25T01:15:30Z'), Date.parse('2026-10-25T01:15:30Z')]);
});

test('a rule that compares times leaves those in the record as they are', async () => {
  const name = await loadRules({
    all: "var at = get('DateTime', 'Pole.CheckedAt').value(); at.moTimeAddSeconds(60); at.setFullYear(1999);",
  });
  const F2 = new Date(2026, 4, 13, 9, 30);
  const record = check(name, { F2 });
  // Compares with a new date and not with `F2`: if the rule had changed that very object, a
  // comparison with itself would still succeed.
  expect([record.data.F2, record.isDirty]).toEqual([new Date(2026, 4, 13, 9, 30), false]);
});

test('a written value suits the type of the field, and is noted for the form', async () => {
  const name = await loadRules({
    all: `var at = new Date(2026, 4, 13, 9, 30, 15, 250), out = [];
      ['Date', 'Time', 'DateTime'].forEach(function (type) {
        var field = get(type, 'Pole.CheckedAt');
        field.setValue(at);
        out.push(field.value().getTime());
      });
      get('Date', 'Pole.CheckedAt').setValue('2026-05-13');
      get('String', 'Nowhere').setValue('lost');
      out.push(get('Date', 'Pole.CheckedAt').hasData(), get('String', 'Nowhere').hasData());
      get('String', 'Pole.Height').copyFrom(get('String', 'Parts'));
      get('String', 'Pole.Result').setValue(out);`,
  });
  const G7 = [{ Qty: 2 }];
  const record = check(name, { F2: new Date(), G7 });
  const { data } = record;
  // `setHours` returns milliseconds, as `getTime` does in the rule. A field used as 'Time' takes
  // the day of today and keeps only the time of what is written.
  const today = new Date().setHours(9, 30, 15, 250);
  // As 'Date' the moment falls back to midnight, as 'DateTime' it keeps its milliseconds. The text
  // '2026-05-13' leaves the date field without data, and a path that belongs to no field takes
  // nothing.
  expect(data.F3).toEqual([+new Date(2026, 4, 13), today, +new Date(2026, 4, 13, 9, 30, 15, 250), false, false]);
  // `copyFrom` gives the other field an equal list, not the same one, so a later change to one
  // does not show in the other.
  expect([data.F1, data.F1 === data.G7]).toEqual([G7, false]);
  // Each field is noted once, in the order of its first writing: F2 is written four times and
  // stands first. The unknown path leaves no trace.
  expect(ActiveRecordTracker.getChangedRecordFields(record)).toEqual(['F2', 'F1', 'F3']);
});

test('an invalid date empties the field, whatever its type', async () => {
  // Pairs each path with an accessor by index. 'Parts.MadeOn' leads into the items of a list,
  // where only that property becomes null and the item itself stays.
  const name = await loadRules({
    all: `['Pole.Height', 'Pole.CheckedAt', 'Pole.Result', 'Parts.MadeOn'].forEach(function (path, index) {
      get(['String', 'DateTime', 'Integer', 'DateTime'][index], path).setValue(new Date('soon'));
    });`,
  });
  const { data } = check(name, { F1: 12, F2: new Date(), F3: 'old', G7: [{ MadeOn: '2026-05-14' }] });
  expect([data.F1, data.F2, data.F3, data.G7]).toEqual([null, null, null, [{ MadeOn: null }]]);
});

test('what counts as data depends on the type of the field', async () => {
  const name = await loadRules({
    all: `get('String', 'Pole.Result').setValue(['String', 'Decimal', 'Boolean'].map(function (type) {
      return get(type, 'Pole.Height').hasData();
    }).join(' '));`,
  });
  const values = ['x', ' ', '12', false, 0, '', null];
  // Each row answers for String, Decimal and Boolean, in this order. Of these values 'x' is no
  // data for a decimal, the blank, `false` and 0 are data for all three, and '' and null for none.
  expect(values.map((F1) => check(name, { F1 }).data.F3)).toEqual([
    'true false true',
    'true true true',
    'true true true',
    'true true true',
    'true true true',
    'false false false',
    'false false false',
  ]);
});
