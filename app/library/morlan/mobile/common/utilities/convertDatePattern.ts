/** What a device writes for each part of a date, and the letter of `formatDate` for it. */
const LETTERS: { [part: string]: string } = {
  yyyy: 'Y',
  yy: 'y',
  MMMM: 'MM',
  MMM: 'M',
  MM: 'm',
  M: 'n',
  dd: 'd',
  d: 'j',
  hh: 'h',
  h: 'g',
  HH: 'H',
  H: 'G',
  mm: 'i',
  a: 'A',
  tt: 'A',
};

const PARTS = new RegExp(Object.keys(LETTERS).join('|'), 'g');

/** Turns a short date or time pattern of the device into one for `formatDate`. */
export function convertDatePattern(pattern: string): string {
  return pattern.replace(PARTS, (part) => LETTERS[part]!);
}
