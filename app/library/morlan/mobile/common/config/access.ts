import type { ConfigData } from 'Mobile/model/ConfigModel';
import type { ConfigStore } from 'Mobile/store/ConfigStore';
import { getStore } from 'Mobile/store/getStore';
import { ExternalInterface } from 'Morlan/mobile/common/ExternalInterface';
import { Localization } from 'Morlan/mobile/common/Localization';
import { StoreBase } from 'framework/data/StoreBase';

/** The configuration's objects by their names in small letters, and what they were found in. */
let objects = new Map<string, ConfigData>();
let objectsOf: ConfigStore | undefined;
let objectsAt = -1;

/** Of names that differ only in their letter case the first one counts. */
function find(name: string): ConfigData | undefined {
  const store = StoreBase.find<ConfigStore>('ConfigStore');
  if (store && (store !== objectsOf || store.revision !== objectsAt)) {
    objects = new Map(store.allRecords.toReversed().map(({ data }) => [String(data.obj).toLowerCase(), data]));
    objectsOf = store;
    objectsAt = store.revision;
  }
  return store && objects.get(name.toLowerCase());
}

/** The content of a configuration object, whatever it is; the default only where there is no such object. */
export function getConfigValue(name: string, defaultValue: unknown = null): any {
  const object = find(name);
  return object ? object.value : defaultValue;
}

/** The options of a configuration object. */
export function getOpValue(name: string): any {
  return find(name)?.op ?? null;
}

/** Texts of the server replace the built-in ones. */
export function loadLocalizedStrings(): void {
  Localization.setLocalizedStrings(getConfigValue('localizedStrings'));
}

export function loadExtIfURIs(): void {
  ExternalInterface.setAppURIs(getConfigValue('ExternalInterface'));
}

export function loadHostRequestListStore(): void {
  getStore('HostRequestListStore').add(getConfigValue('HostRequestList') ?? []);
}

/** Does the deployment let a crew member go on with the last session without signing in? */
export function isResumeLoginEnabled(): boolean {
  return !!getConfigValue('features')?.ResumeLogin;
}
