/*
 * Lets a crew member search the open orders and take one. A log-in stores the member under a
 * random key, which travels in a cookie; the search exchanges that key for the member and uses it
 * up, so each search needs a log-in before it. Orders are turned into plain documents, which
 * filters, sorters and the choice of fields address by dotted paths. Taking an order doesn't
 * depend on the search session, but on the member of the call.
 */
import { randomUUID } from 'node:crypto';
import { done, json, Refusal } from '../answer.ts';
import { anObject, jsonBody, list, number, object, text, whole, word } from '../check.ts';
import { type Order, orderJson } from '../deployment/Order.ts';
import { ORDER_STATE } from '../deployment/OrderState.ts';
import { message, POSITION } from '../message.ts';
import { resource } from '../resource.ts';

/**
 * The name has to stand at the start or after "; ", so that a cookie such as "research=1" isn't
 * mistaken for this one.
 */
const SESSION = /(?:^|; )search=([^;]*)/;

/** The server that searches orders has sessions of its own, which soon lapse, and takes no other credential. */
export const searchLogIn = resource({
  method: 'POST',
  path: '/viewport/auth/login',
  open: true,
  body: jsonBody({ username: text, password: text, clientType: word('14') }),
  answer({ deployment, headers, body }) {
    if (headers.authorization) throw new Refusal(401, 'This server has a log-in of its own.');
    const member = deployment.identify(body.username, 'password', body.password);
    // A failed log-in is told in the body by `Status` 1, not by a refusal as in the line on
    // `authorization`.
    if (!member) return json({ Status: 1, Message: 'The user name or the password is wrong.' });
    const key = randomUUID();
    deployment.searchSessions.set(key, member);
    return { ...json({ Status: 0 }), cookie: `search=${key}; Path=/viewport/; HttpOnly; SameSite=Strict` };
  },
});

const corner = list(number);
const box = object({ geoBoundingBox: object({ topLeft: corner, bottomRight: corner }) });

/**
 * Follows a path such as "OrderData.OrderStateData.TimeSense" step by step. Where a step is
 * missing, the result is undefined instead of an error.
 */
const valueAt = (document: any, path: string): any => path.split('.').reduce((value, step) => value?.[step], document);

/** A value has to be one of a list, or a position within a box. */
function fits(document: object, [path, wanted]: [path: string, wanted: unknown]): boolean {
  const value = valueAt(document, path);
  // The value is compared as a string, so 5 fits ["5"] but not [5].
  if (Array.isArray(wanted)) return wanted.includes(String(value));
  const { topLeft, bottomRight } = box(wanted, `"${path}"`).geoBoundingBox;
  const [longitude, latitude] = value;
  const isBetween = (degrees: number, one = 0, other = 0) => degrees >= one && degrees <= other;
  // Longitude grows to the right but latitude grows upwards, so the bottom right corner has the
  // lower limit of latitude. With the corners [5, 52] and [6, 51], the position [5.5, 51.5] is
  // inside. The edges count as inside too.
  return isBetween(longitude, topLeft[0], bottomRight[0]) && isBetween(latitude, bottomRight[1], topLeft[1]);
}

/** What has no value comes last. */
function compare(a: any, b: any): number {
  if (a === b) return 0;
  return a === undefined || a > b ? 1 : -1;
}

/** An order as it is searched for. */
function documentOf(order: Order): Record<string, any> {
  const { PositionLongitude, PositionLatitude, IsClearedForDispatch, TimeSense } = order.values;
  const document = orderJson(order).Order;
  const { BusinessRuleData, OrderStateData } = document.OrderData;
  // Clients can filter, sort and ask for these by path like the other fields. `Location` has the
  // longitude first, the order in which `fits` takes it apart.
  Object.assign(BusinessRuleData, { Location: [PositionLongitude, PositionLatitude], IsClearedForDispatch });
  Object.assign(OrderStateData, { TimeSense });
  return document;
}

