import { Logger } from 'Morlan/mobile/common/Logger';
import { devicePatterns } from './devicePatterns';
import { formatDate } from './formatDate';

/** What a text shows of a date. The last one takes a text of seconds since 1970. */
export type DateKind = 'date' | 'time' | 'datetime' | '_epoch_to_datetime';

const PATTERNS = {
  date: '_datePattern',
  time: '_timePattern',
  datetime: '_dateTimePattern',
  _epoch_to_datetime: '_dateTimePattern',
} as const;

/** The form that servers write, which needs no closer look. */
const WIRE_FORM = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ$/;
const DATE = /^(\d{4})(-\d\d)?(-\d\d)?(?:[T ](\d\d:\d\d(?::\d\d(?:[.,]\d+)?)?(?:Z|[+-]\d\d:?\d\d)?))?$/;
const DAY_IN_ZONE = /^(\d{4}-\d\d-\d\d)(Z|[+-]\d\d:?\d\d)$/;
const TIME = /^\d?\d:\d\d(:\d\d((\.\d+)?(Z|[+-]\d\d:?\d\d))?)?$/;

/** The text as the platform reads it: without a zone it is local time, a time alone is today's. */
function toIso(text: string): string | undefined {
  if (WIRE_FORM.test(text)) return text;
  if (TIME.test(text)) return `${formatDate(new Date(), 'Y-m-d')}T${text.replace(/^\d:/, '0$&')}`;
  if (DAY_IN_ZONE.test(text)) return text.replace(DAY_IN_ZONE, '$1T00:00$2');
  const [, year, month = '-01', day = '-01', time = '00:00'] = DATE.exec(text) ?? [];
  return year && `${year}${month}${day}T${time.replace(',', '.')}`;
}

function readEpoch(text: string): Date | null {
  return /^-?\d+$/.test(text) ? new Date(Number(text) * 1000) : null;
}

function isDate(value: unknown): value is Date {
  return value instanceof Date && !Number.isNaN(value.getTime());
}

/** Turns dates into the texts that people read, and texts into dates. */
export const DateTimeUtil = {
  /** Shows a date, or a text that reads as one, as the device writes it; null when there is none. */
  getFormattedDateValue(value: unknown, kind: DateKind): string | null {
    const read = kind === '_epoch_to_datetime' ? readEpoch : DateTimeUtil.convertToDate;
    const date = typeof value === 'string' ? read(value) : value;
    if (!isDate(date)) return null;
    const pattern = devicePatterns[PATTERNS[kind]];
    if (pattern) return formatDate(date, pattern);
    Logger.error(`DateTimeUtil.getFormattedDateValue invalid format: ${kind}`);
    return null;
  },

  /** Null when the value is empty or no date. */
  convertToDate(value: unknown): Date | null {
    if (!value || typeof value === 'object') return value instanceof Date ? value : null;
    const iso = toIso(String(value));
    const date = iso && new Date(iso);
    return isDate(date) ? date : null;
  },

  /** A cell of a list of time entries: the day, and the time below it. */
  gridDateTimeRenderer(value: unknown): string {
    if (!isDate(value)) return '';
    return `${formatDate(value, devicePatterns._datePattern)}<br>${formatDate(value, devicePatterns._timePattern)}`;
  },

  /** Minutes as hours and minutes: 90 are "1:30". */
  gridDurationRenderer(minutes: unknown): string {
    const count = Math.abs(Number(minutes));
    if (!count) return '';
    return `${Number(minutes) < 0 ? '-' : ''}${Math.floor(count / 60)}:${String(count % 60).padStart(2, '0')}`;
  },

  calculateDurationMinutes(start: unknown, end: unknown): number {
    return isDate(start) && isDate(end) ? Math.floor((end.getTime() - start.getTime()) / 60_000) : 0;
  },
};
