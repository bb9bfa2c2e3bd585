/*
 * Tests switching orders, whose steps are shared out among several crew members, by following
 * order SO-2417. `stepsIn` reads steps as a client does and shortens them to text, while `news`
 * and `distance` look at what the server has noted for a member or a step. The second test is one
 * long sequence in which each expectation builds on the changes before it.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { CrewClient } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
afterAll(stop);
beforeEach(() => desk.reset());

const [crew1, crew2] = [new CrewClient(origin, 'crew1'), new CrewClient(origin, 'crew2')];
const ORDERS = 'advancedoutage/switchingorders/';

/** "2 crew2": whose step it is, or who did it, "1 (crew2)". */
async function stepsIn(path: string): Promise<string[]> {
  const { SwitchingSteps } = await crew1.get(`${ORDERS}${path}`);
  expect(SwitchingSteps.WorkOrderNumber).toBe('SO-2417');
  return SwitchingSteps.Steps.map(({ Order }: any) => {
    const { OrderState, CompletedAt, CurrentAssignedMobileUserId, PreviousAssignedMobileUserId } =
      Order.OrderData.OrderStateData;
    expect(Order.Activities.Activity).toBeTruthy();
    // The number stands on both sides so that a failure names the step. What is tested is that a
    // step has a completion time exactly when its state is 5.
    expect([Order.OrderNumber, !!CompletedAt]).toEqual([Order.OrderNumber, OrderState === '5']);
    // A finished step has no current user any more, so the previous one is shown in brackets.
    const crew = CurrentAssignedMobileUserId ?? `(${PreviousAssignedMobileUserId})`;
    return `${Order.OrderData.BusinessRuleData.SequenceNumber} ${crew}`;
  });
}

/** The steps that a crew member was told of since the last call. */
function news(user: string): string[] {
  const member = deployment().member(user)!;
  const { notifications } = member;
  // Emptied on each reading, so the next call gives only what is newer. Of SO-2417-02, the last
  // two characters remain: 02.
  member.notifications = [];
  return notifications.flatMap(({ Type, CorrelationKey }) => (Type === 'SWITCHING' ? CorrelationKey.slice(-2) : []));
}

const distance = async (number: string) =>
  (await desk.order(number)).Order.OrderData.OrderStateData.NumberOfStepsBeforeActive;

test('every crew member sees all steps of a switching order, or one of them', async () => {
  expect((await stepsIn('SO-2417/steps')).join()).toBe(
    '1 (crew2),2 crew2,3 crew1,4 crew1,5 crew2,6 crew2,7 crew1,8 crew1',
  );
  expect(await stepsIn('SO-2417-02/stepdetails')).toEqual(['2 crew2']);
  // An unknown switching order, an unknown step and an order that is not a step all end in 500.
  for (const path of ['SO-1/steps', 'SO-2417-09/stepdetails', '4170001/stepdetails']) {
    expect((await crew1.request('GET', `${ORDERS}${path}`)).status).toBe(500);
  }
});

test('what becomes of a step, the others with a step are told, and how far theirs is', async () => {
  const told = () => [news('crew1'), news('crew2'), news('crew3')];
  const message = { OrderNumber: 'SO-2417-02', UserID: 'crew2' };
  // Step 2 is still open before step 3, which makes 1. Step 5 stands at 0 while crew2 has step 2
  // to do, and at 2 once that is done, for steps 3 and 4.
  expect([await distance('SO-2417-03'), await distance('SO-2417-05')]).toEqual([1, 0]);
  expect((await crew2.send('orders/SO-2417-02/state', 'Enroute', message)).status).toBe(204);
  // Whoever sends a step is not told of it, and crew3 has no step. When the desk makes the change,
  // crew2 hears of it too.
  expect(told()).toEqual([['02'], [], []]);
  await desk.putOrder(undefined, 'SO-2417-02', { OrderState: '5' });
  expect(told()).toEqual([['02'], ['02'], []]);
  expect(await stepsIn('SO-2417-02/stepdetails')).toEqual(['2 (crew2)']);
  expect([await distance('SO-2417-03'), await distance('SO-2417-05')]).toEqual([0, 2]);
  // With a step of its own, crew3 is told like the others, until the step is withdrawn.
  await desk.putOrder('crew3', 'SO-2417-09', { OrderClass: '3', stepSequenceNumber: 9 });
  expect(told()).toEqual([['09'], ['09'], ['09']]);
  await desk.withdrawOrder('SO-2417-09');
  expect(told()).toEqual([['09'], ['09'], []]);
  await desk.putOrder('crew1', '4170001', { IsEmergency: true });
  expect(told()).toEqual([[], [], []]);
});
