import { Refusal } from './answer.ts';
import {
  anything,
  type Check,
  flag,
  jsonOf,
  list,
  number,
  only,
  optional,
  orNull,
  text,
  time,
  whole,
} from './check.ts';
import type { FieldType } from './deployment/configuration/element.ts';
import { orderFields, type Values } from './deployment/Order.ts';

const rules: Record<FieldType, Check<unknown>> = {
  string: text,
  int: whole(-1_000_000, 1_000_000),
  float: number,
  boolean: flag,
  date: time,
  auto: list(anything),
};

const fields = Object.fromEntries(orderFields.map(({ name, type }) => [name, optional(orNull(rules[type]))]));
// The path says which order it is, and `user` whose.
const { OrderNumber, CurrentAssignedMobileUserId, ...settable } = fields;

const reader = jsonOf(only({ ...settable, NumberOfActivities: optional(whole(1, 1500)), user: text }));

/** Whose order it is to be, and the fields that change, with null for those that lose their value. */
export const orderBody = {
  read(bytes: Buffer): { user: string; changes: Values } {
    const { user, ...given } = reader.read(bytes);
    const changes: Values = Object.fromEntries(Object.entries(given).filter(([, value]) => value !== undefined));
    if (changes.IsSingleActivity && (changes.NumberOfActivities as number) > 1) {
      throw new Refusal(400, 'An order with a single activity must have 1 as "NumberOfActivities".');
    }
    return { user, changes };
  },
};
