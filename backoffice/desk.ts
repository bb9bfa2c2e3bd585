import type { IncomingMessage } from 'node:http';
import { done, json, Refusal } from './answer.ts';
import type { BackOffice } from './BackOffice.ts';
import { jsonBody, optional, text } from './check.ts';
import { faultBody } from './fault.ts';
import { type Resource, resource } from './resource.ts';

const OWN_ADDRESS = /^(::1|(::ffff:)?127\.\d+\.\d+\.\d+)$/;
const OWN_ORIGIN = /^https?:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

/**
 * Whether a tool or a page of this machine asks. A foreign page in a browser on this machine gives itself away
 * by its origin, and one whose host name was bent to this machine by the name it asks for.
 */
export function isFromThisMachine({ socket, headers }: IncomingMessage): boolean {
  const { host, origin = `http://${host}` } = headers;
  return OWN_ADDRESS.test(socket.remoteAddress ?? '') && OWN_ORIGIN.test(`http://${host}`) && OWN_ORIGIN.test(origin);
}

/** What tests, and people who try things out, ask of the back office itself. */
export const desk = (office: BackOffice): Resource[] => [
  resource({
    method: 'POST',
    path: '/backoffice/reset',
    open: true,
    answer() {
      office.reset();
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
      if (body.status === undefined && !body.delay) throw new Refusal(400, 'A fault needs a status or a delay.');
      office.state.faults.push(body);
      return done;
    },
  }),
  resource({
    method: 'POST',
    path: '/backoffice/notify',
    open: true,
    body: jsonBody({ user: text, Type: text, Action: optional(text), CorrelationKey: text }),
    answer({ deployment, body: { user, ...news } }) {
      const member = deployment.member(user);
      if (!member) throw new Refusal(404, `There is no user "${user}".`);
      deployment.notify(member, news);
      return done;
    },
  }),
];
