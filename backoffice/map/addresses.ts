import type { Point } from '../deployment/town.ts';
import { along, lengthOf } from './geometry.ts';
import { streetPlan } from './streetPlan.ts';

/** Where a house stands, by an address such as `12 Mill Row, Tarnbridge`. */
export function findHouse(address: string): Point | undefined {
  const [, number, name = ''] = /^\s*(\d+) +([^,]+)/.exec(address) ?? [];
  const house = Number(number);
  const street = streetPlan.find((each) => each.name.toLowerCase() === name.trim().toLowerCase());
  if (!street || house < 1 || house > street.houses) return undefined;
  return along(street.line, ((house - 1) / street.houses) * lengthOf(street.line)).point;
}
