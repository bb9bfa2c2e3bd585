/** What a deployment sets for its own installation. */
export const settings = {
  /** The server recognises a compatible client by it. Both are given the same one. */
  logonSignatureId: '3f0c9a52-7d1e-4b86-a2f4-61c8d05be973',
  /** 32 letters and digits, by which the map provider knows the deployment. */
  mapProviderKey: 'TarnbridgeElectricSampleMapKey01',
  /**
   * Whose tiles maps can show, and the server of each; `{s}` in it stands for one of several. What begins with `/` lies on
   * the origin that the client came from.
   */
  tileServers: { OpenStreetMap: '/map/map' } as { readonly [provider: string]: string },
  /** Directions, addresses and the provider's own layers: all three ask for `?key=` with the key above. */
  directionsUrl: '/map/directions/v2/route',
  geocodingUrl: '/map/geocoding/v1/address',
  mapComponentUrl: '/map/component.js',
  /** Shows the way on systems that know no `geo:` links. */
  directionsLink: 'https://www.openstreetmap.org/directions?to={latitude}%2C{longitude}',
  /** Where diagnostic logs go unless the device has an address of its own. */
  supportEmail: 'support@tarnbridge.example',
  /** Where crews may go on with a session without typing, the device keeps their password encrypted by these (Base64). */
  encryptKey: 'm4s2qNw0b8ZrT7uXkP1yVfLhC9eJdAo3GiR5tMxWnQE=',
  encryptIV: 'Zk81c3VwTGx2YnE0d0hNMg==',
};
