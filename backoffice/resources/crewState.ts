/*
 * Takes what crew members report of their own state: four messages with the same method and path,
 * which `choose` tells apart by their root key. Three only set a field of the member; the fourth
 * also reads a section and sets orders back. A repeat word for word gets the first answer again.
 */
import { done } from '../answer.ts';
import { anything, only } from '../check.ts';
import type { CrewMember } from '../deployment/Deployment.ts';
import { isUnderWay, ORDER_STATE } from '../deployment/OrderState.ts';
import { message, POSITION } from '../message.ts';
import { resource } from '../resource.ts';
import { readSection } from '../section.ts';

/** What a crew member says of itself, whatever order it is about. */
const stateMessage = (action: string, act: (member: CrewMember) => void) =>
  resource({
    method: 'PUT',
    path: '/ZVWeb/resources/users/:user/state',
    isDoneOnce: true,
    body: message(action, {}, POSITION.numbers),
    // `admit` has already compared `:user` with the credential, so `member` is the one whom the
    // path names.
    answer({ member }) {
      act(member);
      return done;
    },
  });

export const available = stateMessage('Available', (member) => {
  member.unavailable = undefined;
});

export const emergency = stateMessage('Emergency', (member) => {
  member.isInEmergency = true;
});

export const clearEmergency = stateMessage('ClearEmergency', (member) => {
  member.isInEmergency = false;
});

/** The order that the crew member was at waits to be taken up again. */
export const unavailable = resource({
  method: 'PUT',
  path: '/ZVWeb/resources/users/:user/state',
  isDoneOnce: true,
  body: message('Unavailable', { ExtendedData: only({ UnavailableRecord: anything }) }, POSITION.numbers),
  answer({ member, deployment, body }) {
    const path = 'Unavailable.ExtendedData.UnavailableRecord';
    const { UnavailableRecord } = body.ExtendedData;
    // Read before the loop, so that a section that is refused leaves the orders as they are.
    member.unavailable = readSection(deployment.configuration, 'UnavailableModel', path, UnavailableRecord);
    for (const order of deployment.ordersOf(member)) {
      if (isUnderWay(order.values.OrderState)) deployment.setState(order, ORDER_STATE.DISPATCHED);
    }
    return done;
  },
});
