/*
 * Holds the start page's texts in the code itself, so that they can be shown before any
 * configuration or translation is loaded. A lookup picks one table by the device's language, then
 * the text by its key.
 */
import { device } from 'platform/Device';

const DEFAULT_TEXTS: Record<string, string> = {
  LoadingIndicator: 'Loading...',
  CannotStart: 'Oxvale Trekwell could not start. Check your connection and open it again.',
  AlreadyOpen: 'Oxvale Trekwell is already open in another window. Close it there, and it goes on here.',
  HandedOver: 'Oxvale Trekwell goes on in its other window. You can close this one.',
  NeedsSecureConnection: 'Oxvale Trekwell needs a secure connection. Open it at an address that begins with https.',
};

const LANGUAGES = [
  {
    languageCode: 'tr-TR',
    texts: {
      LoadingIndicator: 'Yükleniyor...',
      CannotStart: 'Oxvale Trekwell başlatılamadı. Bağlantınızı kontrol edip yeniden açın.',
      AlreadyOpen: 'Oxvale Trekwell başka bir pencerede zaten açık. Orada kapatırsanız burada devam eder.',
      HandedOver: 'Oxvale Trekwell diğer penceresinde devam ediyor. Bu pencereyi kapatabilirsiniz.',
      NeedsSecureConnection: 'Oxvale Trekwell güvenli bağlantı gerektirir. https ile başlayan bir adresle açın.',
    } as Record<string, string>,
  },
];

/** The few texts that the start page shows before the application's own exist. */
export const MobileAppLocalization = {
  get(key: string | undefined): string {
    if (!key) return '';
    // Only the exact code matches: `tr-TR` gets the Turkish texts, a plain `tr` the English ones.
    const texts = LANGUAGES.find(({ languageCode }) => languageCode === device.language)?.texts ?? DEFAULT_TEXTS;
    // A key that the chosen table lacks gives this notice, not the English text, so each new key
    // belongs in every table.
    return texts[key] ?? `Cannot find localization for key ${key}`;
  },
};
