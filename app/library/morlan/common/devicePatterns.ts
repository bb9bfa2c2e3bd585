import { Logger } from 'Morlan/mobile/common/Logger';
import { convertDatePattern } from 'Morlan/mobile/common/utilities/convertDatePattern';
import { device } from 'platform/Device';

/**
 * How the device writes dates, times and numbers. Until the screen profile has asked it, and where it doesn't say,
 * that is the American way. Dates and times are in the letters of `formatDate`.
 */
export const devicePatterns = {
  _datePattern: 'n/j/y',
  _timePattern: 'g:i A',
  _numberPatternDecimal: undefined as string | undefined,

  get _dateTimePattern(): string {
    return `${this._datePattern} ${this._timePattern}`;
  },

  /** The clock counts to twelve. */
  get _ampmFlag(): boolean {
    return /[gh]/.test(this._timePattern);
  },
};

const READERS = {
  date: () => {
    devicePatterns._datePattern = convertDatePattern(device.datePattern);
  },
  time: () => {
    devicePatterns._timePattern = convertDatePattern(device.timePattern);
  },
  decimal: () => {
    devicePatterns._numberPatternDecimal = device.decimalSymbol;
  },
};

/** Asks the device. */
export function setDevicePatterns(): void {
  for (const [name, read] of Object.entries(READERS)) {
    try {
      read();
    } catch {
      Logger.warn(`Cannot retrieve the ${name} pattern. Using en-US locale... \n`);
    }
  }
}
