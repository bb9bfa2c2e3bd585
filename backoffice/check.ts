import { Refusal } from './answer.ts';

/** Gives back a value that is as it should be, and refuses the request for any other. */
export type Check<T> = (value: unknown, name: string) => T;

export const check =
  <T>(kind: string, fits: (value: any) => boolean): Check<T> =>
  (value, name) => {
    if (value === undefined) throw new Refusal(400, `${name} is missing.`);
    if (!fits(value)) throw new Refusal(400, `${name} must be ${kind}.`);
    return value as T;
  };

export const anything: Check<unknown> = (value) => value;
export const text = check<string>('a text', (value) => typeof value === 'string');
export const word = (...words: string[]): Check<string> =>
  check(`one of "${words.join('", "')}"`, (value) => words.includes(value));
export const flag = check<boolean>('true or false', (value) => typeof value === 'boolean');
export const whole = (least: number, most: number): Check<number> =>
  check(
    `a whole number from ${least} to ${most}`,
    (value) => Number.isInteger(value) && value >= least && value <= most,
  );
export const number = check<number>('a number', Number.isFinite);
export const time = check<string>(
  'a time such as 2026-03-01T08:00:00Z',
  (value) => typeof value === 'string' && /^\d{4}-\d\d-\d\dT/.test(value) && !Number.isNaN(Date.parse(value)),
);
export const day = check<string>(
  'a day such as 2026-03-01',
  (value) => typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value) && !Number.isNaN(Date.parse(value)),
);

export const orElse =
  <T, Missing>(rule: Check<T>, missing: Missing): Check<T | Missing> =>
  (value, name) =>
    value === undefined ? missing : rule(value, name);

export const optional = <T>(rule: Check<T>): Check<T | undefined> => orElse(rule, undefined);

export const orNull =
  <T>(rule: Check<T>): Check<T | null> =>
  (value, name) =>
    value === null ? null : rule(value, name);

export const list = <T>(rule: Check<T>): Check<T[]> => {
  const array = check<unknown[]>('a list', Array.isArray);
  return (value, name) => array(value, name).map((item, index) => rule(item, `${name}[${index}]`));
};

export type Members = Record<string, Check<unknown>>;
export type Checked<M extends Members> = { [K in keyof M]: ReturnType<M[K]> };

export const anObject = check<Record<string, any>>(
  'an object',
  (value) => typeof value === 'object' && value && !Array.isArray(value),
);

/** An object with these members. Others are allowed, and left out of what is given back. */
export const object =
  <M extends Members>(members: M): Check<Checked<M>> =>
  (value, name) => {
    const given = anObject(value, name);
    const checked = Object.entries(members).map(([member, rule]) => [member, rule(given[member], `"${member}"`)]);
    return Object.fromEntries(checked);
  };

/** An object with these members and no others. */
export const only =
  <M extends Members>(members: M): Check<Checked<M>> =>
  (value, name) => {
    const stranger = Object.keys(anObject(value, name)).find((member) => !Object.hasOwn(members, member));
    if (stranger !== undefined) throw new Refusal(400, `"${stranger}" is not allowed here.`);
    return object(members)(value, name);
  };

/** An object with some of these members and no others. What is given back has only those that are there. */
export const some = <M extends Members>(members: M): Check<Partial<Checked<M>>> => {
  const optionals = Object.entries(members).map(([member, rule]) => [member, optional(rule)]);
  const rule = only<Members>(Object.fromEntries(optionals));
  return (value, name) => {
    const given = Object.entries(rule(value, name)).filter(([, member]) => member !== undefined);
    return Object.fromEntries(given) as Partial<Checked<M>>;
  };
};

/** Reads the body of a request, and refuses one that isn't as it should be. */
export interface Reader<T> {
  /** The root key of the messages that it reads, if they have one. */
  action?: string;
  read(bytes: Buffer): T;
}

function parse(bytes: Buffer): unknown {
  try {
    return JSON.parse(bytes.toString());
  } catch {
    throw new Refusal(400, 'The request body is not valid JSON.');
  }
}

/** Reads JSON that is as the rule says. */
export const jsonOf = <T>(rule: Check<T>): Reader<T> => ({ read: (bytes) => rule(parse(bytes), 'The request body') });

/** Reads a JSON object with these members. */
export const jsonBody = <M extends Members>(members: M): Reader<Checked<M>> => jsonOf(object(members));
