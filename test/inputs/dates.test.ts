/*
 * Works the date and time fields as a user does, by clicks, keys and turning wheels, and checks
 * the values they hold and report. add creates a field and collects its changes in heard, open and
 * tap work the picker, turn moves one wheel, and shown reads all wheels from left to right. The
 * present moment is fixed to NOW, but timers stay real because the wheels need time to come to
 * rest. Patterns, time zone and window size are shared by the whole page, so they are put back
 * after a change.
 */
import { devicePatterns } from 'Morlan/common/devicePatterns';
import { Localization } from 'Morlan/mobile/common/Localization';
import { RecordType } from 'framework/data/RecordType';
import type { Container } from 'framework/ui/Container';
import type { Field } from 'framework/ui/Field';
import type { ItemConfig } from 'framework/ui/factory';
import { Root } from 'framework/ui/Root';
import type { Wheel } from 'framework/ui/Wheel';
import { device } from 'platform/Device';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/icons/icons.css';
import 'resources/styles/theme.css';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { browser } from '../platform/browser';
import { expectError } from '../support/setup';

/**
 * Has 33 seconds on purpose: a field takes the time to the minute, so they must be missing from
 * the result.
 */
const NOW = new Date(2026, 5, 9, 14, 27, 33);

let root: Root;
let pane: Container;
let heard: unknown[];

function add(config: ItemConfig): Field<Date | null> {
  const field = pane.add(config) as Field<Date | null>;
  field.on('change', (_, value) => heard.push(value));
  return field;
}

const open = () => userEvent.click(page.getByRole('combobox', { name: 'Finished' }));
const tap = (name: string) => userEvent.click(page.getByRole('button', { name }));
const wheels = () => page.getByRole('spinbutton').elements();
const wheel = (name: string) => root.down(`wheel#${name}` as string) as Wheel;
/** For the program it has gone at once, however long it slides. */
const isOpen = () => !!root.down('datetimepicker')?.isVisible;
/**
 * Reads the text announced to assistive technology, which names the chosen entry and not all that
 * are visible.
 */
const shown = () => wheels().map((element) => element.ariaValueText);

/** Turns a wheel as a finger does, and waits until it has come to rest. */
async function turn(name: string, text: string): Promise<void> {
  const { element, entries } = wheel(name);
  const index = entries.findIndex((entry) => entry.text === text);
  // Listens before the wheel moves, so that the event can't be missed.
  const rested = new Promise((resolve) => wheel(name).once('pick', resolve));
  // An entry is 48 pixels high, so index 5 lies at 240. The 10 pixels more leave the wheel between
  // two entries, and it has to settle on the nearer one by itself.
  element.scrollTop = index * 48 + 10;
  await rested;
}

beforeAll(() => {
  root = new Root();
  Localization.setLocalizedStrings({ Clear: 'Clear' });
});
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW });
  heard = [];
  pane = root.add({ xtype: 'container' });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  devicePatterns._timePattern = 'g:i A';
  root.removeAll({ destroy: true });
});

