import type { OrderState } from 'Mobile/model/TaskDetailModel';

/** The states of an order. The server sends the value as text. */
export const ORDER_STATE = {
  PENDING: { value: 0, name: 'pending' },
  DISPATCHED: { value: 1, name: 'dispatched' },
  UNACKNOWLEDGED: { value: 2, name: 'unacknowledged' },
  ENROUTE: { value: 3, name: 'enroute' },
  ONSITE: { value: 4, name: 'onsite' },
  COMPLETED: { value: 5, name: 'completed' },
  CANCELLED: { value: 6, name: 'cancelled' },
  ALLOCATED: { value: 7, name: 'allocated' },
} satisfies Record<string, OrderState>;
