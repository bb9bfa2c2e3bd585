/** What stands before a secret ends in one of these: `OldPassword`, `appSignatureID`. */
const NAMES = ['password', 'sessionkey', 'signatureid', 'authorization'];

// Whatever is repeated here must match a text in one way only, or backtracking takes exponential time.
const NAME = `(?:${NAMES.map((name) => [...name].map(written).join('')).join('|')})`;
const ESCAPE = written('\\');
const QUOTE = written('"');
const SPACE = '(?:\\s|%(?:25)*20)*';
const OPENING = `${written('[')}|${written('{')}`;
const CLOSING = `${written(']')}|${written('}')}`;

/** Ends where the value begins, or behind it when that is a plain word. */
const IN_JSON = new RegExp(
  `(${NAME}(${ESCAPE}*${QUOTE})${SPACE}${written(':')}${SPACE})(?:(?=\\2|${OPENING})|([^\\s,}&]*))`,
  'gi',
);

/** A quote with its escapes, escapes of something else, or a bracket. */
const MARK = new RegExp(`${ESCAPE}+(?:${QUOTE})?|${QUOTE}|(${OPENING})|(${CLOSING})`, 'gi');

/** A header is written like a query, but for its colon and the kind of credential in front. */
const IN_QUERY = new RegExp(
  `(${NAME}(?:${written('=')}|(?<=authorization):\\s*))(?:(?:basic|bearer)\\s+)?[^\\s&"]*`,
  'gi',
);

/** The text with "****" in place of each password, key or credential that it names. */
export function maskSecrets(text: string): string {
  return maskInJson(text).replace(IN_QUERY, '$1****');
}

function maskInJson(text: string): string {
  let masked = '';
  let end = 0;
  for (const { 0: found, 1: name, 2: quote, 3: word, index } of text.matchAll(IN_JSON)) {
    if (index < end) continue;
    masked += `${text.slice(end, index)}${name}${quote}****${quote}`;
    end = index + found.length;
    if (word === undefined) end += lengthOfValue(text.slice(end), quote!);
  }
  return masked + text.slice(end);
}

/** How far the text, list or object goes that stands here. When it was cut off, it is all the rest. */
function lengthOfValue(rest: string, quote: string): number {
  let depth = 0;
  let isInText = false;
  for (const { 0: mark, 1: opening, 2: closing, index } of rest.matchAll(MARK)) {
    if (isBoundary(mark, quote)) isInText = !isInText;
    else if (!isInText && opening) depth++;
    else if (!isInText && closing) depth--;
    if (!isInText && !depth) return index + mark.length;
  }
  return rest.length;
}

/**
 * Does the mark begin or end a text, where names are quoted like this? Escaped backslashes before a quote make it
 * longer by an even number of times, an escape of its own by an odd number.
 */
function isBoundary(mark: string, quote: string): boolean {
  return (mark.length / quote.length) % 2 === 1 && mark.toLowerCase().endsWith(quote.toLowerCase());
}

/** Matches the character in either case, as it stands or percent-encoded, once or several times over. */
function written(character: string): string {
  const codes = [character.toLowerCase(), character.toUpperCase()].map((form) => form.charCodeAt(0).toString(16));
  return `(?:\\x${codes[0]}|%(?:25)*(?:${[...new Set(codes)].join('|')}))`;
}
