import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { backOffice } from './backoffice/plugin.ts';
import { client } from './scripts/client.ts';
import { findChromium } from './scripts/setup.js';

export default defineConfig({
  plugins: [client(), backOffice({ byName: true })],
  // `npm test` changes no module: the many clients that start in it need not ask for each one again.
  server: { headers: process.env.npm_lifecycle_event === 'test' ? { 'Cache-Control': 'max-age=3600' } : {} },
  resolve: { tsconfigPaths: true },
  test: {
    // Most files keep a browser busy besides.
    maxWorkers: '50%',
    // Whole clients take seconds to start, and longer beside all the other tests.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    // A busy machine takes longer than the usual second.
    expect: { poll: { timeout: 10_000 } },
    setupFiles: ['test/support/patience.ts'],
    projects: [
      {
        extends: true,
        test: {
          name: 'behaviour',
          include: ['test/**/*.test.ts'],
          exclude: ['test/journeys/**', 'test/backoffice/**'],
          setupFiles: ['test/support/setup.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: findChromium() },
              // Where the client may not know the position, it says so over the screen.
              contextOptions: { permissions: ['geolocation'] },
            }),
            instances: [{ browser: 'chromium', viewport: { width: 390, height: 844 } }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'backoffice',
          include: ['test/backoffice/**/*.test.ts'],
          environment: 'node',
        },
      },
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['test/journeys/**/*.test.ts'],
          environment: 'node',
          globalSetup: 'test/journeys/support/build.ts',
        },
      },
    ],
  },
});
