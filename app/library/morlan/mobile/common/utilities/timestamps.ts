import { formatUtcDate } from 'Morlan/common/formatDate';

/** The server's form of a date, unless a format is given in the letters of `formatDate`. Always in UTC. */
export function convertDatetimeToUtc(date: Date, format?: string): string {
  return format ? formatUtcDate(date, format) : date.toISOString().replace(/\.\d+/, '');
}

export function getCurrentTimestamp(): string {
  return convertDatetimeToUtc(new Date());
}

export function getCurrentTimestampNoSeconds(): string {
  return convertDatetimeToUtc(new Date(), String.raw`Y-m-d\TH:i:00\Z`);
}

/** A date that can be part of a file name. */
export function convertFileNameDatetimeToUtc(date: Date): string {
  return convertDatetimeToUtc(date, String.raw`Y-m-d\TH-i-s\Z`);
}

export function getFileNameTimestamp(): string {
  return convertFileNameDatetimeToUtc(new Date());
}
