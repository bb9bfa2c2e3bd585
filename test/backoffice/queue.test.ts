import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { CrewClient, uploadHeaders } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
afterAll(stop);
beforeEach(() => desk.reset());

const crew1 = new CrewClient(origin, 'crew1');

describe('an order', () => {
  const acknowledge = (OrderNumber: string, client = crew1) =>
    client.send(`orders/${encodeURIComponent(OrderNumber)}/acknowledgement`, 'Acknowledgement', {
      Latitude: '',
      Longitude: '',
      OrderNumber,
      UserID: 'crew1',
    });
  const stateOf = async (number: string) => {
    const orders = (await desk.orders('crew1')).map(({ Order }) => Order);
    return orders.find(({ OrderNumber }) => OrderNumber === number).OrderData.OrderStateData.OrderState;
  };

  test('that is an emergency counts as dispatched once it is acknowledged, also twice', async () => {
    await desk.putOrder('crew1', 'A/1', { IsEmergency: true, OrderState: '2' });
    expect([(await acknowledge('A/1')).status, (await acknowledge('A/1')).status]).toEqual([204, 204]);
    expect(await stateOf('A/1')).toBe('1');
    await desk.putOrder('crew1', 'A/1', { OrderState: '3' });
    await acknowledge('A/1');
    expect(await stateOf('A/1')).toBe('3');
  });

  test('that is unknown, closed or not this crew member’s takes no message', async () => {
    await desk.putOrder('crew1', '1', { OrderState: '5' });
    await desk.putOrder('crew1', '2', { OrderState: '6' });
    await desk.putOrder('crew2', '3');
    for (const number of ['1', '2', '3', '4']) {
      const answer = await acknowledge(number);
      const Message = `Order ${number} is not one of your open orders.`;
      expect([answer.status, await answer.json()]).toEqual([500, { Status: 500, Message }]);
    }
  });
});

describe('a photo', () => {
  const headers = {
    ...crew1.headers,
    ...uploadHeaders({ Sequence: '2', Filename: 'K%C3%A4fig.jpg', 'File-Length': '3' }),
  };
  const send = (method: string, others = {}) =>
    fetch(`${origin}/Vuv/upload`, {
      method,
      headers: { ...headers, ...others },
      body: method === 'PUT' ? new Uint8Array([1, 2, 3]) : undefined,
    });

  test('is announced and kept under the name that its form gives it', async () => {
    expect([(await send('HEAD')).status, (await send('PUT')).status]).toEqual([204, 204]);
    const photo = { fileName: 'Käfig.jpg', description: '', bytes: Buffer.from([1, 2, 3]) };
    expect([...deployment().photos]).toEqual([['form-1_1', photo]]);
  });

  test.each([
    [{ 'File-Length': '4' }, 400, 'The photo is not whole.'],
    [{ Sequence: '0' }, 400, 'The header "Sequence" must count from 1.'],
    [{ Filename: '%' }, 400, 'The header "Filename" must be percent-encoded.'],
    [{ Timestamp: '2026-03-01T08:00:00Z' }, 400, 'The header "Timestamp" is wrong.'],
    [{ Authorization: '' }, 401, 'The user name or the password is wrong.'],
  ])('with %o is refused', async (others, Status, Message) => {
    const answer = await send('PUT', others);
    expect([answer.status, await answer.json(), deployment().photos.size]).toEqual([Status, { Status, Message }, 0]);
  });
});
