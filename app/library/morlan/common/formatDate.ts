/** Writes a part of a date. The date's UTC fields are what shows; `offset` is how many minutes that is from UTC. */
type Writer = (date: Date, offset: number) => string | number;

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
const MINUTE = 60_000;

function digits(count: number, number: number): string {
  return String(number).padStart(count, '0');
}

function offsetText(offset: number): string {
  const minutes = Math.abs(offset);
  return `${offset < 0 ? '-' : '+'}${digits(2, Math.trunc(minutes / 60))}:${digits(2, Math.trunc(minutes % 60))}`;
}

const WRITERS: { [letter: string]: Writer } = {
  Y: (date) => digits(4, date.getUTCFullYear()),
  y: (date) => digits(2, date.getUTCFullYear() % 100),
  m: (date) => digits(2, date.getUTCMonth() + 1),
  n: (date) => date.getUTCMonth() + 1,
  M: (date) => MONTHS[date.getUTCMonth()]!,
  d: (date) => digits(2, date.getUTCDate()),
  j: (date) => date.getUTCDate(),
  D: (date) => WEEKDAYS[date.getUTCDay()]!,
  H: (date) => digits(2, date.getUTCHours()),
  G: (date) => date.getUTCHours(),
  h: (date) => digits(2, date.getUTCHours() % 12 || 12),
  g: (date) => date.getUTCHours() % 12 || 12,
  i: (date) => digits(2, date.getUTCMinutes()),
  s: (date) => digits(2, date.getUTCSeconds()),
  u: (date) => digits(3, date.getUTCMilliseconds()),
  A: (date) => (date.getUTCHours() < 12 ? 'AM' : 'PM'),
  P: (_, offset) => offsetText(offset),
  U: (date, offset) => Math.floor((date.getTime() - offset * MINUTE) / 1000),
  c: (date, offset) => write(date, offset, String.raw`Y-m-d\TH:i:sP`),
};

const compiled = new Map<string, (string | Writer)[]>();

/** Splits a pattern into literal texts and the functions that write its letters. */
function compile(pattern: string): (string | Writer)[] {
  const pieces = Array.from(pattern.match(/\\?./gs) ?? [], (sign) => WRITERS[sign] ?? sign.at(-1)!);
  compiled.set(pattern, pieces);
  return pieces;
}

function write(date: Date, offset: number, pattern: string): string {
  let text = '';
  for (const piece of compiled.get(pattern) ?? compile(pattern)) {
    text += typeof piece === 'string' ? piece : piece(date, offset);
  }
  return text;
}

/**
 * Writes a date in local time by a pattern: Y y year, m n M month, d j D day, H G h g hour, i minutes, s seconds,
 * u milliseconds, A "AM" or "PM", P offset from UTC, U seconds since 1970, c the whole of it as ISO 8601 has it.
 * A backslash makes the next character stand for itself, as any other character does.
 */
export function formatDate(date: Date, pattern: string): string {
  const offset = -date.getTimezoneOffset();
  return write(new Date(date.getTime() + offset * MINUTE), offset, pattern);
}

/** The same in UTC. */
export function formatUtcDate(date: Date, pattern: string): string {
  return write(date, 0, pattern);
}
