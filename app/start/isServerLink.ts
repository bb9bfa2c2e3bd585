/** Other applications fill in forms by links that begin so. */
const FORM_LINK = /^[^:?]*:\/*(hostrequest|updateform)\/*\?/i;

/** Does this link set the server? One that fills in a form doesn't, whatever else it names. */
export function isServerLink(url: string): boolean {
  return url.indexOf('?') > 0 && url.indexOf('host=') > 0 && !FORM_LINK.test(url);
}
