import { defineConfig } from 'vite';
import { backOffice } from './backoffice/plugin.ts';
import { client } from './scripts/client.ts';
import { credits } from './scripts/credits.ts';

export default defineConfig({
  plugins: [client(), credits(), backOffice()],
  resolve: { tsconfigPaths: true },
});
