import { begin } from '../start/begin';

await begin(
  () => import('../application'),
  ({ startClient }) => startClient(),
);
