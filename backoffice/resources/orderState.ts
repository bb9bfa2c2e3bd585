import { done } from '../answer.ts';
import { text } from '../check.ts';
import { ORDER_STATE } from '../deployment/OrderState.ts';
import { message } from '../message.ts';
import { resource } from '../resource.ts';

const path = '/ZVWeb/resources/orders/:order/state';
const step = { OrderNumber: text, UserID: text };

/** The crew is on its way. Coming twice, a step changes nothing more. */
export const enroute = resource({
  method: 'PUT',
  path,
  body: message('Enroute', step),
  answer({ deployment, order }) {
    deployment.setState(order, ORDER_STATE.ENROUTE);
    return done;
  },
});

export const onsite = resource({
  method: 'PUT',
  path,
  body: message('Onsite', step),
  answer({ deployment, order }) {
    deployment.setState(order, ORDER_STATE.ONSITE);
    return done;
  },
});
