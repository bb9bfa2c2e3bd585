import { hash } from 'node:crypto';
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { type Answer, Refusal, refusal } from './answer.ts';
import type { Reader } from './check.ts';
import { credentialOf, decode, signIn } from './credential.ts';
import type { CrewMember, Deployment } from './deployment/Deployment.ts';
import type { Order } from './deployment/Order.ts';
import { actionOf } from './message.ts';
import { withoutSecrets } from './record.ts';

/** What a resource has to work with. */
export interface Call<Body> {
  deployment: Deployment;
  /** The parts of the path that stand behind a colon in the pattern, decoded. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: Body;
}

type OrderOf<Path> = Path extends `${string}/:order/${string}` ? { order: Order } : unknown;

/** One thing that clients can ask for. `open` ones need no credential; the others learn whose it is. */
export type Resource<Body = any, Path = any> = {
  /** GET serves HEAD too. */
  method: 'GET' | 'HEAD' | 'PUT' | 'POST' | 'DELETE';
  /**
   * Parts behind a colon match any text; `:user` only the user name of the credential, `:order` only the number of
   * an open order on this crew member's list.
   */
  path: Path;
  /** Of several resources with the same method and path, the root key of the message chooses one. */
  body?: Reader<Body>;
  /** `:order` is the number of any order, whoever has it. */
  isForAnyOrder?: boolean;
  /** The same request again, word for word, only means that the answer was lost: it is given again, and nothing done. */
  isDoneOnce?: boolean;
} & (
  | { open: true; answer(call: Call<Body>): Answer | Promise<Answer> }
  | { open?: undefined; answer(call: Call<Body> & { member: CrewMember } & OrderOf<Path>): Answer | Promise<Answer> }
);

/** Lets the compiler find out what `body` and `path` give to `answer`. */
export const resource = <Body, Path extends string>(definition: Resource<Body, Path>): Resource => definition;

function match(pattern: string, path: string): Record<string, string> | undefined {
  const expected = pattern.split('/');
  const parts = path.split('/').map(decode);
  if (parts.length !== expected.length) return undefined;
  const params: Record<string, string> = {};
  for (const [index, name] of expected.entries()) {
    const part = parts[index];
    if (name.startsWith(':') && part) params[name.slice(1)] = part;
    else if (name !== part) return undefined;
  }
  return params;
}

/** A client would repeat the request if it got 404, and whoever builds it would not notice. */
function unanswered(request: string): Refusal {
  console.warn(`The back office has no answer to ${request}`);
  return new Refusal(501, 'The server cannot do this.');
}

function find(resources: Resource[], method: string, path: string) {
  const served = method === 'HEAD' ? ['HEAD', 'GET'] : [method];
  const first = resources.find((each) => served.includes(each.method) && match(each.path, path));
  if (!first) throw unanswered(`${method} ${withoutSecrets(path)}`);
  const candidates = resources.filter((each) => each.method === first.method && each.path === first.path);
  return { candidates, params: match(first.path, path)! };
}

function choose(candidates: Resource[], bytes: Buffer): Resource {
  const [first] = candidates;
  if (!first!.body?.action) return first!;
  const action = actionOf(bytes);
  const chosen = candidates.find(({ body }) => body?.action === action);
  if (!chosen) throw unanswered(`"${action}" at ${first!.method} ${first!.path}`);
  return chosen;
}

function openOrder(deployment: Deployment, number: string, member: CrewMember): Order {
  const order = deployment.ordersOf(member).find(({ values }) => values.OrderNumber === number);
  if (order) return order;
  throw new Refusal(500, `Order ${number} is not one of your open orders.`);
}

function anyOrder(deployment: Deployment, number: string): Order {
  const order = deployment.order(number);
  if (order) return order;
  throw new Refusal(500, `There is no order ${number}.`);
}

/** What a failure is for the client. */
function answerTo(failure: unknown): Answer {
  if (failure instanceof Refusal) return failure.answer;
  console.error(failure);
  return refusal(500, 'The server failed.');
}

/** A request whose path and credential have been looked at, and its body not yet. */
export interface Admission {
  /** Whose credential it has, if it needs one and that is right. */
  member?: CrewMember;
  /** Does what the request asks, or says why not. Without `bytes` its body was too large. */
  respond(bytes: Buffer | undefined): Promise<Answer>;
}

export function admit(resources: Resource[], deployment: Deployment, request: IncomingMessage): Admission {
  const { method = '', url = '', headers } = request;
  try {
    const [path] = url.split('?', 1);
    const { candidates, params } = find(resources, method, path);
    const member = candidates[0]!.open ? undefined : signIn(deployment, credentialOf(headers.authorization));
    if (member && params.user !== undefined && deployment.member(params.user) !== member) {
      throw new Refusal(403, 'This belongs to another user.');
    }
    const query = new URLSearchParams(url.slice(path.length));
    const work = async (bytes: Buffer | undefined) => {
      if (!bytes) throw new Refusal(413, 'The request body is too large.');
      const { body, answer, isDoneOnce, isForAnyOrder } = choose(candidates, bytes);
      const respond = async () => {
        const find = isForAnyOrder ? anyOrder : openOrder;
        const order = member && params.order !== undefined && find(deployment, params.order, member);
        const call = { deployment, member: member!, order, params, query, headers, body: body?.read(bytes) };
        const given = await answer(call);
        if (method !== 'GET') deployment.tellOfSteps(member);
        return given;
      };
      if (!isDoneOnce) return respond();
      const words = hash('sha256', `${member!.logonID} ${method} ${url} ${bytes}`);
      const given = deployment.answers.get(words) ?? respond();
      deployment.answers.set(words, given);
      return given;
    };
    return { member, respond: (bytes) => work(bytes).catch(answerTo) };
  } catch (failure) {
    const answer = answerTo(failure);
    return { respond: async () => answer };
  }
}
