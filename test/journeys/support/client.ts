import type { BrowserContextOptions, Page } from 'playwright';
import { test as base, expect } from 'vitest';
import { DEVICES, launchChromium } from '../../../scripts/browser.js';
import { serve } from '../../../scripts/serve.js';

/** Something that no journey may leave behind: a line of the client's log, or code that the browser refused to run. */
const FAULT = /^ERROR |Content Security Policy/;

/** Journeys of a file share a server, which no other file reaches. Each has a browser as new. */
export const test = base
  .extend('server', { scope: 'file' }, async ({}, { onCleanup }) => {
    const server = await serve();
    onCleanup(server.close);
    return server;
  })
  .extend('browser', { scope: 'file' }, async ({}, { onCleanup }) => {
    const browser = await launchChromium();
    onCleanup(() => browser.close());
    return browser;
  })
  /** What the log may say all the same, where a journey brings that about. */
  .extend('expected', (): string[] => [])
  .extend('open', ({ browser, server, expected }, { onCleanup }) => {
    return async (screen: BrowserContextOptions): Promise<Page> => {
      const context = await browser.newContext({ ...screen, baseURL: server.address });
      const faults: string[] = [];
      context.on('weberror', (fault) => faults.push(String(fault.error())));
      context.on('console', (line) => {
        if (FAULT.test(line.text())) faults.push(line.text());
      });
      onCleanup(async () => {
        await context.close();
        expect(faults.filter((fault) => !expected.some((text) => fault.includes(text)))).toEqual([]);
      });
      return context.newPage();
    };
  })
  .extend('phone', ({ open }) => open(DEVICES.phone))
  .extend('tablet', ({ open }) => open(DEVICES.tablet));
