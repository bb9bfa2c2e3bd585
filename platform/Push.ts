import { facility } from './facility';
import { type Listen, Signal } from './Signal';
import { WakeUpSocket } from './WakeUpSocket';

export interface PushFacility {
  /** The address of this device at its system's push service. A browser has none: the socket wakes it. */
  readonly onToken: Listen<[token: string]>;
  /**
   * The server woke the client; `data` is what it sent along. It comes without data each time the socket has
   * connected, and when the server has been silent for long: it may have called in vain.
   */
  readonly onMessage: Listen<[data: unknown]>;
  readonly onError: Listen<[message: string]>;
  /** Shows a number on the client's icon; 0 takes it away. False: the icon can't carry one. */
  setBadge(count: number): Promise<boolean>;
  /**
   * Opens the socket through which the server wakes the client, in place of one already open. The user name comes
   * percent-encoded twice, and reaches the server encoded once.
   */
  startSocket(host: string, port: number | string, user: string, sessionKey: string, secure: boolean): void;
  stopSocket(): void;
}

class BrowserPush implements PushFacility {
  readonly #token = new Signal<[token: string]>('Push.onToken');
  readonly #message = new Signal<[data: unknown]>('Push.onMessage');
  readonly #error = new Signal<[message: string]>('Push.onError');
  #socket: WakeUpSocket | undefined;

  readonly onToken = this.#token.listen;
  readonly onMessage = this.#message.listen;
  readonly onError = this.#error.listen;

  async setBadge(count: number): Promise<boolean> {
    try {
      await navigator.setAppBadge(count);
      return true;
    } catch {
      return false;
    }
  }

  startSocket(host: string, port: number | string, user: string, sessionKey: string, secure: boolean): void {
    this.stopSocket();
    const address = `${secure ? 'wss' : 'ws'}://${host}:${port}/ZVWeb/push`;
    this.#socket = new WakeUpSocket(address, JSON.stringify({ user: decodeURIComponent(user), sessionKey }), {
      missed: () => this.#message.fire(undefined),
      message: (text) => this.#receive(text),
      refused: () => this.#error.fire('The server refused the push socket'),
    });
  }

  stopSocket(): void {
    this.#socket?.close();
    this.#socket = undefined;
  }

  #receive(text: string): void {
    let data: unknown;
    try {
      data = JSON.parse(text);
    } catch {
      this.#error.fire('The server sent a push message that is no JSON');
      return;
    }
    this.#message.fire(data);
  }
}

export const push = facility('Push', new BrowserPush());
