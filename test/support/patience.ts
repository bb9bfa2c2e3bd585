import { vi } from 'vitest';

const { waitFor, waitUntil } = vi;

/** They wait as long as `expect.poll` (`vitest.config.ts`), unless a test says how long. */
const patient = (options: Parameters<typeof waitFor>[1] = {}) =>
  typeof options === 'number' ? options : { timeout: 10_000, ...options };

vi.waitFor = (callback, options) => waitFor(callback, patient(options));
vi.waitUntil = (callback, options) => waitUntil(callback, patient(options));
