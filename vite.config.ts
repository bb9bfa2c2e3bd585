import { fileURLToPath } from 'node:url';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url));

export default defineConfig({
  resolve: {
    alias: [
      { find: /^(framework|platform|resources)\//, replacement: `${folder('./')}$1/` },
      { find: /^Mobile\//, replacement: folder('./app/') },
      { find: /^Morlan\//, replacement: folder('./app/library/morlan/') },
      { find: /^Lib\//, replacement: folder('./app/library/morlan/common/') },
    ],
  },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'behaviour',
          include: ['test/**/*.test.ts'],
          exclude: ['test/journeys/**'],
          setupFiles: ['test/support/setup.ts'],
          fileParallelism: false,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' } }),
            instances: [{ browser: 'chromium', viewport: { width: 390, height: 844 } }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['test/journeys/**/*.test.ts'],
          environment: 'node',
        },
      },
    ],
  },
});
