import { done } from '../answer.ts';
import { anything, only, text, word } from '../check.ts';
import type { Deployment } from '../deployment/Deployment.ts';
import type { Order } from '../deployment/Order.ts';
import { ORDER_STATE } from '../deployment/OrderState.ts';
import { messageOf, POSITION, sent } from '../message.ts';
import { checkNames, extendedOrderData, readOrderRecord } from '../orderMessage.ts';
import { resource } from '../resource.ts';
import { readSection } from '../section.ts';

/** Why the crew doesn't go on with an order. What the form says is kept with the order. */
const reasonMessage = (
  root: 'Refer' | 'Suspend',
  FormName: string,
  act: (deployment: Deployment, order: Order) => void,
) => {
  const [data, record] = [`${root}Data`, `${root}Record`];
  const members = {
    FormId: text,
    FormName: word(FormName),
    ConfigVersion: text,
    OrderNumber: text,
    UserID: text,
    ExtendedOrderData: extendedOrderData,
    [data]: only({ [record]: anything }),
  };
  return resource({
    method: 'PUT',
    path: '/ZVWeb/resources/orders/:order/state',
    isDoneOnce: true,
    body: messageOf(root, only({ [data]: sent(members, POSITION.textsOrEmpty) })),
    answer(call) {
      const { deployment, order } = call;
      const body: any = call.body[data];
      checkNames(call, body.OrderNumber, body.UserID);
      const reason = readSection(
        deployment.configuration,
        `${root}Model`,
        `${root}.${data}.${data}.${record}`,
        body[data][record],
      );
      Object.assign(order.values, readOrderRecord(deployment, body.ExtendedOrderData), { [root]: reason });
      act(deployment, order);
      return done;
    },
  });
};

/** The order goes back to the desk. */
export const refer = reasonMessage('Refer', 'RejectFormPanel', (deployment, order) =>
  deployment.release(order, ORDER_STATE.PENDING),
);

/** The order stays on the list, and waits there to be taken up again. */
export const suspend = reasonMessage('Suspend', 'SuspendFormPanel', (deployment, order) =>
  deployment.setState(order, ORDER_STATE.DISPATCHED),
);
