import { json } from '../answer.ts';
import { features } from '../deployment/features.ts';
import { resource } from '../resource.ts';

export const featuresList = resource({
  method: 'GET',
  path: '/ServerCore/admin/featuresList',
  open: true,
  answer: () => json({ Features: features }),
});
