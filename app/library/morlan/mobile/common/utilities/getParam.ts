/**
 * The value of one query parameter, as it stands in the text: nothing is decoded. A text without `?` is all query.
 * Empty when no parameter has the name; absent when it has no `=`.
 */
export function getParam(text: string | null | undefined, name: string | null | undefined): string | undefined {
  if (text == null || name == null) return undefined;
  const query = text.includes('?') ? text.slice(text.indexOf('?') + 1) : text;
  for (const parameter of query.split('&')) {
    const [key, value] = parameter.split('=');
    if (key === name) return value;
  }
  return '';
}
