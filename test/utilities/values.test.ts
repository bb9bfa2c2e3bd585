/*
 * Checks small conversions of numbers, file names, date patterns and link parameters, each with a
 * table of ordinary and awkward inputs.
 */
import { convertDatePattern } from 'Morlan/mobile/common/utilities/convertDatePattern';
import { isImageExtension, isSupportedExtension } from 'Morlan/mobile/common/utilities/fileTypes';
import { getParam } from 'Morlan/mobile/common/utilities/getParam';
import { truncateDecimals } from 'Morlan/mobile/common/utilities/truncateDecimals';
import { expect, test } from 'vitest';

test('numbers are cut, never rounded', () => {
  // 4.35 * 100 is 434.99999999999994 in floating point, so simply multiplying and cutting would
  // give 4.34. 0.00000015 turns into the text 1.5e-7, which must not be cut to 1.5. Whatever is
  // not wholly a number gives null, even ' ' and true, which JavaScript would convert to 0 and 1.
  const cases: [unknown, number | string | undefined, number | null][] = [
    [0, 2, 0],
    [123.249, 2, 123.24],
    ['-12.345', '2', -12.34],
    ['12.00', 2, 12],
    [123.2, 0, 123],
    [4.35, 2, 4.35],
    [0.00000015, 2, 0],
    [1.5, undefined, 1.5],
    ['12abc', 2, null],
    [' ', 2, null],
    [true, 2, null],
    [undefined, 2, null],
  ];
  for (const [value, digits, expected] of cases) {
    // The value is compared along with the result, so a failure names its input.
    expect([value, truncateDecimals(value, digits)]).toEqual([value, expected]);
  }
});

test('files are told by the end of their names', () => {
  // Case is ignored, but the Turkish ı and İ are not taken for an i. A bare 'png' counts as an
  // ending.
  const images = ['IMG.PnG', 'png', 'roof.pdf.jpg', 'photo.jpeg', 'scan.gıf', 'scan.GİF', 'png.txt', undefined];
  expect(images.filter(isImageExtension)).toEqual(['IMG.PnG', 'png', 'roof.pdf.jpg']);
  expect(['report.Pdf', 'photo.jpg', 'notes.docx'].filter(isSupportedExtension)).toEqual(['report.Pdf', 'photo.jpg']);
});

test("a device's date patterns become those of the client", () => {
  const patterns = ['M/d/yy', 'dd.MM.yyyy', 'd MMM yyyy', 'h:mm a', 'HH:mm', 'hh:mm tt'];
  expect(patterns.map(convertDatePattern)).toEqual(['n/j/y', 'd.m.Y', 'j M Y', 'g:i A', 'H:i', 'h:i A']);
});

test('a link gives its parameters as they stand', () => {
  // Names are case-sensitive. A missing name gives '', one without = gives undefined, and a value
  // ends at the next =.
  const cases: [string, string, string | undefined][] = [
    ['app?host=a&port=443', 'port', '443'],
    ['app?host=a&port=443', 'Port', ''],
    ['x?flag&b=2', 'flag', undefined],
    ['x?data=a=b', 'data', 'a'],
    ['name=%20x', 'name', '%20x'],
  ];
  for (const [text, name, value] of cases) expect(getParam(text, name)).toBe(value);
});
