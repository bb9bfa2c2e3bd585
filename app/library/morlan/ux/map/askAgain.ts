import { app } from 'Mobile/app';

/** Milliseconds after a failure until a tile is asked for again. After each further one they double, up to a limit. */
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
