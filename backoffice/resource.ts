import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { type Answer, Refusal, refusal } from './answer.ts';
import type { Reader } from './check.ts';
import type { CrewMember, Deployment } from './deployment/Deployment.ts';

/** What a resource has to work with. */
export interface Call<Body> {
  deployment: Deployment;
  /** The parts of the path that stand behind a colon in the pattern, decoded. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: Body;
}

type Work<Call> = (call: Call) => Answer | Promise<Answer>;

/** One thing that clients can ask for. `open` ones need no credential; the others learn whose it is. */
export type Resource<Body = any> = {
  /** GET serves HEAD too. */
  method: 'GET' | 'HEAD' | 'PUT' | 'POST' | 'DELETE';
  /** Parts behind a colon match any text; `:user` only the user name of the credential. */
  path: string;
  body?: Reader<Body>;
} & (
  | { open: true; answer: Work<Call<Body>> }
  | { open?: undefined; answer: Work<Call<Body> & { member: CrewMember }> }
);

/** Lets the compiler find out what `body` gives to `answer`. */
export const resource = <Body>(definition: Resource<Body>): Resource => definition;

/** Decodes percent-encoded text; none when it is malformed. */
export function decode(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    return undefined;
  }
}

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

/** Whose credential it is. User and password are percent-encoded, each on its own, so only one colon is left. */
function signedIn(deployment: Deployment, authorization = ''): CrewMember {
  const [, encoded = ''] = /^Basic (\S+)$/i.exec(authorization) ?? [];
  const [, user, password] = /^([^:]+):([^:]+)$/.exec(Buffer.from(encoded, 'base64').toString()) ?? [];
  const member = user && deployment.identify(decode(user) ?? '', 'password', decode(password) ?? '');
  if (!member) throw new Refusal(401, 'The user name or the password is wrong.');
  return member;
}

function find(resources: Resource[], method: string, path: string) {
  for (const resource of resources) {
    const params = match(resource.path, path);
    if (params && (resource.method === method || (resource.method === 'GET' && method === 'HEAD'))) {
      return { resource, params };
    }
  }
  throw new Refusal(404, 'There is no such resource.');
}

/** Does what the request asks, or says why not. Without `bytes` its body was too large. */
export async function respond(
  resources: Resource[],
  deployment: Deployment,
  { method = '', url = '', headers }: IncomingMessage,
  bytes: Buffer | undefined,
): Promise<Answer> {
  try {
    const [path] = url.split('?', 1);
    const { resource, params } = find(resources, method, path);
    const member = resource.open ? undefined : signedIn(deployment, headers.authorization);
    if (member && params.user !== undefined && deployment.member(params.user) !== member) {
      throw new Refusal(403, 'This belongs to another user.');
    }
    if (!bytes) throw new Refusal(413, 'The request body is too large.');
    const query = new URLSearchParams(url.slice(path.length));
    const body = resource.body?.read(bytes);
    return await resource.answer({ deployment, member: member!, params, query, headers, body });
  } catch (failure) {
    if (failure instanceof Refusal) return failure.answer;
    console.error(failure);
    return refusal(500, 'The server failed.');
  }
}
