import type { Order, Values } from './Order.ts';
import { ACTIVITY_STATE, ORDER_STATE } from './OrderState.ts';

/**
 * A document as orders list it. One in a folder has an address of its own, which clients get in full; any other is known
 * by its name.
 */
export function attachment(place: string, Description: string, Size: number) {
  const FileName = place.slice(place.lastIndexOf('/') + 1);
  return { FileName, Url: FileName === place ? '' : `/Vuv/documents/${place}`, Description, Size };
}

/** An order that nobody has yet. What isn't said is as in most orders. */
export function newOrder(OrderNumber: string, values: Values, activities: Values[]): Order {
  return {
    values: {
      OrderNumber,
      WorkOrderNumber: `W${OrderNumber}`,
      OrderClass: '1',
      OrderState: ORDER_STATE.PENDING,
      IsEmergency: false,
      IsSingleActivity: activities.length === 1,
      ...values,
    },
    activities: activities.map((activity, index) => ({
      ActivityNumber: String(index + 1).padStart(4, '0'),
      ActivityState: ACTIVITY_STATE.WORKABLE,
      CompletionModelVersion: 1,
      ...activity,
    })),
  };
}

export const repair = (Equipment: string, FaultDescription: string, CompletionModel = 'REPAIR'): Values => ({
  ActivityType: 'NetworkWork',
  ActivityName: 'Repair',
  CompletionModel,
  Equipment,
  FaultDescription,
});
