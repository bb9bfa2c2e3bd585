import { text } from 'Morlan/mobile/common/Localization';
import { language } from 'framework/language';
import { device } from 'platform/Device';

const UNITS = [
  { unit: 'day', seconds: 86_400, most: Number.POSITIVE_INFINITY },
  { unit: 'hour', seconds: 3600, most: 24 },
  { unit: 'minute', seconds: 60, most: 60 },
];

/** The words are the server's. Only the English ones, which are like the keys, get a plural. */
const counted = (count: number, unit: string) => {
  const word = text(unit);
  return `${count} ${word}${count > 1 && word === unit ? 's' : ''}`;
};

/** How long a trip takes: "1 hour 2 minutes". */
export function durationText(time: number): string {
  const parts = UNITS.map(({ unit, seconds, most }) => ({ unit, count: Math.floor(time / seconds) % most }));
  const seen = parts.filter(({ count }) => count > 0).map(({ unit, count }) => counted(count, unit));
  return seen.join(' ') || `< 1 ${text('minute')}`;
}

/** Do the map's distances come in miles? */
export const hasMiles = (): boolean => device.language.toUpperCase().endsWith('-US');

/** How far it is, "12.3km", in kilometres or in miles. */
export function distanceText(distance: number, unit: string): string {
  const rounded = String(Math.round(distance * 10) / 10).replace('.', language.decimalSymbol);
  return rounded + text(unit === 'K' ? 'kilometer' : 'mile');
}
