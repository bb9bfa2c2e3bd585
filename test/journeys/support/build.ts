import { build, type InlineConfig } from 'vite';

/** Builds the client as it is delivered. With Vitest's own `NODE_ENV` it would be one for development. */
export async function buildClient(settings: InlineConfig['build'] = {}): Promise<void> {
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = 'production';
  await build({ logLevel: 'warn', build: settings });
  process.env.NODE_ENV = NODE_ENV;
}

export default () => buildClient();
