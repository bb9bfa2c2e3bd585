import { begin } from '../start/begin';

await begin(
  () => import('../sampleOrders'),
  ({ showOrders }) => showOrders(),
);
