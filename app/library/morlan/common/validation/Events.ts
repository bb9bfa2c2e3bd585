import { type Messages, RuleContext } from './RuleContext';

/** None where a rule speaks of a field that isn't there. */
type FieldName = string | null | undefined;

/** What rules say of a field to the crew. */
export const Events = {
  raiseError(fieldName: FieldName, message: unknown): void {
    raise(RuleContext.current?.errors, fieldName, message);
  },

  raiseWarning(fieldName: FieldName, message: unknown): void {
    raise(RuleContext.current?.warnings, fieldName, message);
  },

  /** Takes back all that was said of the field. */
  raiseClearErrors(fieldName: FieldName): void {
    if (!fieldName) return;
    RuleContext.current?.errors.delete(fieldName);
    RuleContext.current?.warnings.delete(fieldName);
  },
};

function raise(messages: Messages | undefined, fieldName: FieldName, message: unknown): void {
  if (!messages || !fieldName) return;
  messages.set(fieldName, [...(messages.get(fieldName) ?? []), String(message)]);
}
