import { begin } from './begin';

await begin(async () => (await import('./sampleOrders')).showOrders());
