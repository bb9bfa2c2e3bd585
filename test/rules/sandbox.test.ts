/*
 * Runs small scripts in a sandbox and checks what they can see, how values, dates and failures
 * cross its border, and how scripts that would never end are stopped. One sandbox is opened before
 * the tests and serves them all, so a test that breaks off a script also has to show that the next
 * one still runs. Expressions go through `evaluate`, which connects a small object to the script
 * and calls its `value`; scripts that only have to run or fail go straight to `scripts.run`.
 */
import { type Sandbox, sandbox } from 'platform/Sandbox';
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { browser } from '../platform/browser';

let scripts: Sandbox;

beforeAll(async () => {
  scripts = await sandbox.open(10_000);
});

/**
 * The expression is pasted into the source of a function that takes `host`, so it reaches the
 * given operations as `host.name()`. It becomes the body of an arrow function: text that starts
 * with a brace would be read as a block, so statements have to be wrapped in a call.
 */
const evaluate = (expression: string, operations = {}) =>
  scripts.connect<{ value(): any }>(`(host) => ({ value: () => ${expression} })`, 'test', operations)('value');

test('scripts see their language and each other, and nothing of the page', () => {
  scripts.run('var height = 12; function half(value) { return value / 2; }', 'one');
  scripts.run('var height = 14;', 'two');
  // Gives 7 only if the second script has replaced the 12 of the first: 14 / 2.
  expect(evaluate('half(height)')).toBe(7);
  const names = ['window', 'document', 'fetch', 'localStorage', 'importScripts', 'console', 'setTimeout'];
  expect(names.map((name) => evaluate(`typeof ${name}`))).toEqual(names.map(() => 'undefined'));
});

test.for([null, '', 'ağ 🔧', -2.5, false, new Date(2026, 2, 29, 2, 30), { items: [{ Qty: 2 }] }])(
  '%o gets in and out unchanged, as a copy',
  (value) => {
    const seen: unknown[] = [];
    // The comma operator sends one copy back to the host and returns another, so `seen` holds what
    // has crossed twice and `given` what came out as the result.
    const given = evaluate('(host.see(host.give()), host.give())', {
      give: () => value,
      see: (copy: unknown) => seen.push(copy),
    });
    expect([given, ...seen]).toEqual([value, value]);
    if (value instanceof Object) expect(given).not.toBe(value);
  },
);

describe('local time', () => {
  /** Runs here and in the sandbox: what `Date` makes of the days on which clocks change, and of one long ago. */
  function localTimes() {
    const show = (date: Date) => `${date.toISOString()} (${date.getDate()}. ${date.getHours()}:${date.getMinutes()})`;
    return ['2026-03-08', '2026-04-05', '2026-10-04', '2026-11-01', '1900-01-01'].flatMap((day) =>
      ['00:00', '01:00', '01:30', '02:00', '02:30', '03:00', '08:30'].map((time) => {
        // '2026-03-08-02:30' falls apart into 2026, 3, 8, 2 and 30. `Date` counts months from 0,
        // hence the 1 taken off below.
        const [year, month, date, hour, minute] = `${day}-${time}`.split(/\D/).map(Number) as [number, ...number[]];
        const made = new Date(year, month! - 1, date, hour, minute);
        const read = new Date(`${day}T${time}`);
        // Reaches the same local time by setters: from noon of the day before, one day on, then to
        // the hour, which may be one that the clocks skip or repeat.
        const moved = new Date(year, month! - 1, date! - 1, 12);
        moved.setDate(moved.getDate() + 1);
        moved.setHours(hour!, minute);
        // An hour of elapsed time can end in the second pass of a repeated hour, and setting the
        // minutes there shows which pass the setter keeps to.
        const later = new Date(made.getTime() + 3_600_000);
        later.setMinutes(15);
        return `${day} ${time} ${[made, read, moved, later].map(show)}`;
      }),
    );
  }

  // An empty identifier lifts the override, also after a failed test, so that no zone leaks into
  // the next one.
  afterEach(() => browser('Emulation.setTimezoneOverride', { timezoneId: '' }));

  test.for(['America/Los_Angeles', 'Australia/Sydney', 'Europe/Paris'])(
    'is that of the device in %s',
    async (timezoneId) => {
      await browser('Emulation.setTimezoneOverride', { timezoneId });
      // A function in a template gives its source text, so both sides run the same code. This
      // works only as long as `localTimes` uses nothing from outside its body.
      expect(evaluate(`(${localTimes})()`)).toEqual(localTimes());
    },
  );

  test('of what is no date stays invalid', () => {
    const dates = ['new Date(2026, undefined)', 'new Date("soon")', 'new Date(new Date().setHours("x"))'];
    expect(dates.map((date) => evaluate(date).getTime())).toEqual([Number.NaN, Number.NaN, Number.NaN]);
  });
});

test('a failure crosses in both directions with its text', () => {
  const fail = () => {
    throw new TypeError('no such order');
  };
  // `return` needs a function body, so the block is turned into `(() => { ... })()` before it is
  // used as an expression.
  expect(
    evaluate('{ try { host.fail() } catch (ex) { return String(ex) } }'.replace(/^/, '(() => ').concat(')()'), {
      fail,
    }),
  ).toBe('TypeError: no such order');
  expect(() => evaluate('nothing.here')).toThrow(/ReferenceError: .*nothing/);
  expect(() => scripts.run('throw "a text"', 'test')).toThrow('a text');
  expect(() => scripts.run('var = 1', 'test')).toThrow('SyntaxError');
});

test.for([
  ['an endless loop', 'while (true) {}'],
  ['one that catches everything', 'while (true) { try { while (true) {} } catch (ex) {} }'],
  ['a runaway pattern', '/^(a+)+$/.test("a".repeat(40) + "b")'],
] as const)('%s is stopped, and the next script runs', ([, script]) => {
  let now = 0;
  // Each reading of the clock is a second later than the last, so a limit measured by it is
  // reached after a few readings, without real waiting.
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 1000));
  expect(() => scripts.run(script, 'test')).toThrow('interrupted');
  vi.restoreAllMocks();
  expect(evaluate('1 + 1')).toBe(2);
});

test.for([
  ['long texts', "for (;;) all.push('x'.repeat(1e6) + all.length)"],
  ['objects, whatever fails', 'for (;;) try { for (;;) all.push({ all }); } catch { all.push({}); }'],
] as const)('a script that fills the memory with %s is stopped, and the next one runs', ([, script]) => {
  // The second run shows that the memory of the first was given back. The braces keep `all` local
  // to its block, so that it can be declared again.
  for (let run = 0; run < 2; run++) {
    expect(() => scripts.run(`{ const all = []; ${script} }`, 'test')).toThrow(/out of memory|interrupted/);
    expect(evaluate("'x'.repeat(1e6).length")).toBe(1e6);
  }
});

test('endless recursion ends in a failure, and the next script runs', () => {
  expect(() => scripts.run('(function again() { again(); })()', 'test')).toThrow(/stack overflow|call stack/i);
  expect(evaluate('1 + 1')).toBe(2);
});
