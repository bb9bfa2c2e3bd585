import type { FeatureData } from 'Mobile/model/FeatureModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { isOutage, isSuccess } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getHostServer } from 'Morlan/mobile/common/utilities/address';
import type { DataRecord } from 'framework/data/DataRecord';
import { elementsOf, textOf } from 'framework/data/fields';
import { DownloadFailure } from './DownloadFailure';

const { NOT_FOUND, NOT_IMPLEMENTED } = Globals.httpStatus;

/** The optional features that the server offers. Those of the last server that answered count until the next one does. */
export const Features = new (class Features {
  /** Has a member for each feature that is there. */
  enabled: { [name: string]: true } = {};

  /** Follows the stored list, which may have been loaded already. */
  registerForStoreEvents(): void {
    const store = getStore('FeatureListStore');
    const follow = (records: readonly DataRecord<FeatureData>[]) => {
      for (const { data } of records) data.enabled ? this.enableFeature(data.name) : this.disableFeature(data.name);
    };
    follow(store.records);
    store.on('add', (_, records) => follow(records));
    store.on('load', (_, records) => follow(records));
    store.on('update', (_, record) => follow([record]));
    store.on('remove', (_, records) => {
      for (const { data } of records) this.disableFeature(data.name);
    });
    store.on('clear', () => this.disableAllFeatures());
  }

  /** Takes over the server's list. Rejects, and keeps the last one, when the server doesn't say what it offers. */
  async requestFeatureSetFromServer(): Promise<void> {
    const url = `${getHostServer()}/ServerCore/admin/featuresList`;
    const response = await Comm.sendGetRequest(url, { 'Content-Type': 'application/json' });
    const { status, statusText } = response;
    if (isSuccess(response)) return this.#replace(namesIn(response.responseText));
    Logger.info(`onLoadFeaturesFailure - Response status from server: ${status}`);
    Logger.info(`onLoadFeaturesFailure - Response message from server: ${statusText}`);
    // A server of before there were any.
    if (status === NOT_FOUND || status === NOT_IMPLEMENTED) return this.#replace([]);
    throw new DownloadFailure(text('RetrieveConfigErrorMsg'), isOutage(status));
  }

  enableFeature(name: string): void {
    Logger.info(`Enabling the Feature - '${name}'`);
    this.enabled[name] = true;
  }

  disableFeature(name: string): void {
    Logger.info(`Disabling the Feature - '${name}'`);
    delete this.enabled[name];
  }

  disableAllFeatures(): void {
    Logger.info('Disabling all Features');
    this.enabled = {};
  }

  async #replace(names: readonly string[]): Promise<void> {
    const store = getStore('FeatureListStore');
    store.removeAll();
    store.add(names.map((name) => ({ name, enabled: true })));
    await store.sync();
  }
})();

function namesIn(answer: string): string[] {
  const body = JSON.parse(answer);
  if (typeof body !== 'object' || !body) throw new Error('The feature list is no object');
  if (body.Features) return elementsOf(body.Features).map(textOf);
  Logger.info("The 'Features' node was missing on the response.  Therefore all features are disabled.");
  return [];
}
