/** The other applications that the client opens. */
export const ExternalInterface = new (class ExternalInterface {
  /** Where each of them is reached, by key. */
  _AppURIs: { [key: string]: string } | undefined;

  setAppURIs(uris: { [key: string]: string } | null | undefined): void {
    if (uris) this._AppURIs = uris;
  }
})();
