import type { Release } from 'framework/events/Observable';
import type { StoreBase } from './StoreBase';

const CHANGES = ['add', 'remove', 'clear', 'refresh'] as const;

/** Calls back when a store or view shows other records or another order: after a batch of changes once. */
export function followRecords(store: StoreBase<any>, listener: () => void): Release {
  const onChange = () => {
    if (!store.isBatching) listener();
  };
  const releases = CHANGES.map((name) => store.on(name, onChange));
  return () => {
    for (const release of releases) release();
  };
}
