import type { FieldName, ItemFieldName } from './fieldNames';

type Name = FieldName | ItemFieldName;

/** The fields that rules have written since a form last took note of them, in the order in which they were first. */
export const ActiveRecordTracker = new (class ActiveRecordTracker {
  readonly #names = new Set<Name>();

  addField(name: Name): void {
    this.#names.add(name);
  }

  removeField(name: Name): void {
    this.#names.delete(name);
  }

  getChangedRecordFields(): Name[] {
    return [...this.#names];
  }

  getNumOfTrackedItems(): number {
    return this.#names.size;
  }

  clean(): void {
    this.#names.clear();
  }
})();
