import type { ConfigData } from 'Mobile/model/ConfigModel';
import type { ConfigStore } from 'Mobile/store/ConfigStore';
import { findStore, getStore } from 'Mobile/store/getStore';
import { Localization } from 'Morlan/mobile/common/Localization';
import { fillSignTexts } from 'Morlan/mobile/common/signTexts';
import { Derived } from 'framework/data/Derived';
import { elementsOf, type Values } from 'framework/data/fields';
import type { ConfigName, ConfigOptions, ConfigValue } from './ConfigValues';

/** The configuration's objects by name in lower case. Of names that differ only in case the first one counts. */
const objects = new Derived(
  ({ allRecords }: ConfigStore) =>
    new Map(allRecords.toReversed().map(({ data }) => [String(data.obj).toLowerCase(), data])),
);

function find(name: string): ConfigData | undefined {
  const store = findStore('ConfigStore');
  return store && objects.of(store).get(name.toLowerCase());
}

/** The value of a configuration object, even if it is null; the default only where there is no such object. */
export function getConfigValue<Name extends string>(
  name: ConfigName<Name>,
  defaultValue: ConfigValue<Name> | null = null,
): ConfigValue<Name> | null {
  const object = find(name);
  return object ? object.value : defaultValue;
}

/** The options of a configuration object. */
export function getOpValue<Name extends string>(name: ConfigName<Name>): ConfigOptions<Name> | null {
  return find(name)?.op ?? null;
}

/** Which deployment the configuration on the device is of. */
export function configurationVersion(): string {
  return getConfigValue('DeployID') ?? '0';
}

/** The namespace that the server has for a record. */
export function namespaceOf(recordName: string): string | undefined {
  return getConfigValue('recordInfo')?.[recordName]?.namespace;
}

/** Notes it in the section of a message that has this record, where there is one. */
export function addNamespace(section: Values | undefined, recordName: string): void {
  const namespace = namespaceOf(recordName);
  if (section && namespace !== undefined) section['@xmlns'] = namespace;
}

/** Texts of the server replace the built-in ones. */
export function loadLocalizedStrings(): void {
  Localization.setLocalizedStrings(getConfigValue('localizedStrings'));
  fillSignTexts();
}

export function loadHostRequestListStore(): void {
  const store = getStore('HostRequestListStore');
  store.removeAll();
  store.add(elementsOf(getConfigValue('HostRequestList')));
}

/** Does the deployment let a crew member go on with the last session without signing in? */
export function isResumeLoginEnabled(): boolean {
  return !!getConfigValue('features')?.ResumeLogin;
}
