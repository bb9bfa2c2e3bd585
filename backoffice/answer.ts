/** What goes back to the client. Status 0 cuts the connection without an answer. */
export interface Answer {
  status: number;
  type?: string;
  body?: string | Buffer;
}

export const json = (value: unknown, status = 200): Answer => ({
  status,
  type: 'application/json',
  body: JSON.stringify(value),
});

export const done: Answer = { status: 204 };

export const refusal = (status: number, message: string): Answer => json({ Status: status, Message: message }, status);

/** Thrown wherever a request turns out to be one that the server doesn't serve. */
export class Refusal extends Error {
  readonly answer: Answer;

  constructor(status: number, message: string) {
    super(message);
    this.answer = refusal(status, message);
  }
}
