const LETTERS: Partial<Record<Intl.DateTimeFormatPartTypes, string>> = {
  year: 'y',
  month: 'M',
  day: 'd',
  minute: 'm',
};

/** The third of February 2001, 4:05: shows where a language writes a leading zero. */
const SAMPLE = new Date(2001, 1, 3, 4, 5);

/**
 * How a language writes a short date or time, one letter a digit: "dd.MM.yyyy", "h:mm a".
 * Words between the digits would read as letters too: "04 h 05" becomes "HH:mm".
 */
export function shortPattern(language: string, style: { dateStyle: 'short' } | { timeStyle: 'short' }): string {
  const format = new Intl.DateTimeFormat(language, { ...style, calendar: 'gregory', numberingSystem: 'latn' });
  const hour = format.resolvedOptions().hour12 ? 'h' : 'H';
  return format
    .formatToParts(SAMPLE)
    .map(({ type, value }) => {
      if (type === 'dayPeriod') return 'a';
      if (type === 'literal') return separator(value);
      return (type === 'hour' ? hour : LETTERS[type]!).repeat(value.length);
    })
    .join('')
    .replace(/:$/, '');
}

function separator(text: string): string {
  return /\p{L}/u.test(text) ? ':' : text.replace(/\p{Cf}/gu, '').replace(/\s/g, ' ');
}
