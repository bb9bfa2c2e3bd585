import { FileUtil } from 'Morlan/common/FileUtil';
import { Globals } from 'Morlan/mobile/common/Globals';
import type { TileLayerOptions } from 'leaflet';
import { sandbox } from 'platform/Sandbox';
import { MapUtil } from './MapUtil';

/** Where the tiles of a layer are, and what the map library has to know of them. */
export interface TileSource {
  url: string;
  options?: TileLayerOptions;
}

const PATH = `${Globals.APPDATA_PATH_MAPCACHE}/${MapUtil.MAP_SCRIPT}`;

/** So many milliseconds may the script take. */
const TIME_LIMIT = 5000;

const OFFER = '({ register }) => { globalThis.registerMapLayers = register; return {}; }';

/**
 * The script by which the map provider adds its own layers: it calls `registerMapLayers` with the source of each. It runs
 * once somebody asks for one of them.
 */
export const MapComponent = new (class MapComponent {
  #sources: Promise<Record<string, TileSource>> | undefined;

  /** The next start of the client finds it, too. */
  async store(script: string): Promise<void> {
    await FileUtil.writeFileContentAsText(script, PATH);
    this.#sources = undefined;
  }

  async sourceOf(layer: string): Promise<TileSource> {
    this.#sources ??= readSources();
    const source = (await this.#sources)[layer];
    if (typeof source?.url !== 'string') throw new Error(`The map provider has no such layer (${layer})`);
    return source;
  }
})();

async function readSources(): Promise<Record<string, TileSource>> {
  const script = await FileUtil.getFileContentAsText(PATH);
  const scripts = await sandbox.open(TIME_LIMIT);
  let sources = {};
  const register = (given: object) => {
    sources = Object(given);
  };
  scripts.connect(OFFER, 'offer', { register });
  scripts.run(script, MapUtil.MAP_SCRIPT);
  return sources;
}
