import { app } from 'Mobile/app';
import type { ConfigData } from 'Mobile/model/ConfigModel';
import type { MapLayerProvider, MapPropertiesData } from 'Mobile/model/MapPropertiesModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { isOutage, isSuccess, type RequestHeaders, type ServerResponse } from 'Morlan/mobile/comm/request';
import { configurationVersion, loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { loadExtIfURIs } from 'Morlan/mobile/common/config/loadExtIfURIs';
import { processConfigJSON } from 'Morlan/mobile/common/config/oneColumn';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { getMapPropertiesUrl, resource } from 'Morlan/mobile/common/utilities/address';
import { readJson } from 'Morlan/mobile/common/utilities/readJson';
import { Version } from 'Morlan/mobile/common/Version';
import { showAlert } from 'framework/ui/MessageBox';
import { logFailure } from 'platform/log';
import { DownloadFailure } from './DownloadFailure';
import { loadMapProviderCode } from './loadMapProviderCode';
import { synchronizePickList } from './PicklistDownload';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** Record types and templates are those of the stored configuration. */
    configLoaded: [];
  }
}

const { OK, NO_CONTENT } = Globals.httpStatus;

/** What the map is drawn from where the server names no layers. */
const USUAL_LAYERS: MapLayerProvider[] = [{ name: 'Map', provider: 'OpenStreetMap' }];

/** So many milliseconds more may the map provider take, without whom a crew can work. */
const PATIENCE = 10_000;

/** Brings what the server configures for all its crews up to date, between authentication and log-on. */
export const LoginSynchronization = new (class LoginSynchronization {
  /**
   * Done side by side. One that throws ends the sign-in, and by the signal the requests of the others. So where the
   * device can't store what is new, a step leaves it with what it has.
   */
  readonly #steps = [
    (signal: AbortSignal) => this.configure(signal),
    (signal: AbortSignal) => this.loadMapProperties(signal),
    synchronizePickList,
  ];

  /** Gives why not all of it is there, if so. No step goes on after that. */
  async execute(): Promise<DownloadFailure | undefined> {
    const end = new AbortController();
    const patience = new AbortController();
    const component = loadMapProviderCode(AbortSignal.any([end.signal, patience.signal]));
    await Promise.all(this.#steps.map((step) => step(end.signal).catch((failure) => end.abort(failure))));
    const timer = setTimeout(() => patience.abort(), PATIENCE);
    await component;
    clearTimeout(timer);
    try {
      // The first failure is the one that the signal keeps.
      end.signal.throwIfAborted();
      this.postSynchronization();
      return undefined;
    } catch (failure) {
      logFailure('LoginSynchronization.execute', failure);
      return toDownloadFailure(failure);
    }
  }

  /** Goes on with what earlier sign-ins have left on the device. The crew is told what is missing. */
  async loadCached(): Promise<void> {
    try {
      const { cacheAllValidation } = await import('./ValidationDownload');
      await cacheAllValidation();
      Logger.info('processLocalLogin: all downloaded objects/scripts cached successfully');
    } catch (failure) {
      logFailure('processLocalLogin: one of downloaded objects/scripts cache failed', failure);
      showAlert(text('ErrorHeader'), toDownloadFailure(failure).message);
    }
    this.postSynchronization();
  }

  /** Makes of the stored configuration what the client works with. */
  postSynchronization(): void {
    loadConfigs();
    app.fire('configLoaded');
  }

  /** The configuration and the rules of its forms: both are new afterwards, or neither. */
  async configure(signal: AbortSignal): Promise<void> {
    const elements = await this.checkConfig(signal);
    const { synchronizeValidation } = await import('./ValidationDownload');
    if (!elements) return synchronizeValidation(signal);
    const store = getStore('ConfigStore');
    const hasOld = !!store.first;
    const goBack = store.tryOut(elements);
    let isStored = false;
    try {
      loadConfigs();
      await synchronizeValidation(signal, async () => {
        isStored = await store.save();
        if (!isStored && !hasOld) throw downloadFailure();
        return isStored;
      });
    } finally {
      if (isStored) {
        loadLocalizedStrings();
        loadExtIfURIs();
      } else {
        goBack();
        if (hasOld) loadConfigs();
      }
    }
  }

  /** Gives the latest one, unless the device has it. */
  async checkConfig(signal: AbortSignal): Promise<ConfigData[] | undefined> {
    const deployId = configurationVersion();
    Logger.info(`Check configuration. CurrentVersion:${deployId}`);
    const { Authorization = '' } = Comm.getAuthentication();
    const url = resource`config/${deployId}/${Version.appInfo.clientType}`;
    const body = await download(url, { 'Content-Type': 'text/plain', Authorization }, signal);
    if (body === undefined) return undefined;
    const elements = read<ConfigData[]>(body, isConfiguration);
    processConfigJSON(elements);
    return elements;
  }

  async loadMapProperties(signal: AbortSignal): Promise<void> {
    Logger.info('loadMapProperties: Retrieving the Map Properties from the server');
    const body = await download(getMapPropertiesUrl(), { 'Content-Type': 'text/plain' }, signal);
    if (body === undefined) throw downloadFailure();
    const { providerList } = read<Partial<MapPropertiesData>>(body, isObject);
    const store = getStore('MapPropertiesStore');
    store.removeAll();
    store.add({ providerList: Array.isArray(providerList) ? providerList : USUAL_LAYERS });
    await store.sync();
  }
})();

const toDownloadFailure = (failure: unknown) =>
  failure instanceof DownloadFailure ? failure : new DownloadFailure(text('SynchronizationErrorMsg'));

const downloadFailure = (isAway = false) => new DownloadFailure(text('RetrieveConfigErrorMsg'), isAway);

/** Gives the body of the answer, or nothing where the server says that the device has it already. */
async function download(url: string, headers: RequestHeaders, signal: AbortSignal): Promise<string | undefined> {
  const response: ServerResponse = await Comm.sendGetRequest(url, headers, signal);
  const { status, responseText } = response;
  Logger.info(`${url} answered ${status}`);
  if (status === OK) return responseText;
  if (status === NO_CONTENT) return undefined;
  throw isSuccess(response) && responseText ? new DownloadFailure(responseText) : downloadFailure(isOutage(status));
}

/** Nothing that is stored changes before the answer is known to be what it should be. */
function read<T>(body: string, isExpected: (value: any) => boolean): T {
  const value = readJson(body);
  if (isExpected(value)) return value;
  Logger.error(`The server sent something else: ${body.slice(0, 200)}`);
  throw downloadFailure();
}

const isObject = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value);

const isConfiguration = (value: unknown) =>
  Array.isArray(value) && value.length > 0 && value.every((element) => typeof element?.obj === 'string');
