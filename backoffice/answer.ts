/** What goes back to the client. Status 0 cuts the connection without an answer. */
export interface Answer {
  status: number;
  type?: string;
  body?: string | Buffer;
  cookie?: string;
}

export const json = (value: unknown, status = 200): Answer => ({
  status,
  type: 'application/json',
  body: JSON.stringify(value),
});

export const done: Answer = { status: 204 };

/** A list as servers write it that make JSON out of XML: a single element stands alone, without a list around it. */
export const elements = <T>(list: T[]): T | T[] => (list.length === 1 ? list[0]! : list);

/** `reason` is what clients tell refusals of the same HTTP status apart by. */
export const refusal = (status: number, message: string, reason = status): Answer =>
  json({ Status: reason, Message: message }, status);

/** Thrown wherever a request turns out to be one that the server doesn't serve. */
export class Refusal extends Error {
  readonly answer: Answer;

  constructor(status: number, message: string, reason?: number) {
    super(message);
    this.answer = refusal(status, message, reason);
  }
}
