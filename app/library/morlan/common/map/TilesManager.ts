import { app } from 'Mobile/app';
import { isAllStored } from 'Morlan/common/data/proxy/Turns';
import { download, isSuccess } from 'Morlan/mobile/comm/request';
import { Logger } from 'Morlan/mobile/common/Logger';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { files } from 'platform/Files';
import { makeRoom, ROOM_FOR_WORK } from './makeRoom';
import { TileIndex } from './TileIndex';
import { TileQueue } from './TileQueue';

/** So many milliseconds a tile is shown as it is: 14 days. */
const LIFETIME = 14 * 24 * 3600 * 1000;

/** With less room, no more tiles are stored. */
const ROOM_FOR_MORE = 2 * ROOM_FOR_WORK;

/** After so many tiles it looks at the room again. */
const TILES_PER_LOOK = 1000;

/** So many milliseconds after the last touch, the crew no longer taps or scrolls. */
const REST = 1500;

const TOUCHES = ['pointerdown', 'touchmove', 'touchend'] as const;

/** There is no such tile. */
const NOT_FOUND = [404, 410];

/** Brings tiles to the device, in the background, as long as there is room beside the crew's work. */
export class TilesManager {
  readonly #queue = new TileQueue({
    isHeld: () => this.#isOver || TaskRefresh.isRunning || this.#rest !== undefined,
    findMissing: (urls) => this.#findMissing(urls),
    fetch: (url) => this.#fetch(url),
  });
  /** Nothing more is stored before the next start. */
  #isOver = false;
  #preparation: Promise<void> | undefined;
  #tilesUntilLook = 0;
  /** Runs from each touch on: tiles that come meanwhile would hold up what the crew does. */
  #rest: ReturnType<typeof setTimeout> | undefined;

  start(): void {
    this.#queue.start();
    for (const type of TOUCHES) {
      document.addEventListener(type, () => this.#onTouch(), { capture: true, passive: true });
    }
    app.on('mapGivesWay', () => this.#end('The device is full'));
    app.on('allStored', (isStored) => isStored || makeRoom());
    if (!isAllStored()) makeRoom();
  }

  /** Has these tiles stored, each list once it has its turn. */
  cacheTiles(lists: Iterable<Iterable<string>>): void {
    for (const urls of lists) this.#queue.add(urls);
    this.#queue.goOn();
  }

  #onTouch(): void {
    clearTimeout(this.#rest);
    this.#rest = setTimeout(() => {
      this.#rest = undefined;
      this.#queue.goOn();
    }, REST);
  }

  async #findMissing(urls: readonly string[]): Promise<readonly string[]> {
    try {
      this.#preparation ??= this.#prepare();
      await this.#preparation;
      const missing = await TileIndex.findMissing(urls);
      if (missing.length && this.#tilesUntilLook <= 0) {
        this.#tilesUntilLook = TILES_PER_LOOK;
        if (!(await files.hasSpace(ROOM_FOR_MORE))) this.#end('There is little room left');
      }
      this.#tilesUntilLook -= missing.length;
      return missing;
    } catch (failure) {
      this.#end(failure);
      return [];
    }
  }

  /** Runs with the first tiles that are asked for while there is a network: without one, none could be replaced. */
  async #prepare(): Promise<void> {
    await TileIndex.removeUntil(Date.now() - LIFETIME);
    if (!(await files.hasSpace(ROOM_FOR_WORK))) await TileIndex.clear();
  }

  async #fetch(url: string): Promise<boolean> {
    const answer = await download(url, { priority: 'low' });
    const { status, contentType, bytes } = answer;
    if (NOT_FOUND.includes(status)) return true;
    if (!isSuccess(answer) || !contentType.startsWith('image/')) {
      // What follows can hold a key.
      const [address] = url.split('?');
      Logger.warn(`No tile came from ${address}: ${status} ${contentType}`);
      return false;
    }
    try {
      if (!this.#isOver) await TileIndex.store(url, contentType, bytes);
    } catch (failure) {
      this.#end(failure);
    }
    return true;
  }

  #end(reason: unknown): void {
    if (!this.#isOver) Logger.warn(`No more tiles are stored before the next start: ${reason}`);
    this.#isOver = true;
  }
}
