import { begin } from '../start/begin';

await begin(
  () => import('../sampleForms'),
  ({ showForms }) => showForms(),
);
