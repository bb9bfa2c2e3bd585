import { type Coords, type DoneCallback, TileLayer } from 'leaflet';
import { askAgain } from './askAgain';

/** Draws tiles from the network. Until one has come, what the map showed there at another scale stays. */
export class SteadyTileLayer extends TileLayer {
  protected override createTile(coords: Coords, done: DoneCallback): HTMLElement {
    // A tile that has failed counts as drawn for the library, which then takes away what is behind it.
    const tile = super.createTile(coords, (failure) => failure || done(undefined, tile)) as HTMLImageElement;
    askAgain(tile, tile.src);
    return tile;
  }
}
