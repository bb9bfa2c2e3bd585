import { Refusal } from './answer.ts';
import { anything, only, optional } from './check.ts';
import type { CrewMember, Deployment } from './deployment/Deployment.ts';
import type { Order, Values } from './deployment/Order.ts';
import { readSection } from './section.ts';

interface Work {
  deployment: Deployment;
  member: CrewMember;
  order: Order;
}

/** Refuses a message that names another order or another user than its path and its credential. */
export function checkNames({ deployment, member, order }: Work, number: string, userID: string): void {
  if (number !== order.values.OrderNumber) throw new Refusal(400, '"OrderNumber" and the path must be the same.');
  if (deployment.member(userID) !== member) throw new Refusal(400, 'The message must be from the user who sends it.');
}

export function activityOf({ values, activities }: Order, number: string): Values {
  const activity = activities.find(({ ActivityNumber }) => ActivityNumber === number);
  if (!activity) throw new Refusal(500, `Order ${values.OrderNumber} has no activity ${number}.`);
  return activity;
}

/** What the rules of a form have changed in its order. */
export const extendedOrderData = optional(only({ OrderRecord: anything }));

export const readOrderRecord = ({ configuration }: Deployment, data?: { OrderRecord: unknown }): Values =>
  readSection(configuration, 'TaskDetailModel', 'Order.OrderData.ExtendedData.OrderRecord', data?.OrderRecord);
