import { loadHostRequestListStore } from './access';
import { createModels } from './models';

/** Builds record types and lists from the stored configuration. To be called after each sign-in. */
export function loadConfigs(): void {
  createModels();
  loadHostRequestListStore();
}
