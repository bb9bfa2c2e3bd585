export interface Fault {
  method?: string;
  path?: string;
  action?: string;
  status?: number;
  body?: unknown;
  after?: boolean;
  cacheable?: boolean;
  delay?: number;
  times?: number;
}

export interface Recorded {
  method: string;
  path: string;
  user?: string;
  headers: Record<string, string>;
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

  /** The sample deployment as new, with so many regular orders for `crew1`, as it would be at the time `now`. */
  reset(orders?: number, now?: string): Promise<void> {
    return this.#post('reset', { orders, now });
  }

  /** The same with a form at the start and at the end of each day. */
  resetWithSignOnForms(orders?: number): Promise<void> {
    return this.#post('reset', { orders, signOnForms: true });
  }

  fault(fault: Fault): Promise<void> {
    return this.#post('faults', fault);
  }

  /** What waits for its requests happens no more. */
  async liftFaults(): Promise<void> {
    await this.#send('DELETE', 'faults');
  }

  /** Cuts the push sockets of a crew member. */
  async cutSockets(user: string): Promise<void> {
    await this.#send('DELETE', `sockets?user=${encodeURIComponent(user)}`);
  }

  notify(user: string, Type: string, CorrelationKey: string, Action?: string): Promise<void> {
    return this.#post('notify', { user, Type, CorrelationKey, Action });
  }

  /** Has the host tell a crew member something. */
  respond(user: string, response: Record<string, unknown> = {}): Promise<void> {
    return this.#post('hostresponses', { user, ...response });
  }

  /** The orders on a crew member's list, as the server sends them. */
  async orders(user: string): Promise<any[]> {
    return (await this.#send('GET', `orders?user=${user}`)).json();
  }

  /** An order with what crews have sent about it, also when it is on nobody's list any more. */
  async order(number: string): Promise<any> {
    return (await this.#send('GET', `orders/${encodeURIComponent(number)}`)).json();
  }

  /**
   * Adds an order or changes it. The values have the names of the order record's fields. Without a user the order
   * stays where it is, and null takes it from its crew member.
   */
  async putOrder(user: string | null | undefined, number: string, values: Record<string, unknown> = {}): Promise<void> {
    await this.#send('PUT', `orders/${encodeURIComponent(number)}`, { user, ...values });
  }

  async withdrawOrder(number: string): Promise<void> {
    await this.#send('DELETE', `orders/${encodeURIComponent(number)}`);
  }

  /** Changes these members of a configuration object, or the whole value of one without members. */
  async configure(obj: string, value: unknown): Promise<void> {
    await this.#send('PUT', `config/${obj}`, { value });
  }

  /** Adds a pick list or replaces it. */
  async putPickList(name: string, entries: object[]): Promise<void> {
    await this.#send('PUT', `picklists/${encodeURIComponent(name)}`, entries);
  }

  /** Replaces the script that checks the form of this record, or adds one. */
  async setRules(recordName: string, script: string): Promise<void> {
    await this.#send('PUT', `rules/${recordName}`, script);
  }

  async setFeatures(features: string[]): Promise<void> {
    await this.#send('PUT', 'features', features);
  }

  /** What the server holds of a crew member. */
  async member(user: string): Promise<any> {
    return (await this.#send('GET', `users/${user}`)).json();
  }

  /** Changes settings that a crew member gets at the sign-in. */
  async setMember(user: string, settings: Record<string, unknown>): Promise<void> {
    await this.#send('PUT', `users/${user}`, settings);
  }

  async requests(): Promise<Recorded[]> {
    return (await fetch(`${this.#address}/requests`)).json();
  }

  async #post(request: string, body: unknown): Promise<void> {
    await this.#send('POST', request, body);
  }

  /** A text is sent as it is, anything else as JSON. */
  async #send(method: string, request: string, value?: unknown): Promise<Response> {
    const body = typeof value === 'string' ? value : JSON.stringify(value);
    const answer = await fetch(`${this.#address}/${request}`, { method, body });
    if (!answer.ok) throw new Error((await answer.json()).Message);
    return answer;
  }
}
