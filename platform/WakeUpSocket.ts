import { log } from './log';
import { network } from './Network';

/** With this code the server closes the socket of a user whom it doesn't accept, or whose greeting came late. */
const REFUSED = 4401;

const FIRST_DELAY = 1000;
const LONGEST_DELAY = 60_000;

/** Where nothing passes over a connection for a while, networks forget it, and neither end hears of that. */
const LONGEST_SILENCE = 300_000;

export interface WakeUpListeners {
  /** The server may have called in vain: there was no connection, or maybe a dead one. */
  missed(): void;
  message(text: string): void;
  refused(): void;
}

/**
 * A socket that stays open until it is closed: after a loss it connects again, with growing delays, after a refusal a
 * minute later, and at once when the network returns, or when the server has been silent for long.
 */
export class WakeUpSocket {
  readonly #address: string;
  readonly #greeting: string;
  readonly #listeners: WakeUpListeners;
  readonly #leaveNetwork: () => void;
  #socket: WebSocket | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #silence: ReturnType<typeof setTimeout> | undefined;
  #delay = FIRST_DELAY;

  /** The greeting is the first thing that the server hears on every connection. */
  constructor(address: string, greeting: string, listeners: WakeUpListeners) {
    this.#address = address;
    this.#greeting = greeting;
    this.#listeners = listeners;
    this.#connect();
    this.#limitSilence();
    // A socket from before the network was lost may be dead without having had a close event.
    this.#leaveNetwork = network.onOnline(() => this.#connect());
  }

  close(): void {
    this.#leaveNetwork();
    clearTimeout(this.#silence);
    this.#disconnect();
  }

  #limitSilence(): void {
    clearTimeout(this.#silence);
    this.#silence = setTimeout(() => {
      this.#limitSilence();
      this.#connect();
      // Without a connection, too: the network may let nothing but requests through.
      this.#listeners.missed();
    }, LONGEST_SILENCE);
  }

  #connect(): void {
    this.#disconnect();
    const socket = new WebSocket(this.#address);
    let opened = Infinity;
    socket.onopen = () => {
      opened = Date.now();
      socket.send(this.#greeting);
      this.#listeners.missed();
    };
    socket.onmessage = ({ data }) => {
      this.#limitSilence();
      this.#listeners.message(data);
    };
    socket.onclose = ({ code }) => {
      if (socket !== this.#socket) return;
      if (Date.now() - opened > LONGEST_DELAY) this.#delay = FIRST_DELAY;
      if (code === REFUSED) {
        this.#delay = LONGEST_DELAY;
        this.#listeners.refused();
      }
      log('INFO', `Push socket lost (${code}), next try in ${this.#delay} ms`);
      this.#timer = setTimeout(() => this.#connect(), this.#delay);
      this.#delay = Math.min(this.#delay * 2, LONGEST_DELAY);
    };
    this.#socket = socket;
  }

  #disconnect(): void {
    clearTimeout(this.#timer);
    const socket = this.#socket;
    this.#socket = undefined;
    socket?.close();
  }
}
