/** Gives the value of a text that may be no JSON; nothing where it is none. */
export function readJson(text: string): any {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
