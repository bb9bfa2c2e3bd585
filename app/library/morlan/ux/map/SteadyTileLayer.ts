import { type Coords, type DoneCallback, type LeafletEventHandlerFn, TileLayer } from 'leaflet';
import { askAgain } from './askAgain';

/** Draws tiles from the network. Until one has come, what the map showed there at another scale stays. */
export class SteadyTileLayer extends TileLayer {
  /** While no tile comes, the library would keep, and ask again for, all that the map has left behind. */
  override getEvents(): Record<string, LeafletEventHandlerFn> {
    const events = super.getEvents!();
    return { ...events, moveend: events.viewreset! };
  }

  protected override createTile(coords: Coords, done: DoneCallback): HTMLElement {
    // A tile that has failed counts as drawn for the library, which then takes away what is behind it.
    const tile = super.createTile(coords, (failure) => failure || done(undefined, tile)) as HTMLImageElement;
    askAgain(tile, tile.src);
    return tile;
  }
}
