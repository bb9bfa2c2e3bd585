interface Address {
  host?: string;
  port?: string;
  protocol?: string;
}

let address: Address = {};

/** Every request from now on goes to this server. */
export function setHostUrl(host: string, port: string, protocol: string): void {
  address = { host, port, protocol };
}

export function getHost(): string | undefined {
  return address.host;
}

export function getPort(): string | undefined {
  return address.port;
}

export function getProtocol(): string | undefined {
  return address.protocol;
}

/** The server without a path. An empty port leaves the colon, which means the protocol's usual port. */
export function getHostServer(): string {
  const { host, port, protocol } = address;
  return `${protocol}://${host}:${port}`;
}

/** The map settings. Every client may read them, so they also tell whether the server can be reached. */
export function getMapPropertiesUrl(): string {
  return `${getHostServer()}/ZVWeb/Mobile/production/data/MapProperties.json`;
}

/** Where the paths of the server's resources begin. */
export function getHostUrl(): string {
  return `${getHostServer()}/ZVWeb/resources/`;
}

/** The address of a resource. Every value in it is encoded: resource`orders/${number}/state`. */
export function resource(parts: TemplateStringsArray, ...values: readonly (string | number)[]): string {
  return getHostUrl() + String.raw(parts, ...values.map(encodeURIComponent));
}

/** The value that `resource` has put behind a part of the path: that of an order behind `orders`. Empty without one. */
export function valueBehind(part: string, url: string): string {
  return decodeURIComponent(new RegExp(`/${part}/([^/]+)`).exec(url)?.[1] ?? '');
}

/** Where those of the server that searches orders begin. */
export function getSearchHostUrl(): string {
  return `${getHostServer()}/viewport/`;
}
