import { begin } from '../start/begin';

await begin(async () => (await import('../sampleOrders')).showOrders());
