import { defineConfig } from 'vite';
import { backOffice } from './backoffice/plugin.ts';
import { client } from './scripts/client.ts';

export default defineConfig({
  plugins: [client(), backOffice()],
  resolve: { tsconfigPaths: true },
});
