import { app } from 'Mobile/app';
import { files } from 'platform/Files';
import { TileIndex } from './TileIndex';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The tiles of the map go. Until the next start, no more are to be stored. */
    mapGivesWay: [];
  }
}

/** So many bytes are left to the crew's work alone. */
export const ROOM_FOR_WORK = 100 * 1024 * 1024;

/** Gives the room of the map to the crew's work, if that has little left. Gives whether it has enough then. */
export async function makeRoom(): Promise<boolean> {
  if (await files.hasSpace(ROOM_FOR_WORK)) return true;
  app.fire('mapGivesWay');
  // Where the tiles can't be reached, none can go.
  await TileIndex.clear().catch(() => {});
  return files.hasSpace(ROOM_FOR_WORK);
}
