export interface Fault {
  method?: string;
  path?: string;
  status?: number;
  body?: unknown;
  after?: boolean;
  delay?: number;
  times?: number;
}

export interface Recorded {
  method: string;
  path: string;
  status?: number;
  body?: any;
  at: string;
}

/** The desk of the back office at an origin, for tests in Node and in the browser. */
export class Desk {
  readonly #address: string;

  constructor(origin: string) {
    this.#address = `${origin}/backoffice`;
  }

  reset(): Promise<void> {
    return this.#post('reset', {});
  }

  fault(fault: Fault): Promise<void> {
    return this.#post('faults', fault);
  }

  notify(user: string, Type: string, CorrelationKey: string, Action?: string): Promise<void> {
    return this.#post('notify', { user, Type, CorrelationKey, Action });
  }

  async requests(): Promise<Recorded[]> {
    return (await fetch(`${this.#address}/requests`)).json();
  }

  async #post(request: string, body: unknown): Promise<void> {
    const answer = await fetch(`${this.#address}/${request}`, { method: 'POST', body: JSON.stringify(body) });
    if (!answer.ok) throw new Error((await answer.json()).Message);
  }
}
