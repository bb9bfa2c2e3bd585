import { Refusal } from './answer.ts';
import { check, jsonOf, orNull, some, text, whole } from './check.ts';
import { orderFields, type Values } from './deployment/Order.ts';
import { ORDER_STATE, type OrderState } from './deployment/OrderState.ts';
import { fieldRules } from './section.ts';

const fields = Object.fromEntries(orderFields.map(({ name, type }) => [name, orNull(fieldRules[type])]));
// The path says which order it is, and `user` whose.
const { OrderNumber, CurrentAssignedMobileUserId, ...settable } = fields;

const states: unknown[] = Object.values(ORDER_STATE);
const orderState = check<OrderState>('a text from "0" to "7"', (value) => states.includes(value));

const reader = jsonOf(
  some({
    ...settable,
    OrderState: orderState,
    NumberOfActivities: whole(1, 1500),
    user: orNull(text),
  }),
);

/**
 * Whose order it is to be, with null for nobody's, and the fields that change, with null for those that lose their
 * value.
 */
export const orderBody = {
  read(bytes: Buffer): { user?: string | null; changes: Values } {
    const { user, ...changes }: { user?: string | null } & Values = reader.read(bytes);
    if (changes.IsSingleActivity && (changes.NumberOfActivities as number) > 1) {
      throw new Refusal(400, 'An order with a single activity must have 1 as "NumberOfActivities".');
    }
    return { user, changes };
  },
};
