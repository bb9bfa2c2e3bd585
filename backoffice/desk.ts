/*
 * Lets a caller look into the back office and change it over HTTP: reset it, plan faults, push
 * news, and read or replace orders, settings and users. Each resource pairs a method and path with
 * an answer, and where a body is expected, its read function turns the bytes into what the answer
 * gets. The answers act on the office or on the deployment they are handed, and throw a Refusal
 * when a name is unknown. A separate test tells whether a request comes from this machine.
 */
import type { IncomingMessage } from 'node:http';
import { done, json, Refusal } from './answer.ts';
import type { BackOffice } from './BackOffice.ts';
import { anObject, type Check, check, flag, jsonOf, list, only, optional, some, text, time, whole } from './check.ts';
import type { CrewMember, Deployment } from './deployment/Deployment.ts';
import { orderJson } from './deployment/Order.ts';
import { MOST_REGULAR_ORDERS } from './deployment/sampleOrders.ts';
import type { PickListEntry } from './deployment/samplePickLists.ts';
import { faultBody } from './fault.ts';
import { orderBody } from './orderBody.ts';
import { type Resource, resource } from './resource.ts';

/**
 * Besides ::1 and 127.x.x.x this takes the ::ffff: form, in which a socket that listens on IPv6
 * reports an IPv4 client.
 */
const OWN_ADDRESS = /^(::1|(::ffff:)?127\.\d+\.\d+\.\d+)$/;
/** Whatever hands requests on for others says so by one of these. */
const PASSED_ON = /^(forwarded|via|x-forwarded-.*)$/;
const OWN_ORIGIN = /^https?:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

/**
 * Whether a tool or a page of this machine asks. A foreign page in a browser on this machine gives itself away
 * by its origin, and one whose host name was bent to this machine by the name it asks for. A proxy on this machine
 * asks for others.
 */
export function isFromThisMachine({ socket, headers }: IncomingMessage): boolean {
  // Tools usually send no Origin, so the host stands in for it and is then tested twice. A page
  // without an origin of its own sends the word null, which is not undefined, so it keeps that
  // value and fails the pattern.
  const { host, origin = `http://${host}` } = headers;
  // Node gives header names in lower case, so the pattern needs no other spelling.
  if (Object.keys(headers).some((name) => PASSED_ON.test(name))) return false;
  // The remote address is undefined once the socket is gone. The empty text then matches nothing,
  // and the answer is false.
  return OWN_ADDRESS.test(socket.remoteAddress ?? '') && OWN_ORIGIN.test(`http://${host}`) && OWN_ORIGIN.test(origin);
}

function memberOf(deployment: Deployment, user: string): CrewMember {
  const member = deployment.member(user);
  if (!member) throw new Refusal(404, `There is no user "${user}".`);
  return member;
}

const askedMember = (deployment: Deployment, query: URLSearchParams): CrewMember =>
  memberOf(deployment, text(query.get('user') ?? undefined, '"user"'));

const resetBody = jsonOf(some({ orders: whole(0, MOST_REGULAR_ORDERS), now: time, signOnForms: flag }));

const memberBody = jsonOf(
  some({ TimesheetOption: whole(0, 3), SLR: flag, AutoEnroute: flag, AutoOnsite: flag, UserRole: text }),
);

const columns = { EntryKey: text, Code: text, Description: text, Value: text, FilterKey: text, Aux1: text, Aux2: text };

/**
 * The check names itself for the children, so a tree of any depth is checked down to its leaves.
 * That works because the name is looked up when the function runs, after the constant is set. Code
 * goes through text again, so that no entry passes without it.
 */
const pickListEntry: Check<PickListEntry> = (value, name) => {
  const entry = some({ ...columns, leaf: flag, children: list(pickListEntry) })(value, name);
  return { ...entry, Code: text(entry.Code, `"Code" of ${name}`) };
};

/**
 * Only null is turned down here: false, 0 and an empty text are values that a setting may have.
 */
const configBody = jsonOf(only({ value: check('a value', (value) => value !== null) }));

const hostResponse = {
  OrderNumber: text,
  ActivityNumber: text,
  SubjectLine: text,
  IsHighPriority: flag,
  FormName: text,
  HostData: anObject,
};

