/** How far an order has come, as the server writes it. */
export const ORDER_STATE = {
  PENDING: '0',
  DISPATCHED: '1',
  UNACKNOWLEDGED: '2',
  ENROUTE: '3',
  ONSITE: '4',
  COMPLETED: '5',
  CANCELLED: '6',
  ALLOCATED: '7',
} as const;

export const ACTIVITY_STATE = { WORKABLE: '0', COMPLETED: '1' } as const;

export type OrderState = (typeof ORDER_STATE)[keyof typeof ORDER_STATE];

const { PENDING, ENROUTE, ONSITE, COMPLETED, CANCELLED, ALLOCATED } = ORDER_STATE;

export const isClosed = (state: OrderState): boolean => state === COMPLETED || state === CANCELLED;

/** Is the crew on its way to the order or working on it? */
export const isUnderWay = (state: OrderState): boolean => state === ENROUTE || state === ONSITE;

/** Does somebody have to have an order in this state? */
export const needsCrew = (state: OrderState): boolean => !isClosed(state) && state !== PENDING && state !== ALLOCATED;
