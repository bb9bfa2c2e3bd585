import type { Release } from 'framework/events/Observable';
import { type Arrangement, arrange, isSameArrangement } from './arrange';
import { followRecords } from './followRecords';
import { StoreBase, type StoreBaseOptions } from './StoreBase';

export interface StoreViewOptions<Data extends object = any> extends StoreBaseOptions<Data> {
  source: StoreBase<Data>;
}

/**
 * Shows what another store or view shows, through filters, sorters and groups of its own. It holds no records, follows
 * every change at once, and is right even where the source's notices are held back.
 */
export class StoreView<Data extends object = any> extends StoreBase<Data> {
  readonly source: StoreBase<Data>;
  readonly #releases: Release[];
  /** The arrangement that listeners know: the first one that was read, then that of the last event. */
  #known: Arrangement<Data> | undefined;
  /** A record that listeners know has changed in a batch. */
  #hasChanged = false;

  constructor(options: StoreViewOptions<Data>) {
    super(options);
    const { source } = options;
    this.source = source;
    this.#releases = [
      followRecords(source, () => this.#follow()),
      source.on('update', (_, record, changedNames, previousValues) => {
        const isKnown = !!this.#known?.records.includes(record);
        if (isKnown) this.fire('update', this, record, changedNames, previousValues);
        if (this.isBatching) this.#hasChanged ||= isKnown;
        else this.#follow();
      }),
      source.on('beforeload', () => this.fire('beforeload', this)),
      source.on('load', (_store, _records, successful) => this.fire('load', this, this.records, successful)),
    ];
  }

  get isLoading(): boolean {
    return this.source.isLoading;
  }

  get isBatching(): boolean {
    return this.source.isBatching;
  }

  override get revision(): number {
    return super.revision + this.source.revision;
  }

  override destroy(): void {
    super.destroy();
    for (const release of this.#releases) release();
  }

  protected override arrange(): Arrangement<Data> {
    const arrangement = arrange(this.source.records, this.settings);
    this.#known ??= arrangement;
    return arrangement;
  }

  protected override refreshed(): void {
    this.#known = this.arrangement;
    super.refreshed();
  }

  #follow(): void {
    const before = this.#known;
    const after = this.arrangement;
    if (before && !this.#hasChanged && isSameArrangement(before, after)) return;
    this.#hasChanged = false;
    this.#known = after;
    const change = before && difference(before.records, after.records);
    if (change?.added.length && !change.removed.length) {
      this.fire('add', this, change.added, change.index);
    } else if (change?.removed.length && !change.added.length) {
      const indices = change.removed.map((_, i) => change.index + i);
      this.fire('remove', this, change.removed, indices);
    } else {
      this.refreshed();
    }
  }
}

/** The one stretch in which two lists differ. */
function difference<T>(before: readonly T[], after: readonly T[]): { index: number; removed: T[]; added: T[] } {
  const shorter = Math.min(before.length, after.length);
  let index = 0;
  while (index < shorter && before[index] === after[index]) index++;
  let rest = 0;
  while (rest < shorter - index && before.at(-1 - rest) === after.at(-1 - rest)) rest++;
  return {
    index,
    removed: before.slice(index, before.length - rest),
    added: after.slice(index, after.length - rest),
  };
}