describe('the wheels', () => {
  test('and their buttons are seen whole on the smallest phone', async () => {
    const { innerWidth, innerHeight } = window;
    vi.spyOn(device, 'type', 'get').mockReturnValue('Phone');
    await page.viewport(320, 568);
    add({ xtype: 'datetimepickerfield', label: 'Finished' });
    await open();
    const parts = [...document.querySelectorAll('.m-datetimepicker :is(.ui-button, .ui-picked)')];
    // A part is cut if its text is wider than its own box or if it reaches past the 320 pixels of
    // the screen.
    const isCut = (part: Element) => part.scrollWidth > part.clientWidth || part.getBoundingClientRect().right > 320;
    // Six wheels and three buttons. Without this count, a selector that finds nothing would pass
    // the test.
    expect(parts).toHaveLength(9);
    const cut = parts.filter(isCut).map((part) => part.textContent);
    // The window is restored before the assertion, so that a failure doesn't leave the small size
    // to the following tests.
    await page.viewport(innerWidth, innerHeight);
    expect(cut).toEqual([]);
  });

  test.each([
    ['datetimepickerfield', '6/9/26 2:27 PM', ['Jun', '9', '2026', '02', '27', 'PM']],
    ['dateonlypickerfield', '6/9/26', ['Jun', '9', '2026']],
    ['timeonlypickerfield', '2:27 PM', ['02', '27', 'PM']],
  ] as const)('of an empty %s show the present moment, which Done takes to the minute', async (xtype, text, parts) => {
    const field = add({ xtype, label: 'Finished' });
    await open();
    expect(shown()).toEqual(parts);
    await tap('Done');
    expect(heard).toEqual([new Date(2026, 5, 9, 14, 27)]);
    expect([field.value, field.input.textContent]).toEqual([heard[0], text]);
    expect(isOpen()).toBe(false);
  });

  // Midnight and noon are the edge cases: on a clock of twelve hours 0 is 12 AM and 12 is 12 PM.
  // With 24 hours they are 00 and 12, and the wheel for AM and PM is gone.
  test.each([
    [0, 30, ['12', '30', 'AM'], ['00', '30']],
    [12, 15, ['12', '15', 'PM'], ['12', '15']],
    [13, 5, ['01', '05', 'PM'], ['13', '05']],
  ])('show %i:%i by the clock of the device', async (hour, minute, halfDay, fullDay) => {
    const value = new Date(2026, 5, 9, hour, minute);
    for (const [pattern, parts] of [['g:i A', halfDay] as const, ['H:i', fullDay] as const]) {
      devicePatterns._timePattern = pattern;
      const field = add({ xtype: 'timeonlypickerfield', label: 'Finished', value });
      await open();
      expect(shown()).toEqual(parts);
      await tap('Done');
      expect(field.value).toEqual(value);
      // The next round adds a field with the same label, and open needs that name to be unique.
      field.destroy();
    }
  });

  test('show the hour of the time zone that the device is in', async () => {
    // In June, 14:15 UTC is 15:15 in London, 16:15 in Berlin and 10:15 in New York, hence the
    // hours 03, 04 and 10.
    add({ xtype: 'timeonlypickerfield', label: 'Finished', value: new Date('2026-06-09T14:15:00Z') });
    const hours: unknown[] = [];
    for (const timezoneId of ['Europe/London', 'Europe/Berlin', 'America/New_York']) {
      // The zone changes while the field exists, so the hour has to be worked out at each opening.
      await browser('Emulation.setTimezoneOverride', { timezoneId });
      await open();
      hours.push(shown()[0]);
      await tap('Cancel');
    }
    await browser('Emulation.setTimezoneOverride', { timezoneId: '' });
    expect(hours).toEqual(['03', '04', '10']);
  });

  test('have no more days than the month', async () => {
    const field = add({ xtype: 'dateonlypickerfield', label: 'Finished', value: new Date(2023, 0, 31, 8, 15) });
    await open();
    // Each row goes on from the one before. April cuts the 31st to 30 and February to 28, and the
    // day doesn't rise again when 2024 or December offers more. 2100 is no leap year, while 2000
    // is one.
    for (const [name, text, day, days] of [
      ['month', 'Apr', 30, 30],
      ['month', 'Feb', 28, 28],
      ['year', '2024', 28, 29],
      ['year', '2100', 28, 28],
      ['year', '2000', 28, 29],
      ['month', 'Dec', 28, 31],
    ] as const) {
      await turn(name, text);
      expect([text, wheel('day').value, wheel('day').entries.length]).toEqual([text, day, days]);
    }
    await tap('Done');
    // The time is that of the present moment, 14:27, and not the 8:15 of the value before.
    expect(field.value).toEqual(new Date(2000, 11, 28, 14, 27));
  });

  test('end with their first and last entries, a hundred years from now', async () => {
    add({ xtype: 'dateonlypickerfield', label: 'Finished' });
    await open();
    const { element, entries } = wheel('year');
    expect([entries[0]!.value, entries.at(-1)!.value]).toEqual([1926, 2126]);
    // 201 entries are 200 steps apart, so the first and the last can both be brought to the
    // middle, and no further.
    expect(element.scrollHeight - element.clientHeight).toBe(200 * 48);
    await turn('year', '2126');
    expect(wheel('year').value).toBe(2126);
  });

  test('turn by keys and by a tap on an entry', async () => {
    const field = add({ xtype: 'datetimepickerfield', label: 'Finished', value: new Date(2026, 0, 31, 9, 0) });
    field.focus();
    // Month up to Feb, which cuts the day from 31 to 28; day down to 27; year ten up to 2036; hour
    // to its first entry, 01; minute to its last, 59.
    await userEvent.keyboard('{Enter}{ArrowUp}{Tab}{ArrowDown}{Tab}{PageUp}{Tab}{Home}{Tab}{End}');
    expect(shown()).toEqual(['Feb', '27', '2036', '01', '59', 'AM']);
    // Lets the wheels stop sliding after the keys, so that the click meets an entry that stands
    // still.
    await new Promise((done) => setTimeout(done, 400));
    await userEvent.click(page.getByText('Mar', { exact: true }));
    await tap('Done');
    expect(field.value).toEqual(new Date(2036, 2, 27, 1, 59));
    expect(document.activeElement).toBe(field.input);
  });
});

