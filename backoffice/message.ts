import { Refusal } from './answer.ts';
import { type Check, type Checked, check, jsonOf, type Members, only, optional, type Reader } from './check.ts';

const stamp = check<string>(
  'a time in UTC such as 2026-03-01T08:00:00Z',
  (value) => /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ$/.test(value) && !Number.isNaN(Date.parse(value)),
);

const degrees = (most: number): Check<number> =>
  check(`a number of degrees up to ${most}`, (value) => Number.isFinite(value) && Math.abs(value) <= most);

const degreesAsText = (most: number): Check<string> =>
  check(
    `a text with a number of degrees up to ${most}`,
    (value) => typeof value === 'string' && /^-?\d+(\.\d+)?$/.test(value) && Math.abs(Number(value)) <= most,
  );

const orEmpty =
  <T>(rule: Check<T>): Check<T | undefined> =>
  (value, name) =>
    value === '' ? undefined : rule(value, name);

const degreesEitherWay = (most: number): Check<number | undefined> => {
  const rule = optional(orEmpty(degrees(most)));
  return (value, name) => rule(typeof value === 'string' && value.trim() ? Number(value) : value, name);
};

const position = <T>(rule: (most: number) => Check<T>) => ({ Latitude: rule(90), Longitude: rule(180) });

/** How a message writes the position from which it was sent. */
export const POSITION = {
  /** A report of the position itself has one. */
  known: position(degrees),
  /** As text or number, and left out or empty where it isn't known. */
  eitherWay: position(degreesEitherWay),
  /** Left out where it isn't known. */
  numbers: position((most) => optional(degrees(most))),
  /** Left out where it isn't known. */
  texts: position((most) => optional(degreesAsText(most))),
  /** Empty where it isn't known. */
  textsOrEmpty: position((most) => orEmpty(degreesAsText(most))),
};

type Position = Record<'Latitude' | 'Longitude', Check<number | string | undefined>>;
type Sent<M extends Members> = Checked<M & Position & { SubmittedAt: typeof stamp }>;

/** These members and no others but when and where they were sent. */
export function sent<M extends Members>(members: M, written: Position = POSITION.eitherWay): Check<Sent<M>> {
  const rule = only({ ...members, SubmittedAt: stamp, ...written }) as Check<Sent<M>>;
  return (value, name) => {
    const body = rule(value, name);
    if ((body.Latitude === undefined) !== (body.Longitude === undefined)) {
      throw new Refusal(400, '"Latitude" and "Longitude" belong together.');
    }
    return body;
  };
}

const anyMessage = jsonOf(
  check<Record<string, unknown>>(
    'an object with one root key',
    (value) => typeof value === 'object' && value && !Array.isArray(value) && Object.keys(value).length === 1,
  ),
);

/** The root key of a message, which says what it asks for. */
export const actionOf = (bytes: Buffer): string => Object.keys(anyMessage.read(bytes))[0]!;

/** Reads what stands below the root key of a message. */
export const messageOf = <T>(action: string, rule: Check<T>): Reader<T> => ({
  action,
  read: (bytes) => rule(anyMessage.read(bytes)[action], `"${action}"`),
});

/** Reads a message that has these members right below its root key, and when and where it was sent. */
export const message = <M extends Members>(action: string, members: M, written?: Position): Reader<Sent<M>> =>
  messageOf(action, sent(members, written));
