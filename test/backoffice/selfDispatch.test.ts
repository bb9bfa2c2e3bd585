/*
 * Tests how crew1 finds open orders and takes one, against a back office started for these tests
 * alone. Searching goes over plain `fetch`: `logIn` gives a response, `sessionIn` cuts the session
 * cookie from it, and `search` sends that back. Taking an order goes through `crew1.send` instead.
 * The tests share one server, so the desk resets its data before each of them.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { CrewClient } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, stop } = await startBackOffice();
const crew1 = new CrewClient(origin, 'crew1');
afterAll(stop);
beforeEach(() => desk.reset());

const post = (path: string, body: object, headers: Record<string, string> = {}) =>
  fetch(`${origin}/viewport/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });

const logIn = (password: string, headers?: Record<string, string>) =>
  post('auth/login', { username: 'crew1', password, clientType: '14' }, headers);

const DATA = 'OrderData.BusinessRuleData';
const TOWN = { topLeft: [-2.7, 54.6], bottomRight: [-2.5, 54.4] };

/**
 * Takes only the `name=value` part of the first cookie, as attributes such as `Path` have no place
 * in a request. Without a cookie it throws.
 */
const sessionIn = ({ headers }: Response) => headers.getSetCookie()[0]!.split(';')[0]!;

/**
 * The sort entries count by `priority`, not by place: emergencies come first although they stand
 * second.
 */
const search = (cookie: string, from = 0, geoBoundingBox: object = TOWN) =>
  post(
    'order/userAssignable',
    {
      query: { filters: [{ [`${DATA}.Location`]: { geoBoundingBox } }, { [`${DATA}.IsSingleActivity`]: ['true'] }] },
      from,
      size: 20,
      sort: [
        { [`${DATA}.LatestOnSiteAt`]: { order: 'asc', priority: 2 } },
        { [`${DATA}.IsEmergency`]: { order: 'desc', priority: 1 } },
      ],
      customInputs: { userAssignable: 'crew1' },
      includeFields: ['OrderNumber', `${DATA}.Location`, `${DATA}.IsEmergency`, `${DATA}.LatestOnSiteAt`],
    },
    { cookie },
  );

test('open orders are found page by page, by whoever has logged in for that', async () => {
  // Even the right password gets 401 when the headers of the crew client come along.
  expect([(await logIn('crew1', crew1.headers)).status, (await search('')).status]).toEqual([401, 401]);
  expect(await (await logIn('wrong')).json()).toMatchObject({ Status: 1 });
  // Each call logs in anew, so the pages come from separate sessions and still have to fit
  // together.
  const find = async (from: number, box?: object) => (await search(sessionIn(await logIn('crew1')), from, box)).json();
  const pages = await Promise.all([0, 20, 40].map((from) => find(from)));
  const found = pages.flatMap(({ CustomOrders }) => CustomOrders);
  // The offsets 0, 20 and 40 give 20 + 20 + 5 orders. One that came twice in place of another
  // would make the set smaller than 45.
  expect([pages[0].TotalCount, new Set(found.map(({ OrderNumber }) => OrderNumber)).size]).toEqual([45, 45]);
  const [urgent, ...others] = found.map(({ OrderData }) => OrderData.BusinessRuleData);
  // As text, "never" sorts behind whatever begins with a digit, so orders without a time must come
  // last.
  const dues = others.map(({ LatestOnSiteAt = 'never' }) => LatestOnSiteAt);
  expect([urgent.IsEmergency, dues]).toEqual([true, dues.toSorted()]);
  const [longitude, latitude] = urgent.Location;
  const corners = (size: number) => ({
    topLeft: [longitude - size, latitude + size],
    bottomRight: [longitude + size, latitude - size],
  });
  const { CustomOrders } = await find(0, corners(0.0001));
  expect(CustomOrders.map(({ OrderNumber }: any) => OrderNumber)).toEqual([found[0].OrderNumber]);
});

test('pages of another origin log in too, and keep the session', async () => {
  const { headers } = await logIn('crew1', { Origin: 'https://crews.example' });
  // With credentials, browsers accept only an answer that names their origin, not `*`.
  const allowed = ['Origin', 'Credentials'].map((name) => headers.get(`Access-Control-Allow-${name}`));
  expect(allowed).toEqual(['https://crews.example', 'true']);
});

test('an order goes to the first who takes it, if they may', async () => {
  const take = async (number: string) => {
    const answer = await crew1.send(`orders/${number}/state`, 'Dispatch', { AssignTo: 'crew1', DispatchBy: 'crew1' });
    return answer.ok ? answer.status : `${answer.status} ${(await answer.json()).Status}`;
  };
  await desk.putOrder('crew2', '4180003');
  expect([await take('4180002'), await take('4180002')]).toEqual([204, 204]);
  // Both refusals are 400; only `Status` in the body tells them apart.
  expect([await take('4180003'), await take('4180006')]).toEqual(['400 1', '400 2']);
  const { Notifications } = await crew1.get('users/crew1/notification');
  // Taking the order twice must leave one notification, as `toMatchObject` also compares the
  // length of arrays.
  expect(Notifications.Notification).toMatchObject([{ Action: 'ADD', CorrelationKey: '4180002' }]);
  expect((await crew1.get('orders/4180003/details')).Order.Activities.Activity).toBeDefined();
});
