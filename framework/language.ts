/** How the user's language writes what the framework shows and reads. */
export interface Language {
  /** What the buttons of a message box say, by their ids. */
  readonly buttonTexts: Readonly<Record<'cancel' | 'no' | 'yes' | 'ok', string>>;
  /** Stands beside the spinner of a mask that was given no text. */
  readonly busyText: string;
  /** What one of several pages is called. */
  pageText(page: number, count: number): string;
  /** The sign between whole and fraction. A point can always be typed in its place. */
  readonly decimalSymbol: string;
  /** Turns the value of a date field, a text above all, into a date. */
  readDate(value: unknown): Date | null;
  writeDate(date: Date): string;
}

/** The application puts its own in place of this one when it starts. */
export let language: Language = {
  buttonTexts: { cancel: 'Cancel', no: 'No', yes: 'Yes', ok: 'OK' },
  busyText: 'Loading...',
  pageText: (page, count) => `Page ${page} of ${count}`,
  decimalSymbol: '.',
  /** A text without a time is that day's local midnight, one without a zone is local time. */
  readDate(value) {
    if (typeof value === 'string' && !/^\d{4}-\d\d-\d\d/.test(value)) return null;
    const date = new Date(typeof value === 'string' && value.length === 10 ? `${value}T00:00` : (value as number));
    return Number.isNaN(date.getTime()) ? null : date;
  },
  writeDate: (date) => date.toLocaleString(),
};

export function setLanguage(next: Language): void {
  language = next;
}
