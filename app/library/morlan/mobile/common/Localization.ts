import { device } from 'platform/Device';
import { english } from './texts/english';
import { turkish } from './texts/turkish';

type Texts = Record<string, string>;

/** What replaces the English texts on a device in this language. */
const LOCALES: { [language: string]: Texts } = { 'tr-TR': turkish };

/** Every text that the client shows, by its key. What the server sends replaces the built-in texts key by key. */
export const Localization = new (class Localization {
  #texts: Map<string, string> | undefined;

  /** A key without a text gives a line that shows on the screen what is missing. */
  get(key: string | null | undefined): string {
    if (!key) return '';
    return this.#table().get(key) || `No localized ${key}`;
  }

  setLocalizedStrings(texts: Texts | null | undefined): void {
    if (!texts) return;
    for (const [key, value] of Object.entries(texts)) this.#table().set(key, String(value ?? ''));
  }

  #table(): Map<string, string> {
    this.#texts ??= new Map(Object.entries({ ...english, ...LOCALES[device.language] }));
    return this.#texts;
  }
})();

/** The text of a key, for a screen. */
export function text(key: string): string {
  return Localization.get(key);
}

/** The text of a key with its placeholders "{0}", "{1}" and so on filled. */
export function filledText(key: string, ...values: unknown[]): string {
  return text(key).replace(/\{(\d+)\}/g, (placeholder, index) =>
    index in values ? String(values[index] ?? '') : placeholder,
  );
}
