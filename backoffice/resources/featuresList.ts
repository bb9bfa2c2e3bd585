/*
 * Gives clients, without a credential, the features that the deployment holds.
 */
import { json } from '../answer.ts';
import { resource } from '../resource.ts';

export const featuresList = resource({
  method: 'GET',
  path: '/ServerCore/admin/featuresList',
  open: true,
  answer: ({ deployment }) => json({ Features: deployment.features }),
});
