import { begin } from '../start/begin';

await begin(async () => (await import('../application')).startClient());
