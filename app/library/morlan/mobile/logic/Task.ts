import { ORDER_STATE } from './task/orderState';

/** The orders of the crew: their states and what happens to them. */
export const Task = {
  ORDER_STATE,
};
