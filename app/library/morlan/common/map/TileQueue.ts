import { Logger } from 'Morlan/mobile/common/Logger';
import { network } from 'platform/Network';

export interface TileWork {
  /** Others need the line. */
  isHeld(): boolean;
  /** Gives those tiles that the device doesn't have. */
  findMissing(urls: readonly string[]): Promise<readonly string[]>;
  /** Fetches a tile and gives whether it is done with, be it that there is none. */
  fetch(url: string): Promise<boolean>;
}

/** More don't come any faster, and everybody else's requests would wait for them. */
const AT_ONCE = 4;

/** So many seconds nothing is fetched after a failure, and after each further one until a tile comes. */
const PAUSES = [5, 15, 60, 120, 240] as const;

/** So many seconds after the network has returned, the crew's own messages have gone. */
const DELAY_ON_RETURN = 60;

/** The tile to be fetched, and what is left of its list. */
interface Next {
  url: string;
  list: string[];
}

/** Decides which tile is fetched when. A tile is fetched once in a run of the client, and tried until then. */
export class TileQueue {
  readonly #work: TileWork;
  /** What nobody has looked at yet. Each list is made when it has its turn. */
  readonly #lists: Iterable<string>[] = [];
  /** What is missing of the list that has its turn. */
  #waiting: string[] = [];
  /**
   * Lists with a tile that has failed. What comes from the same place often fails as well, and would keep all others
   * waiting: so the rest of such a list is tried once no other list is left.
   */
  readonly #failed: string[][] = [];
  readonly #known = new Set<string>();
  #atOnce = AT_ONCE;
  #underWay = 0;
  #failures = 0;
  #pause: ReturnType<typeof setTimeout> | undefined;
  #search: Promise<void> | undefined;

  constructor(work: TileWork) {
    this.#work = work;
  }

  start(): void {
    network.onOnline(() => this.#rest(DELAY_ON_RETURN));
  }

  add(urls: Iterable<string>): void {
    this.#lists.push(urls);
  }

  /** To be called when there is something new, and when the queue is no longer held. */
  goOn(): void {
    while (this.#mayGoOn && this.#underWay < this.#atOnce) this.#run();
  }

  get #mayGoOn(): boolean {
    // In a window that has been removed, requests fail at once and timers have the number 0. That is a pause, too:
    // otherwise the tries would never end, and nothing else in the browser's process would have its turn.
    return this.#pause === undefined && network.online && !this.#work.isHeld();
  }

  async #run(): Promise<void> {
    this.#underWay++;
    for (let next = await this.#next(); next; next = await this.#next()) {
      if (await this.#work.fetch(next.url)) this.#onSuccess();
      else this.#onFailure(next);
    }
    this.#underWay--;
    if (this.#underWay || this.#lists.length || this.#waiting.length || this.#failed.length) return;
    Logger.info('No tile of the map has to be fetched any more');
  }

  async #next(): Promise<Next | undefined> {
    while (this.#mayGoOn && !this.#waiting.length && (this.#search || this.#lists.length)) {
      this.#search ??= this.#findMissing(this.#lists.shift()!);
      await this.#search;
    }
    if (!this.#mayGoOn || this.#underWay > this.#atOnce) return undefined;
    if (!this.#waiting.length) this.#waiting = this.#failed.shift() ?? [];
    const list = this.#waiting;
    const url = list.shift();
    return url === undefined ? undefined : { url, list };
  }

  async #findMissing(list: Iterable<string>): Promise<void> {
    const unknown = [...list].filter((url) => !this.#known.has(url) && this.#known.add(url));
    this.#waiting = [...(await this.#work.findMissing(unknown))];
    this.#search = undefined;
  }

  #onSuccess(): void {
    clearTimeout(this.#pause);
    this.#pause = undefined;
    this.#failures = 0;
    this.#atOnce = Math.min(AT_ONCE, this.#atOnce * 2);
    this.goOn();
  }

  #onFailure({ url, list }: Next): void {
    list.push(url);
    if (!this.#failed.includes(list)) this.#failed.push(list);
    if (this.#waiting === list) this.#waiting = [];
    if (!network.online) return;
    // Those that were under way together count as one.
    this.#rest(PAUSES[this.#failures] ?? PAUSES.at(-1)!, () => {
      this.#failures++;
      this.#atOnce = Math.max(1, this.#atOnce / 2);
    });
  }

  #rest(seconds: number, onEnd = () => {}): void {
    clearTimeout(this.#pause);
    this.#pause = setTimeout(() => {
      this.#pause = undefined;
      onEnd();
      this.goOn();
    }, seconds * 1000);
  }
}
