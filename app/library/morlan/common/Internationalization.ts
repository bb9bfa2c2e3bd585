import { Logger } from 'Morlan/mobile/common/Logger';
import { device } from 'platform/Device';
import { devicePatterns } from './devicePatterns';

type Text = string | null | undefined;

/** What depends on the device's language: in Turkish the capital of "i" is "İ", and "I" that of "ı". */
export const Internationalization = new (class Internationalization {
  #language: string | undefined;

  start(): void {
    Logger.info(`Device locale: ${device.language}`);
    this.setLocale(device.language);
  }

  setLocale(language: string): void {
    this.#language = language;
  }

  toLocaleUpperCase<T extends Text>(text: T): T {
    return text ? (text.toLocaleUpperCase(this.#language) as T) : text;
  }

  toLocaleLowerCase<T extends Text>(text: T): T {
    return text ? (text.toLocaleLowerCase(this.#language) as T) : text;
  }

  getDecimalSymbol(): string {
    return devicePatterns._numberPatternDecimal ?? '.';
  }
})();
