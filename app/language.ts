/*
 * Supplies the framework with the crew's texts and its ways of reading and writing dates and
 * numbers.
 */
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { Internationalization } from 'Morlan/common/Internationalization';
import { filledText, text } from 'Morlan/mobile/common/Localization';
import type { Language } from 'framework/language';
import { MobileAppLocalization } from './start/MobileAppLocalization';

/** The language of the crew, written as its device writes dates and numbers. */
export const crewLanguage: Language = {
  // A getter, like those below, so texts are looked up at each use and strings loaded after this
  // module still count.
  get buttonTexts() {
    return { cancel: text('Cancel'), no: text('No'), yes: text('Yes'), ok: text('OK') };
  },
  get busyText() {
    return MobileAppLocalization.get('LoadingIndicator');
  },
  pageText: (page, count) => filledText('PageOf', page, count),
  get decimalSymbol() {
    return Internationalization.getDecimalSymbol();
  },
  readDate: DateTimeUtil.convertToDate,
  // A date that can't be written gives an empty text instead of null.
  writeDate: (date) => DateTimeUtil.getFormattedDateValue(date, 'datetime') ?? '',
};
