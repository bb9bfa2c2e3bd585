import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { getTaskStores } from 'Mobile/store/stores';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { Logger } from 'Morlan/mobile/common/Logger';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { logFailure } from 'platform/log';
import { getOrderRecord } from './orders';
import { clearActiveOrder } from './transitions';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The order has left the device. No store has it any more, and it is neither selected nor active. */
    orderRemoved: [
      orderNumber: string,
      wasActive: boolean,
      wasSelected: boolean,
      /** The crew removed it itself and needs no warning. */
      disableAlert: boolean,
      /** Whether the order that was selected, whichever it was, is an emergency. */
      wasEmergencySelected: boolean,
    ];
  }
}

/** Removes everything that the device has of these orders. Some may be of an earlier session, and left only traces. */
export function removeTasks(orderNumbers: readonly string[], disableAlert = false): void {
  Logger.verbose(`Orders to remove from all associated stores: ${orderNumbers.length}`);
  if (!orderNumbers.length) {
    Logger.verbose('No orders need to be removed');
    return;
  }
  try {
    remove(orderNumbers, disableAlert);
  } catch (failure) {
    logFailure(`Failed to remove records associated with orders: ${orderNumbers}. Exception`, failure);
  }
  TaskPersist.flush();
}

/** The work orders that these orders belong to, each once. */
function getListOfWorkOrderNumbersFromOrderNumbers(orderNumbers: readonly string[]): string[] {
  const numbers = orderNumbers.flatMap((orderNumber) => getOrderRecord(orderNumber)?.data.WorkOrderNumber ?? []);
  return [...new Set(numbers)];
}

function remove(orderNumbers: readonly string[], disableAlert: boolean): void {
  const orders = getStore('TaskDetailStore');
  const selected = orders.getSelectedOrderNumber();
  const wasEmergencySelected = !!orders.getSelectedRecord()?.data.IsEmergency;
  const workOrderNumbers = getListOfWorkOrderNumbersFromOrderNumbers(orderNumbers);
  for (const store of getTaskStores()) store.removeAllRecords(orderNumbers);
  for (const orderNumber of orderNumbers) {
    AttachmentManager.removeAttachmentsOfOrder(orderNumber);
    const wasActive = getStore('CurrentOrderStateStore').isActiveOrder(orderNumber);
    if (wasActive) clearActiveOrder();
    app.fire('orderRemoved', orderNumber, wasActive, orderNumber === selected, disableAlert, wasEmergencySelected);
  }
  getStore('SwitchingOrderStepStore').removeStepsForRemovedWorkOrders(workOrderNumbers);
}
