import { done } from '../answer.ts';
import { text } from '../check.ts';
import { ORDER_STATE } from '../deployment/OrderState.ts';
import { message } from '../message.ts';
import { checkNames } from '../orderMessage.ts';
import { resource } from '../resource.ts';

const { DISPATCHED, UNACKNOWLEDGED } = ORDER_STATE;

/** The crew has seen an emergency, and is at work by that. An order that is further on stays as it is. */
export const acknowledgement = resource({
  method: 'PUT',
  path: '/ZVWeb/resources/orders/:order/acknowledgement',
  body: message('Acknowledgement', { OrderNumber: text, UserID: text }),
  answer(call) {
    const { member, order, body } = call;
    checkNames(call, body.OrderNumber, body.UserID);
    member.unavailable = undefined;
    if (order.values.OrderState === UNACKNOWLEDGED) order.values.OrderState = DISPATCHED;
    return done;
  },
});
