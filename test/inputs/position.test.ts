/*
 * Taps the position icon of a geofield in a real browser and checks what the field writes, shows
 * as its placeholder and reports as edits. The device is replaced by a spy that counts requests
 * and hands the resolver of its promise to `answer`, so each test decides through `find` when a
 * fix comes and what it holds. A request sets `answer`, so a tap on the icon has to precede
 * `find`.
 */
import { Localization } from 'Morlan/mobile/common/Localization';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import type { Container } from 'framework/ui/Container';
import { Root } from 'framework/ui/Root';
import type { TextField } from 'framework/ui/TextField';
import type { Fix } from 'platform/Location';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

/**
 * An accuracy of 10 is still taken without asking; a test below shows that 10.5 is not.
 */
const FIX: Fix = { latitude: 45.5, longitude: -73.25, altitude: 12, accuracy: 10, altitudeAccuracy: null };

let root: Root;
let pane: Container;
let field: TextField;
let heard: unknown[];
let answer: (fix: Fix | null) => void;
let requests: number;

const icon = () => page.getByRole('button', { name: 'Take position' });

/** Lets the device answer, and the field hear of it. */
async function find(fix: Fix | null): Promise<void> {
  answer(fix);
  // A timer runs after the promise callbacks that are already waiting, so the field has heard of
  // the fix by then.
  await new Promise((done) => setTimeout(done));
}

beforeAll(() => {
  root = new Root();
  Localization.setLocalizedStrings({
    ButtonApply: 'Apply',
    GpsGetInProgress: 'Finding...',
    GpsUnavailable: 'Unavailable',
    GpsNotAccurate: 'Use it anyway?',
  });
});
beforeEach(() => {
  heard = [];
  requests = 0;
  vi.spyOn(DevicePosition, 'getGeoLocation').mockImplementation(() => {
    requests++;
    return new Promise((resolve) => {
      answer = resolve;
    });
  });
  pane = root.add({ xtype: 'container' });
  field = pane.add({ xtype: 'geofield', label: 'Pole', value: '0' });
  field.on('edit', (_, value) => heard.push(value));
});
afterEach(() => {
  vi.restoreAllMocks();
  root.removeAll({ destroy: true });
});

// Latitude, longitude and altitude are joined by commas, with one more at the end; a null altitude
// leaves its place empty. The tiny latitude is there because plain conversion to a string would
// give 1e-7.
test.each([
  [{}, '45.5,-73.25,12,'],
  [{ altitude: null }, '45.5,-73.25,,'],
  [{ latitude: 0.0000001 }, '0.0000001,-73.25,12,'],
])('a fix with %o is written as %s', async (part, text) => {
  await userEvent.click(icon());
  // The second tap comes while the first request is still open, so the count stays at 1.
  await userEvent.click(icon());
  expect([field.value, field.placeholder, requests]).toEqual(['', 'Finding...', 1]);
  await find({ ...FIX, ...part });
  expect([field.value, field.placeholder, heard]).toEqual([text, '', ['', text]]);
});

test.each([
  ['Apply', '45.5,-73.25,12,'],
  ['Cancel', ''],
])('of a fix that is not accurate the user decides: %s', async (button, text) => {
  await userEvent.click(icon());
  await find({ ...FIX, accuracy: 10.5 });
  expect(field.value).toBe('');
  await userEvent.click(page.getByRole('button', { name: button }));
  expect([field.value, field.placeholder]).toEqual([text, '']);
  await userEvent.click(icon());
  expect(requests).toBe(2);
});

test('without a position it says so, and asks again at the next tap', async () => {
  await userEvent.click(icon());
  await find(null);
  expect([field.value, field.placeholder]).toEqual(['', 'Unavailable']);
  await userEvent.click(icon());
  await find(FIX);
  expect(field.value).toBe('45.5,-73.25,12,');
});

test('a position or an answer that was meant for another record changes nothing', async () => {
  await userEvent.click(icon());
  // A value set from outside ends the search: the placeholder goes, and the fix that comes late is
  // dropped.
  field.setSilently('1,2,3,');
  expect(field.placeholder).toBe('');
  await find(FIX);
  expect(field.value).toBe('1,2,3,');
  await userEvent.click(icon());
  await find({ ...FIX, accuracy: 50 });
  field.setSilently('1,2,3,');
  // The question is still open although the value has been replaced, so Apply must not write the
  // fix over it.
  await userEvent.click(page.getByRole('button', { name: 'Apply' }));
  expect(field.value).toBe('1,2,3,');
});

test('can be emptied but not typed', async () => {
  await userEvent.click(field.input);
  await userEvent.keyboard('1');
  expect(field.value).toBe('0');
  await userEvent.click(field.element.querySelector('.ui-clear')!);
  expect([field.value, heard, requests]).toEqual(['', [''], 0]);
});
