import { app } from 'Mobile/app';

/** So many milliseconds after a failure a tile is asked for again, and after each further one twice as long, up to a limit. */
const PAUSE = { FIRST: 10_000, LONGEST: 300_000 };

/** Has a tile that fails asked for again while it is on the map, and as soon as there is a network again. */
export function askAgain(tile: HTMLImageElement, address: string): void {
  let pause = PAUSE.FIRST;
  tile.addEventListener('error', () => {
    const ask = (nextPause: number) => {
      clearTimeout(timer);
      release();
      pause = nextPause;
      if (tile.isConnected) tile.src = address;
    };
    const timer = setTimeout(() => ask(Math.min(pause * 2, PAUSE.LONGEST)), pause);
    const release = app.on('connectivityChanged', (isConnected) => isConnected && ask(PAUSE.FIRST));
  });
}
