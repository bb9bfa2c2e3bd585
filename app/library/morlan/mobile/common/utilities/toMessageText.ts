/** JSON for messages to the server and rows of the order mirror, with dates in the server's form. */
export function toMessageText(value: unknown): string {
  return JSON.stringify(value, withoutFraction);
}

/** `toJSON` has run: `value` is a text already, and only the object that holds the date still has the date. */
function withoutFraction(this: any, name: string, value: unknown): unknown {
  return typeof value === 'string' && this[name] instanceof Date ? value.replace(/\.\d+/, '') : value;
}