/** What tests, and people who try things out, ask of the back office itself. */
export const desk = (office: BackOffice): Resource[] => [
  resource({
    method: 'POST',
    path: '/backoffice/reset',
    open: true,
    body: { read: (bytes) => (bytes.length ? resetBody.read(bytes) : undefined) },
    // A request without any bytes skips resetBody, and reset is called with undefined.
    answer({ body }) {
      office.reset(body);
      return done;
    },
  }),
  resource({
    method: 'GET',
    path: '/backoffice/requests',
    open: true,
    answer: () => json(office.state.requests),
  }),
  resource({
    method: 'POST',
    path: '/backoffice/faults',
    open: true,
    body: faultBody,
    answer({ body }) {
      // A delay of 0 and a cacheable of false count as not given, so a fault with nothing else is
      // refused. It is refused before the push, so the list stays as it was.
      if (body.status === undefined && !body.delay && !body.cacheable) {
        throw new Refusal(400, 'A fault needs a status or a delay, or has to be cacheable.');
      }
      office.state.faults.push(body);
      return done;
    },
  }),
  resource({
    method: 'DELETE',
    path: '/backoffice/faults',
    open: true,
    answer() {
      // Setting the length empties the same array, so whoever holds it sees the faults go.
      office.state.faults.length = 0;
      return done;
    },
  }),
  resource({
    method: 'DELETE',
    path: '/backoffice/sockets',
    open: true,
    answer({ deployment, query }) {
      office.cutSockets(askedMember(deployment, query));
      return done;
    },
  }),
  resource({
    method: 'POST',
    path: '/backoffice/notify',
    open: true,
    body: jsonOf(only({ user: text, Type: text, Action: optional(text), CorrelationKey: text })),
    answer({ deployment, body: { user, ...news } }) {
      deployment.notify(memberOf(deployment, user), news);
      return done;
    },
  }),
  resource({
    method: 'POST',
    path: '/backoffice/hostresponses',
    open: true,
    body: jsonOf(some({ user: text, ...hostResponse })),
    answer({ deployment, body: { user, ...response } }) {
      deployment.respond(memberOf(deployment, text(user, '"user"')), response);
      return done;
    },
  }),
  resource({
    method: 'GET',
    path: '/backoffice/orders',
    open: true,
    answer({ deployment, query }) {
      return json(deployment.ordersOf(askedMember(deployment, query)).map(orderJson));
    },
  }),
  resource({
    method: 'GET',
    path: '/backoffice/orders/:number',
    open: true,
    answer({ deployment, params: { number } }) {
      const order = deployment.order(number);
      if (!order) throw new Refusal(404, `There is no order "${number}".`);
      const { CurrentAssignedMobileUserId: user = null, EstimatedToComplete, Refer, Suspend } = order.values;
      const forms = [...deployment.forms.values()].filter(({ OrderNumber }) => OrderNumber === number);
      // Photos are found by the start of their key. The underscore ends the form's id, so
      // sample-form-1 does not pick up the photos of sample-form-10.
      const photos = [...deployment.photos.keys()].filter((place) =>
        forms.some(({ FormId }) => place.startsWith(`${FormId}_`)),
      );
      return json({ user, ...orderJson(order), forms, photos, EstimatedToComplete, Refer, Suspend });
    },
  }),
  resource({
    method: 'PUT',
    path: '/backoffice/orders/:number',
    open: true,
    body: orderBody,
    // A user name has to belong to a member, or the 404 comes before putOrder changes anything. A
    // user that is not a string goes on as it is.
    answer({ deployment, params, body: { user, changes } }) {
      deployment.putOrder(params.number, changes, typeof user === 'string' ? memberOf(deployment, user) : user);
      return done;
    },
  }),
  resource({
    method: 'DELETE',
    path: '/backoffice/orders/:number',
    open: true,
    answer({ deployment, params: { number } }) {
      // The call in the condition does the work itself, and its result only tells whether there
      // was such an order.
      if (!deployment.withdrawOrder(number)) throw new Refusal(404, `There is no order "${number}".`);
      return done;
    },
  }),
  resource({
    method: 'PUT',
    path: '/backoffice/config/:obj',
    open: true,
    body: configBody,
    answer({ deployment, params: { obj }, body }) {
      if (!deployment.configuration.change(obj, body.value)) throw new Refusal(404, `There is no object "${obj}".`);
      return done;
    },
  }),
  resource({
    method: 'PUT',
    path: '/backoffice/picklists/:name',
    open: true,
    body: jsonOf(list(pickListEntry)),
    answer({ deployment, params, body }) {
      deployment.pickLists.put(params.name, body);
      return done;
    },
  }),
  resource({
    method: 'PUT',
    path: '/backoffice/rules/:record',
    open: true,
    body: { read: String },
    answer({ deployment, params, body }) {
      deployment.rules.set(params.record, body);
      return done;
    },
  }),
  resource({
    method: 'PUT',
    path: '/backoffice/features',
    open: true,
    body: jsonOf(list(text)),
    answer({ deployment, body }) {
      // The list replaces the former one as a whole, so a feature left out is gone.
      deployment.features = body;
      return done;
    },
  }),
  resource({
    method: 'GET',
    path: '/backoffice/users/:id',
    open: true,
    answer({ deployment, params }) {
      const { unavailable, isInEmergency, position, userRecord, timesheets } = memberOf(deployment, params.id);
      return json({
        State: unavailable ? 'Unavailable' : 'Available',
        Unavailable: unavailable,
        IsInEmergency: isInEmergency,
        Position: position,
        UserRecord: userRecord,
        Timesheets: timesheets.all,
      });
    },
  }),
  resource({
    method: 'PUT',
    path: '/backoffice/users/:id',
    open: true,
    body: memberBody,
    answer({ deployment, params, body }) {
      const member = memberOf(deployment, params.id);
      // Only the settings named in the body change: one that holds just SLR leaves TimesheetOption
      // as it was. The member gets a new object, and the old one is not touched.
      member.settings = { ...member.settings, ...body };
      return done;
    },
  }),
];
