import type { Calendar } from './Calendar.ts';
import type { Order, Values } from './Order.ts';
import { regularOrder } from './regularOrders.ts';
import { emergency } from './specialOrders.ts';
import { houseIn, street } from './town.ts';

const FIRST_NUMBER = 4180001;
const COUNT = 45;
const HOURS_EACH = 0.5;

/** How much of an appointment an order is. */
const TIME_SENSE = { EMERGENCY: 1, BY_DATE: 3 };

/** What makes some of them special, by their places. */
const SPECIAL: Record<number, Values> = {
  10: houseIn(street('Bridge Street'), 40),
  20: houseIn(street('Bridge Street'), 40),
  30: houseIn(street('Bridge Street'), 40),
  // It can be found all the same.
  5: { ...houseIn(street('Chandler Street'), 8), JobDescription: 'Renew fuse board', RefusedTo: 'crew1' },
};

/** Jobs all over the town that nobody has yet, for crews with time left. Some are at one house, and one is an emergency. */
export const openOrders = (calendar: Calendar): Order[] =>
  Array.from({ length: COUNT }, (_, index) => {
    const number = String(FIRST_NUMBER + index);
    const isEmergency = index === 0;
    // Of ten regular jobs the ninth has no position, without which nobody finds an order.
    const seed = 10 * index + (index % 8);
    const order = isEmergency
      ? emergency(number, 3, calendar)
      : regularOrder(number, seed, calendar, index * HOURS_EACH);
    Object.assign(order.values, SPECIAL[index], {
      IsClearedForDispatch: true,
      TimeSense: isEmergency ? TIME_SENSE.EMERGENCY : TIME_SENSE.BY_DATE,
    });
    return order;
  });
