/*
 * Answers questions about switching orders, whose steps are orders with a common
 * `WorkOrderNumber`. Both resources hand a list of steps to one function, which takes that number
 * from the first step and refuses an empty list.
 */
import { json, Refusal } from '../answer.ts';
import { type Order, orderJson } from '../deployment/Order.ts';
import { resource } from '../resource.ts';

function answerWith([first, ...others]: Order[], number: string) {
  if (!first) throw new Refusal(500, `There is no switching order or step ${number}.`);
  const { WorkOrderNumber } = first.values;
  return json({ SwitchingSteps: { WorkOrderNumber, Steps: [first, ...others].map(orderJson) } });
}

/** All steps of a switching order, whoever has them. */
export const steps = resource({
  method: 'GET',
  path: '/ZVWeb/resources/advancedoutage/switchingorders/:workOrder/steps',
  answer: ({ deployment, params: { workOrder } }) => answerWith(deployment.stepsOf(workOrder), workOrder!),
});

/** One step, whoever has it. */
export const stepDetails = resource({
  method: 'GET',
  path: '/ZVWeb/resources/advancedoutage/switchingorders/:step/stepdetails',
  answer({ deployment, params: { step } }) {
    // The path names only the step, so its own order has to tell which switching order to look in.
    const workOrder = deployment.order(step!)?.values.WorkOrderNumber;
    return answerWith(
      deployment.stepsOf(workOrder).filter(({ values }) => values.OrderNumber === step),
      step!,
    );
  },
});
