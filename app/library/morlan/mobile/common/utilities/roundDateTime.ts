import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { getConfigValue } from 'Morlan/mobile/common/config/access';

const MINUTE = 60_000;

/** Moves a time to the nearest step of the deployment's time sheets, counted from the full hour; a half goes up. */
export function roundDateTime(value: Date | string): Date | string {
  const step = getConfigValue('features')?.Timesheet?.RoundingTime ?? 0;
  const date = step > 0 && DateTimeUtil.convertToDate(value);
  if (!date) return value;
  const beyond = date.getMinutes() % step;
  const minutes = step - beyond <= beyond ? step - beyond : -beyond;
  return new Date(date.getTime() + minutes * MINUTE);
}
