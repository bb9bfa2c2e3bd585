import type { RecordPath } from './fieldNames';

/** A step of the paths that rules name values by. That of a repeating group knows at which item the rules are. */
class Node {
  readonly children = new Map<string, Node>();
  isGroup = false;
  currentIndex = 0;
  indexUpperBound = -1;

  child(name: string): Node {
    let child = this.children.get(name);
    if (!child) {
      child = new Node();
      this.children.set(name, child);
    }
    return child;
  }

  /** Nobody is in the groups below any more. */
  place(isGroup: boolean, currentIndex: number, indexUpperBound: number): void {
    this.children.clear();
    Object.assign(this, { isGroup, currentIndex, indexUpperBound });
  }

  next(): void {
    this.currentIndex = this.currentIndex < this.indexUpperBound ? this.currentIndex + 1 : 0;
    this.#resetChildren();
  }

  #resetChildren(): void {
    for (const child of this.children.values()) {
      child.currentIndex = 0;
      child.#resetChildren();
    }
  }
}

/**
 * Knows at which item of each repeating group the rules are, so that they can do without indexes: `Parts.Bins.Code`
 * means `Parts[2].Bins[4].Code` there. The places last until they are set anew.
 */
export const Navigator = new (class Navigator {
  readonly #records = new Map<string, Node>();

  /** Puts the current items into a path. Where no group is being walked through, it stays as it is. */
  addIndexToPath(recordName: string, path: RecordPath): string {
    let node = this.#records.get(recordName);
    const steps = path.split('.').map((name) => {
      node = node?.children.get(name);
      return node?.isGroup ? `${name}[${node.currentIndex}]` : name;
    });
    return steps.join('.');
  }

  /** Goes to the first item of a group. */
  resetPosition(recordName: string, groupPath: RecordPath, lastIndex: number): void {
    this.#nodeAt(recordName, groupPath).place(true, 0, lastIndex);
  }

  /** Goes on to the next item, and from the last one back to the first. */
  incrementCurrentIndex(recordName: string, groupPath: RecordPath): void {
    this.#nodeAt(recordName, groupPath).next();
  }

  /** Stays at one item of a group. */
  setCurrentIndex(recordName: string, groupPath: RecordPath, index: number): void {
    this.#nodeAt(recordName, groupPath).place(true, index, index);
  }

  /** Goes to where a path with indexes leads. */
  setCurrentPath(recordName: string, indexedPath: string): void {
    let node = this.#nodeOf(recordName);
    for (const step of indexedPath.split('.')) {
      const [, name = step, index] = /^(.+?)\[(\d+)\]$/.exec(step) ?? [];
      node = node.child(name);
      node.place(index !== undefined, Number(index ?? 0), Number(index ?? 0));
    }
  }

  #nodeOf(recordName: string): Node {
    let node = this.#records.get(recordName);
    if (!node) {
      node = new Node();
      this.#records.set(recordName, node);
    }
    return node;
  }

  #nodeAt(recordName: string, path: string): Node {
    return path.split('.').reduce((node, name) => node.child(name), this.#nodeOf(recordName));
  }
})();
