import { Refusal } from '../answer.ts';
import { looks } from '../map/looks.ts';
import { drawTile } from '../map/tile.ts';
import { resource } from '../resource.ts';

const DEEPEST_ZOOM = 20;

/** A piece of the map. */
export const tile = resource({
  method: 'GET',
  path: '/map/:look/:zoom/:x/:file',
  open: true,
  answer({ params }) {
    const look = Object.hasOwn(looks, params.look!) && looks[params.look!];
    const [zoom, x, y] = [params.zoom!, params.x!, params.file!.replace(/\.png$/, '')].map(Number) as [
      number,
      number,
      number,
    ];
    const isOnEarth = [x, y].every((each) => Number.isInteger(each) && each >= 0 && each < 2 ** zoom);
    if (!look || !Number.isInteger(zoom) || zoom > DEEPEST_ZOOM || !isOnEarth) throw new Refusal(404, 'No such tile.');
    return { status: 200, type: 'image/svg+xml', body: drawTile(look, zoom, x, y) };
  },
});
