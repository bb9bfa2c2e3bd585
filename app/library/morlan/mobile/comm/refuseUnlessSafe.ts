/** This device itself, where nobody can come between. */
const LOOPBACK = /^(localhost|127(\.\d+){3}|\[::1\])$/;

/** Scripts from a server run on this device, so nobody on the way may have changed them. */
export function refuseUnlessSafe(url: string): void {
  const { protocol, hostname } = new URL(url);
  if (protocol === 'https:' || LOOPBACK.test(hostname)) return;
  throw new Error('Scripts are taken by https only');
}
