/** Text that may go into the page as markup: written by us, or by a template that escaped every value. */
export class Markup {
  readonly source: string;

  constructor(source: string) {
    this.source = source;
  }

  toString(): string {
    return this.source;
  }
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };
const LINE_BREAK = /<br\s*\/?>/i;

function toMarkup(value: unknown): string {
  if (value === null || value === undefined || value === false) return '';
  if (value instanceof Markup) return value.source;
  if (Array.isArray(value)) return value.map(toMarkup).join('');
  return String(value).replace(/[&<>"']/g, (sign) => ENTITIES[sign]!);
}

/** The one place where values become part of markup: escapes each of them, except `Markup` and lists of it. */
export function html(parts: TemplateStringsArray, ...values: unknown[]): Markup {
  let source = parts[0]!;
  for (let index = 0; index < values.length; index++) source += toMarkup(values[index]) + parts[index + 1];
  return new Markup(source);
}

/** Shows a text as it is, with `<br>` alone as a line break; markup shows as markup. */
export function showText(element: Element, text: string | Markup | null | undefined): void {
  if (text instanceof Markup) element.innerHTML = text.source;
  else if (text && LINE_BREAK.test(text)) element.innerHTML = text.split(LINE_BREAK).map(toMarkup).join('<br>');
  else showPlain(element, text ?? '');
}

/** Safari gives up a tap if the text node that it began on is replaced before it ends, as when a field is left by it. */
function showPlain(element: Element, text: string): void {
  const { firstChild } = element;
  if (firstChild instanceof Text && !firstChild.nextSibling) firstChild.data = text;
  else element.textContent = text;
}
