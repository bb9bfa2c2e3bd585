import { TileIndex } from 'Morlan/common/map/TileIndex';
import { tileAddress } from 'Morlan/common/map/tileAddress';
import { type Coords, type DoneCallback, TileLayer, type TileLayerOptions } from 'leaflet';

/** Draws the tiles that are on the device from there, and the others from the network. */
export class StoredTileLayer extends TileLayer {
  readonly #url: string;

  constructor(url: string, options: TileLayerOptions) {
    super(url, options);
    this.#url = url;
  }

  override getTileUrl(coords: Coords): string {
    return tileAddress({ url: this.#url, options: this.options }, coords);
  }

  protected override createTile(coords: Coords, done: DoneCallback): HTMLElement {
    const tile = document.createElement('img');
    tile.alt = '';
    tile.addEventListener('load', () => done(undefined, tile));
    tile.addEventListener('error', () => done(new Error('The tile has not come'), tile));
    this.#load(tile, this.getTileUrl(coords));
    return tile;
  }

  async #load(tile: HTMLImageElement, address: string): Promise<void> {
    const picture = await TileIndex.read(address);
    // The map has moved on.
    if (!tile.isConnected) return;
    if (!picture) {
      tile.src = address;
      return;
    }
    const source = URL.createObjectURL(picture);
    tile.src = source;
    await tile.decode().catch(() => {});
    URL.revokeObjectURL(source);
  }
}
