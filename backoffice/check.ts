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
export const flag = check<boolean>('true or false', (value) => typeof value === 'boolean');
export const whole = (least: number, most: number): Check<number> =>
  check(
    `a whole number from ${least} to ${most}`,
    (value) => Number.isInteger(value) && value >= least && value <= most,
  );

export const orElse =
  <T, Missing>(rule: Check<T>, missing: Missing): Check<T | Missing> =>
  (value, name) =>
    value === undefined ? missing : rule(value, name);

export const optional = <T>(rule: Check<T>): Check<T | undefined> => orElse(rule, undefined);

export const list = <T>(rule: Check<T>): Check<T[]> => {
  const array = check<unknown[]>('a list', Array.isArray);
  return (value, name) => array(value, name).map((item, index) => rule(item, `${name}[${index}]`));
};

type Members = Record<string, Check<unknown>>;
type Checked<M extends Members> = { [K in keyof M]: ReturnType<M[K]> };

const anObject = check<any>('an object', (value) => typeof value === 'object' && value && !Array.isArray(value));

/** An object with these members. Others are allowed, and left out of what is given back. */
export const object =
  <M extends Members>(members: M): Check<Checked<M>> =>
  (value, name) => {
    const given = anObject(value, name);
    const checked = Object.entries(members).map(([member, rule]) => [member, rule(given[member], `"${member}"`)]);
    return Object.fromEntries(checked);
  };

/** Reads the body of a request, and refuses one that isn't as it should be. */
export interface Reader<T> {
  read(bytes: Buffer): T;
}

/** Reads a JSON object with these members. */
export const jsonBody = <M extends Members>(members: M): Reader<Checked<M>> => ({
  read(bytes) {
    let value: unknown;
    try {
      value = JSON.parse(bytes.toString());
    } catch {
      throw new Refusal(400, 'The request body is not valid JSON.');
    }
    return object(members)(value, 'The request body');
  },
});
