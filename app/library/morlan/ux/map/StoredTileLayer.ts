import { TileIndex } from 'Morlan/common/map/TileIndex';
import { type Tile, tileAddress } from 'Morlan/common/map/tileAddress';
import type { Coords, DoneCallback, TileLayerOptions } from 'leaflet';
import { askAgain } from './askAgain';
import { SteadyTileLayer } from './SteadyTileLayer';

/** So many milliseconds a tile may take before another one stands in for it. */
const PATIENCE = 2000;

/** In a little less the library fades a tile in. */
const FADE = 250;

/**
 * Draws the tiles that are on the device from there, and the others from the network. Until one of those has come, what
 * the device has of the place at the next smaller scale stands in for it, enlarged.
 */
export class StoredTileLayer extends SteadyTileLayer {
  readonly #url: string;

  constructor(url: string, options: TileLayerOptions) {
    super(url, options);
    this.#url = url;
  }

  override getTileUrl(tile: Tile): string {
    return tileAddress({ url: this.#url, options: this.options }, tile);
  }

  protected override createTile(coords: Coords, done: DoneCallback): HTMLElement {
    const tile = document.createElement('img');
    tile.alt = '';
    const standIn = document.createElement('div');
    standIn.className = 'm-map-stand-in';
    let source = '';
    let isOver = false;
    // Also comes when the tile leaves the map: the library then gives it an empty picture.
    tile.addEventListener('load', () => {
      isOver = true;
      done(undefined, tile);
      if (!source) return;
      setTimeout(() => standIn.remove(), FADE);
      URL.revokeObjectURL(source);
    });
    const cover = async () => {
      const found = isOver ? undefined : await this.#findAbove(coords);
      if (!found || isOver || source) return;
      source = URL.createObjectURL(found.picture);
      standIn.style.cssText = `${tile.style.cssText} background: url("${source}") ${found.place}`;
      tile.before(standIn);
    };
    tile.addEventListener('error', cover);
    const address = this.getTileUrl(coords);
    askAgain(tile, address);
    this.#load(tile, address, cover);
    return tile;
  }

  async #load(tile: HTMLImageElement, address: string, cover: () => void): Promise<void> {
    const picture = await TileIndex.read(address);
    // The map has moved on.
    if (!tile.isConnected) return;
    if (!picture) {
      tile.src = address;
      setTimeout(cover, PATIENCE);
      return;
    }
    const source = URL.createObjectURL(picture);
    tile.src = source;
    await tile.decode().catch(() => {});
    URL.revokeObjectURL(source);
  }

  /** Finds the next stored tile above another one, and where it lies as a background in the place of that. */
  async #findAbove({ x, y, z }: Tile): Promise<{ picture: Blob; place: string } | undefined> {
    const { x: width, y: height } = this.getTileSize();
    for (let zoom = z - 1, scale = 2; zoom >= 0; zoom--, scale *= 2) {
      const above = { x: Math.floor(x / scale), y: Math.floor(y / scale), z: zoom };
      const picture = await TileIndex.read(this.getTileUrl(above));
      const place = `${-(x % scale) * width}px ${-(y % scale) * height}px / ${scale * width}px ${scale * height}px`;
      if (picture) return { picture, place };
    }
    return undefined;
  }
}