describe('when the clock goes back', () => {
  beforeAll(() => browser('Emulation.setTimezoneOverride', { timezoneId: 'Europe/London' }));
  afterAll(() => browser('Emulation.setTimezoneOverride', { timezoneId: '' }));

  // London puts the clock back at 01:00 UTC on this day, so 00:15 and 01:15 UTC both read 01:15
  // AM. The wheels look the same, and the field must remember which of the two hours is meant.
  test.each(['2026-10-25T00:15', '2026-10-25T01:15'])('%s stays in its hour', async (time) => {
    const field = add({ xtype: 'datetimepickerfield', label: 'Finished', value: new Date(`${time}:30Z`) });
    expect(field.value).toEqual(new Date(`${time}Z`));
    await open();
    expect(shown().slice(3)).toEqual(['01', '15', 'AM']);
    await turn('minute', '16');
    await tap('Done');
    expect(field.value).toEqual(new Date(`${time.replace('15', '16')}Z`));
  });
});

describe('a date field', () => {
  const value = new Date(2026, 2, 31, 8, 15);

  // The columns are the button, the value left in the field and the changes reported. Done reports
  // a change even if the same moment is chosen again.
  test.each([
    ['Cancel', value, []],
    ['Clear', null, [null]],
    ['Done', value, [value]],
  ])('after %s', async (button, left, changes) => {
    const field = add({ xtype: 'datetimepickerfield', label: 'Finished', value });
    await open();
    // Moves a wheel first, to show that Cancel and Clear discard the choice.
    if (button !== 'Done') await turn('month', 'Apr');
    await tap(button);
    expect([field.value, heard]).toEqual([left, changes]);
    await open();
    // The picker starts from the value again: March, not the April that was cancelled, and June
    // from the present moment once the field is empty.
    expect(shown()[0]).toBe(left ? 'Mar' : 'Jun');
  });

  test('that is empty changes neither by Cancel nor by Clear', async () => {
    const field = add({ xtype: 'dateonlypickerfield', label: 'Finished' });
    for (const button of ['Cancel', 'Clear']) {
      await open();
      await tap(button);
    }
    expect([field.value, heard]).toEqual([null, []]);
  });

  // In the object, months count from 1, so 3 equals the 2 of the Date. Seconds are cut off, while
  // an invalid date, a string or a bare number gives null.
  test.each([
    [{ year: 2026, month: 3, day: 31, hour: 8, minute: 15 }, value],
    [new Date(2026, 2, 31, 8, 15, 59, 999), value],
    [new Date(Number.NaN), null],
    ['2026-03-31', null],
    [1774944900000, null],
  ])('given %o holds %s', (given, held) => {
    expect(add({ xtype: 'datetimepickerfield', value: given } as ItemConfig).value).toEqual(held);
  });

  test('keeps a date that the device can’t write', () => {
    expectError('invalid format: date');
    devicePatterns._datePattern = '';
    const field = add({ xtype: 'dateonlypickerfield', value });
    // Restored before the assertions, because afterEach only resets the time pattern. The field
    // wrote its text when it was added, falling back to the notation of the browser.
    devicePatterns._datePattern = 'n/j/y';
    expect([field.value, field.input.textContent]).toEqual([value, value.toLocaleDateString()]);
  });

  test('forgets what was being chosen when its form takes another record', async () => {
    const type = new RecordType({ name: 'Test.Visit', fields: [{ name: 'End', type: 'date' }] });
    const form = pane.add({
      xtype: 'formpanel',
      record: type.create({ End: value }),
      items: [{ xtype: 'datetimepickerfield', name: 'End', label: 'Finished' }],
    });
    form.on('change', () => heard.push('change'));
    await open();
    // Both records hold the same date, so the picker has to close because of the new record itself
    // and not because of a different value. No change may be reported.
    form.record = type.create({ End: value });
    expect([isOpen(), heard]).toEqual([false, []]);
  });
});
