import { loadHostRequestListStore } from './access';
import { createModels } from './models';

/** Makes of the stored configuration what the client works with. To be called after each sign-in. */
export function loadConfigs(): void {
  createModels();
  loadHostRequestListStore();
}
