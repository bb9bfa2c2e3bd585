/** Does this link fill in a form? Other applications send such links. */
export const isFormLink = (url: string) => /^[^:?]*:\/*(hostrequest|updateform)\/*\?/i.test(url);

/** Does this link set the server? One that fills in a form doesn't, whatever else it names. */
export const isServerLink = (url: string) => url.indexOf('?') > 0 && url.indexOf('host=') > 0 && !isFormLink(url);
