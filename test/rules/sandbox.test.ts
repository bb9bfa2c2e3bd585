import { type Sandbox, sandbox } from 'platform/Sandbox';
import { beforeAll, expect, test, vi } from 'vitest';

let scripts: Sandbox;

beforeAll(async () => {
  scripts = await sandbox.open(10_000);
});

const evaluate = (expression: string, operations = {}) =>
  scripts.connect<{ value(): any }>(`(host) => ({ value: () => ${expression} })`, 'test', operations)('value');

test('scripts see their language and each other, and nothing of the page', () => {
  scripts.run('var height = 12; function half(value) { return value / 2; }', 'one');
  scripts.run('var height = 14;', 'two');
  expect(evaluate('half(height)')).toBe(7);
  const names = ['window', 'document', 'fetch', 'localStorage', 'importScripts', 'console', 'setTimeout'];
  expect(names.map((name) => evaluate(`typeof ${name}`))).toEqual(names.map(() => 'undefined'));
});

test.for([null, '', 'ağ 🔧', -2.5, false, new Date(2026, 2, 29, 2, 30), { items: [{ Qty: 2 }] }])(
  '%o gets in and out unchanged, as a copy',
  (value) => {
    const seen: unknown[] = [];
    const given = evaluate('(host.see(host.give()), host.give())', {
      give: () => value,
      see: (copy: unknown) => seen.push(copy),
    });
    expect([given, ...seen]).toEqual([value, value]);
    if (value instanceof Object) expect(given).not.toBe(value);
  },
);

test('local time is that of the device', () => {
  expect(evaluate('new Date(2026, 6, 1)')).toEqual(new Date(2026, 6, 1));
});

test('a failure crosses in both directions with its text', () => {
  const fail = () => {
    throw new TypeError('no such order');
  };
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
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 1000));
  expect(() => scripts.run(script, 'test')).toThrow('interrupted');
  vi.restoreAllMocks();
  expect(evaluate('1 + 1')).toBe(2);
});

test('endless recursion ends in a failure, and the next script runs', () => {
  expect(() => scripts.run('(function again() { again(); })()', 'test')).toThrow(/stack overflow|call stack/i);
  expect(evaluate('1 + 1')).toBe(2);
});
