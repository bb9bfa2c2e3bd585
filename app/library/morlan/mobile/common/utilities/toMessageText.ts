/** Writes a message to the server, or a row of the order mirror: JSON with dates in the server's form. */
export function toMessageText(value: unknown): string {
  return JSON.stringify(value, withoutFraction);
}

/** The standard writer has made a text of the date by now; of its holder it is a member still. */
function withoutFraction(this: any, name: string, value: unknown): unknown {
  return typeof value === 'string' && this[name] instanceof Date ? value.replace(/\.\d+/, '') : value;
}