function pick(document: object, paths: string[]): object {
  const picked: Record<string, any> = {};
  for (const path of paths) {
    const value = valueAt(document, path);
    if (value === undefined) continue;
    const steps = path.split('.');
    const name = steps.pop()!;
    let parent = picked;
    // An object made for an earlier path is used again, so "A.B" and "A.C" end up together under
    // one "A" instead of the second replacing the first.
    for (const step of steps) parent = parent[step] ??= {};
    parent[name] = value;
  }
  return picked;
}

/** Which orders a crew member could take, one page of them. */
export const userAssignable = resource({
  method: 'POST',
  path: '/viewport/order/userAssignable',
  open: true,
  body: jsonBody({
    query: object({ filters: list(anObject) }),
    from: whole(0, 10_000),
    size: whole(1, 100),
    sort: list(anObject),
    customInputs: object({ userAssignable: text }),
    includeFields: list(text),
  }),
  answer({ deployment, headers, body: { query, from, size, sort, customInputs, includeFields } }) {
    const key = SESSION.exec(headers.cookie ?? '')?.[1] ?? '';
    const member = deployment.searchSessions.get(key);
    // The key is gone before the checks that follow, so a search that is refused uses up its
    // session as well.
    deployment.searchSessions.delete(key);
    if (!member) throw new Refusal(401, 'Please log in.');
    if (deployment.member(customInputs.userAssignable) !== member) throw new Refusal(403, 'This is another user.');
    const filters = query.filters.flatMap(Object.entries);
    // The sorter with the lowest `priority` number comes first in this list, and decides first.
    const sorters = sort.flatMap(Object.entries).sort(([, a], [, b]) => a.priority - b.priority);
    const found = deployment
      .openOrders()
      .map(documentOf)
      .filter((document) => filters.every((filter) => fits(document, filter)));
    // Sorting is stable, so the sorters are applied from the least important to the most
    // important. With priorities 1 and 2, the list is sorted by 2 and then by 1, and documents
    // equal in 1 keep their sequence from 2.
    for (const [path, { order }] of sorters.toReversed()) {
      const direction = order === 'desc' ? -1 : 1;
      found.sort((a, b) => direction * compare(valueAt(a, path), valueAt(b, path)));
    }
    // With `from` 20 and `size` 10 these are the places 20 to 29. A start beyond the end gives an
    // empty page, while `TotalCount` still counts all that was found.
    const page = found.slice(from, from + size);
    return json({ TotalCount: found.length, CustomOrders: page.map((document) => pick(document, includeFields)) });
  },
});

/** Why an order can't be had: it has gone, or isn't for this crew member. */
const REASON = { GONE: 1, NOT_ALLOWED: 2 };

/** A crew member takes an order that nobody has. */
export const dispatch = resource({
  method: 'PUT',
  path: '/ZVWeb/resources/orders/:order/state',
  isForAnyOrder: true,
  body: message('Dispatch', { AssignTo: text, DispatchBy: text }, POSITION.numbers),
  answer({ deployment, member, order: { values }, body }) {
    if ([body.AssignTo, body.DispatchBy].some((user) => deployment.member(user) !== member)) {
      throw new Refusal(403, 'Orders can be taken only for oneself.');
    }
    // A client that asks again for an order it already has gets the same answer. This must stay
    // before the next check, which would otherwise tell the member that somebody else has taken
    // it.
    if (values.CurrentAssignedMobileUserId === member.logonID) return done;
    const number = values.OrderNumber as string;
    if (values.CurrentAssignedMobileUserId || values.OrderState !== ORDER_STATE.PENDING) {
      throw new Refusal(400, `Somebody else has taken order ${number}.`, REASON.GONE);
    }
    if (values.RefusedTo === member.logonID) {
      throw new Refusal(400, `You need another permit for order ${number}.`, REASON.NOT_ALLOWED);
    }
    deployment.putOrder(number, {}, member);
    return done;
  },
});
