/*
 * Starts the localization once for a device whose language is Turkish, then checks the texts,
 * dates, numbers and letter cases that come out of it. The tests share that one start. The last
 * one switches the locale to English before it ends, so a new test that needs Turkish has to stand
 * above it.
 */
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { devicePatterns, setDevicePatterns } from 'Morlan/common/devicePatterns';
import { Internationalization } from 'Morlan/common/Internationalization';
import { text } from 'Morlan/mobile/common/Localization';
import { beforeAll, expect, test } from 'vitest';

beforeAll(() => {
  // The browser offers the language through a getter without a setter, so assigning to it would
  // change nothing. An own property hides the getter.
  Object.defineProperty(navigator, 'language', { value: 'tr-TR' });
  Internationalization.start();
  setDevicePatterns();
});

test('a Turkish device signs in in Turkish; what has no Turkish text is English', () => {
  expect(['SignInUserName', 'Yes', 'ButtonDelete'].map(text)).toEqual(['Kullanıcı adı', 'Evet', 'Delete']);
});

test('it writes dates and numbers as Turks do', () => {
  expect(DateTimeUtil.getFormattedDateValue(new Date(2024, 4, 1, 16, 5), 'datetime')).toBe('1.05.2024 16:05');
  expect([devicePatterns._ampmFlag, Internationalization.getDecimalSymbol()]).toEqual([false, ',']);
});

test('it tells the dotted i from the dotless one, which other devices don’t', () => {
  expect(Internationalization.toLocaleUpperCase('ismail ışık')).toBe('İSMAİL IŞIK');
  expect(Internationalization.toLocaleLowerCase('IŞIK İZMİR')).toBe('ışık izmir');
  expect(Internationalization.toLocaleUpperCase(null)).toBe(null);
  Internationalization.setLocale('en-US');
  expect(Internationalization.toLocaleUpperCase('izmir')).toBe('IZMIR');
});
