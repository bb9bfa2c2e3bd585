import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import { findChromium } from './scripts/setup.js';
import client from './vite.config.ts';

export default mergeConfig(
  client,
  defineConfig({
    test: {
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
              fileParallelism: false,
              headless: true,
              screenshotFailures: false,
              provider: playwright({ launchOptions: { executablePath: findChromium() } }),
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
            testTimeout: 30_000,
          },
        },
      ],
    },
  }),
);
