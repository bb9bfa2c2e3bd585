import { defineConfig } from 'vite';
import { backOffice } from './backoffice/plugin.ts';
import { client } from './scripts/client.ts';
import { credits } from './scripts/credits.ts';

export default defineConfig({
  plugins: [client(), credits(), backOffice()],
  build: {
    rolldownOptions: {
      output: {
        // Fewer and larger files are smaller together. What starts the client waits for none of the others.
        codeSplitting: {
          groups: [
            { name: 'start', test: /app.start|preload-helper/, priority: 1 },
            { name: 'shared', minShareCount: 3 },
          ],
        },
      },
    },
  },
  resolve: { tsconfigPaths: true },
});
