import { cdp } from 'vitest/browser';

/** Sends a command of Chromium's debugging protocol to the page that the tests run in. */
export function browser(command: string, settings: object = {}): Promise<any> {
  return (cdp() as any).send(command, settings);
}
