import { Logger } from 'Morlan/mobile/common/Logger';
import { PersistBaseStore } from './PersistBaseStore';

/** A store whose records belong to orders, and go with them. */
export class TaskStoreBase<Data extends { OrderNumber: string | null } = any> extends PersistBaseStore<Data> {
  /** Removes all records of these orders, hidden ones too, from the storage as well. */
  removeAllRecords(orderNumbers: readonly string[]): void {
    if (!isList(orderNumbers)) return;
    const records = orderNumbers.flatMap((orderNumber) => this.findAllRecords('OrderNumber', orderNumber));
    Logger.info(`${this.className}.removeAllRecords: records found are [${orderNumbers.join(',')}]`);
    this.remove(records);
    if (!this.autoSync) this.sync();
  }
}

/** Whoever takes the numbers from a message may pass a lone text, each letter of which would count as an order. */
export function isList(orderNumbers: unknown): boolean {
  if (Array.isArray(orderNumbers)) return true;
  Logger.error(`Array type is expected as a parameter. Instead got: ${orderNumbers}`);
  return false;
}
