/*
 * Scans a barcode painted on a canvas and checks the field, its events and the state of the screen
 * afterwards. see puts the canvas in place of the camera, addField creates the field and collects
 * its edits in heard, and startScan presses the button. Where the moment of the result matters,
 * the scanner itself is replaced by a promise that the test resolves.
 */
import { Localization } from 'Morlan/mobile/common/Localization';
import type { Container } from 'framework/ui/Container';
import { busyMask } from 'framework/ui/masks';
import { Root } from 'framework/ui/Root';
import type { TextField } from 'framework/ui/TextField';
import { scanner } from 'platform/Scanner';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import 'resources/icons/icons.css';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { expectError } from '../support/setup';

/** "T-17" in the symbology Code 128. */
const BARS = '██ █  █    ██ ███   █ █  ██ ███  █ ███ ████ █  ███  ██ ██   ██ ██ ██   ███ █ ██';

let root: Root;
let pane: Container;
let heard: unknown[];
let camera: MediaStreamTrack;

/** A camera that sees these bars, or a blank wall. */
function see(bars: string): void {
  const canvas = document.createElement('canvas');
  canvas.width = 640;
  canvas.height = 360;
  const pen = canvas.getContext('2d')!;
  // A canvas stream gives a new frame only when something is drawn, so the picture is painted
  // again every 50 milliseconds for as long as the scanner may look.
  const timer = setInterval(() => {
    pen.fillStyle = 'white';
    pen.fillRect(0, 0, 640, 360);
    pen.fillStyle = 'black';
    // Every character is 5 pixels wide: the one at index 10 starts at 120 + 10 * 5 = 170.
    // Neighbours touch, so two in a row make one bar of 10 pixels.
    for (const [index, bar] of [...bars].entries()) if (bar === '█') pen.fillRect(120 + index * 5, 80, 5, 200);
    // The scanner ends the track when it is done, and that stops the painting too.
    if (camera?.readyState === 'ended') clearInterval(timer);
  }, 50);
  const stream = canvas.captureStream(20);
  camera = stream.getVideoTracks()[0]!;
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream);
}

function addField(config = {}): TextField {
  const field = pane.add({ xtype: 'barcode', label: 'Transformer', value: 'old', ...config });
  // Only edit is recorded, the event for what the user enters; setSilently must not show up here.
  field.on('edit', (_, value) => heard.push(value));
  return field;
}

const startScan = () => userEvent.click(page.getByRole('button', { name: 'Scan barcode' }));

beforeAll(() => {
  root = new Root();
  Localization.setLocalizedStrings({ NoCameraAvailable: 'No camera', CannotReadBarcode: 'Not readable' });
});
beforeEach(() => {
  heard = [];
  pane = root.add({ xtype: 'container' });
});
afterEach(() => {
  // Gives getUserMedia and the scanner back, or the next test would get the camera of this one.
  vi.restoreAllMocks();
  root.removeAll({ destroy: true });
});

// readOnly keeps the user from typing but not from scanning, so both fields behave alike.
test.each([{}, { readOnly: true }])('a scanned code takes the place of the text (%o)', async (config) => {
  see(BARS);
  const field = addField(config);
  await startScan();
  // The picture is really decoded, frame by frame, which can take a while on a slow machine.
  await expect.poll(() => field.value, { timeout: 15_000 }).toBe('T-17');
  expect([heard, document.activeElement]).toEqual([['T-17'], field.input]);
  // Whatever the scan opened must be gone: the mask over the screen, the camera and the dialog.
  expect([busyMask('screen'), camera.readyState, page.getByRole('dialog').elements()]).toEqual([
    undefined,
    'ended',
    [],
  ]);
});

test('the user can light up the code, or give up', async () => {
  // Without bars the scan finds nothing and stays open until the user cancels it.
  see('');
  // A canvas has no lamp, so the track only claims to have one. This has to follow see, which sets
  // the camera.
  vi.spyOn(camera, 'getCapabilities').mockReturnValue({ torch: true });
  const constrain = vi.spyOn(camera, 'applyConstraints').mockResolvedValue();
  const field = addField();
  await startScan();
  await userEvent.click(page.getByRole('button', { name: 'Light' }));
  expect(constrain).toHaveBeenCalledWith({ advanced: [{ torch: true }] });
  await expect.element(page.getByRole('button', { name: 'Light', pressed: true })).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'Cancel' }));
  expect([field.value, heard, camera.readyState, busyMask('screen')]).toEqual(['old', [], 'ended', undefined]);
});

test('a code that was scanned for another record is not taken', async () => {
  const field = addField();
  let answer!: (scan: { text: string; format: string; cancelled: boolean }) => void;
  // Keeps the resolve function, so that the test decides when the scan ends.
  vi.spyOn(scanner!, 'scan').mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await startScan();
  // Stands for another record filling the field during the scan. The text is the same as before,
  // so comparing texts would not reveal the change.
  field.setSilently('old');
  answer({ text: 'T-17', format: 'code_128', cancelled: false });
  // The mask goes when the scan has been dealt with; checking the value earlier would prove
  // nothing.
  await expect.poll(() => busyMask('screen')).toBeUndefined();
  expect([field.value, heard]).toEqual(['old', []]);
});

test('what rules make of a text typed before does not cost the scanned code', async () => {
  const form = root.add({ xtype: 'formpanel' });
  const field = form.add({ xtype: 'barcode', label: 'Transformer' });
  // The rule turns 't' into 'T' with setSilently, the same call that voids a scan in the test
  // before. Here it comes from the field's own edit, so the scan must still count.
  form.on('edit', () => field.setSilently(field.value.toUpperCase()));
  let answer!: (scan: { text: string; format: string; cancelled: boolean }) => void;
  vi.spyOn(scanner!, 'scan').mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await userEvent.type(field.input, 't');
  // Some devices leave the focus in the text.
  (page.getByRole('button', { name: 'Scan barcode' }).element() as HTMLElement).click();
  // The typed text is settled only now, which makes the rule run while the scanner is still open.
  field.settle();
  answer({ text: 'T-17', format: 'code_128', cancelled: false });
  await expect.poll(() => field.value).toBe('T-17');
});

// A camera that isn't there can fail in two ways with one message for the user. A refused
// permission gets a different one.
test.each([
  [new DOMException('Requested device not found', 'NotFoundError'), 'No camera'],
  [new Error(' Class not registered '), 'No camera'],
  [new DOMException('Permission denied', 'NotAllowedError'), 'Not readable'],
])('%s: the user is told', async (failure, message) => {
  // Only the refused permission is also logged as an error, so only then may one be expected.
  if (message === 'Not readable') expectError('Scanning barcode failed NotAllowedError: Permission denied');
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(failure);
  const field = addField();
  await startScan();
  await expect.element(page.getByRole('alertdialog', { name: 'Error' })).toHaveTextContent(message);
  await userEvent.click(page.getByRole('button', { name: 'OK' }));
  expect([field.value, busyMask('screen')]).toEqual(['old', undefined]);
});

test('a disabled field can’t be scanned into', () => {
  // Disabled takes the button away altogether, whereas a field that is only readOnly keeps it.
  addField({ disabled: true });
  expect(page.getByRole('button').elements()).toEqual([]);
});
