/** Does this link set the server? */
export function isServerLink(url: string): boolean {
  return url.indexOf('?') > 0 && url.indexOf('host=') > 0;
}
