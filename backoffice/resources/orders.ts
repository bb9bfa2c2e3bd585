import { elements, json } from '../answer.ts';
import { orderJson } from '../deployment/Order.ts';
import { resource } from '../resource.ts';

/** Which orders the crew member has. */
export const currentOrders = resource({
  method: 'GET',
  path: '/ZVWeb/resources/users/:user/currentorders',
  answer({ deployment, member }) {
    const orders = deployment.ordersOf(member).map(({ values: { OrderNumber } }) => ({ OrderNumber }));
    return json({ CurrentOrders: { Order: elements(orders) } });
  },
});

/** An order without its activities. */
export const orderDetails = resource({
  method: 'GET',
  path: '/ZVWeb/resources/orders/:order/detailsonly',
  answer({ order }) {
    const { Activities, ...Order } = orderJson(order).Order;
    return json({ Order });
  },
});

/** An order with its activities, also for somebody who thinks of taking it. */
export const wholeOrder = resource({
  method: 'GET',
  path: '/ZVWeb/resources/orders/:order/details',
  isForAnyOrder: true,
  answer: ({ order }) => json(orderJson(order)),
});

/** The activities of an order from the first place to the last one, counted from 0. */
export const activities = resource({
  method: 'GET',
  path: '/ZVWeb/resources/orders/:order/activities/:first/:last',
  answer({ order, params }) {
    const { OrderNumber, Activities } = orderJson(order).Order;
    const list = [Activities.Activity].flat().slice(Number(params.first), Number(params.last) + 1);
    return json({ Order: { OrderNumber, Activities: { Activity: elements(list) } } });
  },
});
