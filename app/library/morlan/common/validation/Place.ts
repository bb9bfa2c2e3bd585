import type { RecordPath } from './fieldNames';

/** A step of the paths that rules name values by. That of a repeating group knows which of its items is meant. */
export class Place {
  /** Of an item; none where nobody is in the group, or where it is no group. */
  index: number | undefined;
  #lastIndex = 0;
  readonly children = new Map<string, Place>();

  /** Has the items in it that a path with indexes leads to: `Parts[2].Bins[4]`. */
  static of(indexedPath: string): Place {
    const root = new Place();
    let place = root;
    for (const step of indexedPath.split('.')) {
      const [, name = step, index] = /^(.+?)\[(\d+)\]$/.exec(step) ?? [];
      place = place.at(name);
      if (index) place.enter(Number(index));
    }
    return root;
  }

  at(path: RecordPath): Place {
    let place: Place = this;
    for (const name of path.split('.')) {
      const child = place.children.get(name) ?? new Place();
      place.children.set(name, child);
      place = child;
    }
    return place;
  }

  /** Begins at one item of a group, up to the last one. Nobody is in the groups below any more. */
  enter(index: number, lastIndex = index): void {
    this.index = index;
    this.#lastIndex = lastIndex;
    this.children.clear();
  }

  /** Goes on to the next item, and from the last one back to the first. In the groups below all begins anew. */
  next(): void {
    if (this.index !== undefined) this.index = this.index < this.#lastIndex ? this.index + 1 : 0;
    this.#resetChildren();
  }

  /** Puts the items that are meant into a path. A group that nobody is in stays as it is. */
  addIndexes(path: RecordPath): string {
    let place: Place | undefined = this;
    const steps = path.split('.').map((name) => {
      place = place?.children.get(name);
      return place?.index === undefined ? name : `${name}[${place.index}]`;
    });
    return steps.join('.');
  }

  #resetChildren(): void {
    for (const child of this.children.values()) {
      if (child.index !== undefined) child.index = 0;
      child.#resetChildren();
    }
  }
}
