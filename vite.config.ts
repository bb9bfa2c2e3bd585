import { defineConfig } from 'vite';
import { backOffice } from './backoffice/plugin.ts';
import { client } from './scripts/client.ts';
import { credits } from './scripts/credits.ts';
import { printLink } from './scripts/serve.js';

export default defineConfig({
  plugins: [client(), credits(), backOffice(), printLink],
  build: {
    // The oldest browsers that the client works in. `old-browser.js` names them, too, and so does the README.
    target: ['ios18', 'chrome126', 'firefox140'],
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
