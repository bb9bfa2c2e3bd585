/** The other applications that the client opens. */
class ExternalInterfaceClass {
  /** Where each of them is reached, by key. */
  _AppURIs: { [key: string]: string } | undefined;

  setAppURIs(uris: { [key: string]: string } | null | undefined): void {
    if (uris) this._AppURIs = uris;
  }
}

export const ExternalInterface = new ExternalInterfaceClass();
