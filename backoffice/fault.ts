import { STATUS_CODES } from 'node:http';
import { setTimeout } from 'node:timers/promises';
import { type Answer, json, refusal } from './answer.ts';
import { anything, check, flag, jsonOf, only, optional, orElse, text, whole } from './check.ts';
import type { RequestRecord } from './record.ts';

const METHODS = ['GET', 'HEAD', 'PUT', 'POST', 'DELETE'];
const method = check<string>(`one of ${METHODS.join(', ')}`, (value) => METHODS.includes(value));
const status = check<number>(
  '0 or an HTTP status from 200 on',
  (value) => value === 0 || (Number.isInteger(value) && value >= 200 && value in STATUS_CODES),
);

/** What goes wrong with the next requests. The desk's own description says what each member means. */
export const faultBody = jsonOf(
  only({
    method: optional(method),
    path: orElse(text, '/'),
    action: optional(text),
    status: optional(status),
    body: anything,
    after: orElse(flag, false),
    cacheable: orElse(flag, false),
    delay: orElse(whole(0, 600_000), 0),
    times: orElse(whole(1, 1_000_000), 1),
  }),
);

export type Fault = ReturnType<typeof faultBody.read>;

/** The first fault that is meant for such a request, and one time less for the next. */
export function takeFault(faults: Fault[], { method, path, body }: RequestRecord): Fault | undefined {
  const action = body && typeof body === 'object' ? Object.keys(body)[0] : undefined;
  const meant = (fault: Fault) =>
    path.startsWith(fault.path) && (fault.method ?? method) === method && (fault.action ?? action) === action;
  const fault = faults.find((each) => each.times > 0 && meant(each));
  if (fault) fault.times--;
  return fault;
}

function faultyAnswer(status: number, body: unknown): Answer {
  if (body === undefined) return status < 400 ? { status } : refusal(status, STATUS_CODES[status]!);
  return typeof body === 'string' ? { status, type: 'text/plain', body } : json(body, status);
}

/** Answers as the fault says. What a client no longer waits for when its turn comes is not done any more. */
export async function spoil(fault: Fault, work: () => Promise<Answer>, isGone: () => boolean): Promise<Answer> {
  const answer = fault.after ? await work() : undefined;
  await setTimeout(fault.delay, undefined, { ref: false });
  if (fault.status !== undefined) return faultyAnswer(fault.status, fault.body);
  return answer ?? (isGone() ? { status: 0 } : work());
}
