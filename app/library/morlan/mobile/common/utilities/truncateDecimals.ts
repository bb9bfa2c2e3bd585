/**
 * Cuts a number to so many decimals; it is never rounded. Without `digits` all of them stay. Null when the value is
 * no number.
 */
export function truncateDecimals(value: unknown, digits?: number | string | null): number | null {
  if (typeof value !== 'number' && (typeof value !== 'string' || !value.trim())) return null;
  const number = Number(value);
  if (!Number.isFinite(number)) return null;
  if (digits === undefined || digits === null || digits === '') return number;
  const format = new Intl.NumberFormat('en', {
    maximumFractionDigits: Number(digits),
    roundingMode: 'trunc',
    useGrouping: false,
  });
  return Number(format.format(number));
}
