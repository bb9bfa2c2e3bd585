import type { Operations } from './Sandbox';

const PARTS = ['FullYear', 'Year', 'Month', 'Date', 'Hours', 'Minutes', 'Seconds', 'Milliseconds'];

const getter = (part: string) => [`get${part}`, (date: any) => date[`get${part}`]()];
const setter = (part: string) => [
  `set${part}`,
  (date: any, ...values: string[]) => new Date(date[`set${part}`](...values)),
];

/** What the `Date` of scripts asks the client's: all that depends on the device's time zone. */
export const localTime: Operations = {
  create: (...values: [string]) => new Date(...values),
  ...Object.fromEntries([...PARTS.flatMap((part) => [getter(part), setter(part)]), getter('Day')]),
};
