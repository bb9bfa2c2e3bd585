/*
 * Moves an order along as the crew reports on it: under way, on site, one activity completed, the
 * whole order completed, or a new estimate of the minutes left. The handlers call `checkNames`
 * first, so that a message it refuses changes nothing. After that they write to the order or its
 * activity directly, or go through the deployment where the state of the order changes.
 */
import { done, Refusal } from '../answer.ts';
import { text, whole, word } from '../check.ts';
import { ACTIVITY_STATE, ORDER_STATE, type OrderState } from '../deployment/OrderState.ts';
import { message, POSITION } from '../message.ts';
import { activityOf, checkNames } from '../orderMessage.ts';
import { resource } from '../resource.ts';

const path = '/ZVWeb/resources/orders/:order/state';
const step = { OrderNumber: text, UserID: text };

/** The crew is on its way, or there. Coming twice, a step changes nothing more. */
const stepMessage = (action: string, state: OrderState) =>
  resource({
    method: 'PUT',
    path,
    body: message(action, step),
    answer(call) {
      checkNames(call, call.body.OrderNumber, call.body.UserID);
      call.deployment.setState(call.order, state);
      return done;
    },
  });

export const enroute = stepMessage('Enroute', ORDER_STATE.ENROUTE);
export const onsite = stepMessage('Onsite', ORDER_STATE.ONSITE);

export const completeActivity = resource({
  method: 'PUT',
  path: '/ZVWeb/resources/orders/:order/:activity/state',
  isDoneOnce: true,
  body: message('Complete', { UserID: text }, POSITION.numbers),
  answer(call) {
    checkNames(call, call.params.order!, call.body.UserID);
    activityOf(call.order, call.params.activity!).ActivityState = ACTIVITY_STATE.COMPLETED;
    return done;
  },
});

/** The work is done, and the order leaves the crew member's list. */
export const completeOrder = resource({
  method: 'PUT',
  path,
  isDoneOnce: true,
  body: message(
    'Complete',
    { ...step, Force: word('false'), CompleteActivities: word('true', 'false'), ReasonCode: text, Notes: text },
    POSITION.numbers,
  ),
  answer(call) {
    const { deployment, order, body } = call;
    checkNames(call, body.OrderNumber, body.UserID);
    // Activities in any other state are left as they are. Two workable ones with
    // `CompleteActivities` "false" refuse the message; with "true" both become completed.
    const workable = order.activities.filter(({ ActivityState }) => ActivityState === ACTIVITY_STATE.WORKABLE);
    // This has to come before the first write, so that a refused completion leaves the activities,
    // `CompletedAt` and the order's state untouched.
    if (workable.length && body.CompleteActivities === 'false') {
      throw new Refusal(500, `Order ${body.OrderNumber} has activities that are not completed.`);
    }
    for (const activity of workable) activity.ActivityState = ACTIVITY_STATE.COMPLETED;
    order.values.CompletedAt = body.SubmittedAt;
    deployment.release(order, ORDER_STATE.COMPLETED);
    return done;
  },
});

/** The crew says how many minutes it still needs. */
export const updateEtc = resource({
  method: 'PUT',
  path,
  isDoneOnce: true,
  body: message(
    'UpdateEtc',
    { ...step, ActivityNumber: text, EstimatedToComplete: whole(1, 10_000) },
    POSITION.numbers,
  ),
  answer(call) {
    const { order, body } = call;
    checkNames(call, body.OrderNumber, body.UserID);
    activityOf(order, body.ActivityNumber);
    // The estimate belongs to the order as a whole: one sent later for another activity replaces
    // it.
    order.values.EstimatedToComplete = body.EstimatedToComplete;
    return done;
  },
});
