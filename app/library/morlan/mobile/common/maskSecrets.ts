/** What stands before a secret ends in one of these: `OldPassword`, `appSignatureID`. */
const NAMES = ['password', 'sessionkey', 'signatureid', 'authorization'];

const NAME = `(?:${NAMES.map((name) => [...name].map(written).join('')).join('|')})`;
const ESCAPE = written('\\');
const SPACE = `(?:\\s|${written(' ')})*`;

/** The value ends at a quote that is escaped like those of the name. When the text was cut off, it is all the rest. */
const IN_JSON = new RegExp(
  `(${NAME}(${ESCAPE}*${written('"')})${SPACE}${written(':')}${SPACE})(?:\\2.*?(?:(?<!${ESCAPE})\\2|$)|[^\\s,}&]*)`,
  'gis',
);

/** A header is written like a query, but for its colon and the kind of credential in front. */
const IN_QUERY = new RegExp(
  `(${NAME}(?:${written('=')}|(?<=authorization):\\s*))(?:(?:basic|bearer)\\s+)?[^\\s&"]*`,
  'gi',
);

/** The text with "****" in place of each password, key or credential that it names. */
export function maskSecrets(text: string): string {
  return text.replace(IN_JSON, '$1$2****$2').replace(IN_QUERY, '$1****');
}

/** Matches the character in either case, as it stands or percent-encoded, once or several times over. */
function written(character: string): string {
  const [lower, upper] = [character.toLowerCase(), character.toUpperCase()].map((form) =>
    form.charCodeAt(0).toString(16),
  );
  return `(?:\\x${lower}|%(?:25)*(?:${lower}|${upper}))`;
}
