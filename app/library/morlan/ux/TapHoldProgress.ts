import { Observable } from 'framework/events/Observable';
import { isHasty } from 'framework/ui/taps';

/** A hold is complete after so many steps of so many milliseconds. */
const STEPS = 10;
const INTERVAL = 100;

/** A finger that moves so many pixels doesn't mean to hold. */
const MOVE_DISTANCE = 8;

const KEYS = ['Enter', ' '];

/** What the held element belongs to. */
export interface TapHoldOwner {
  readonly disabled: boolean;
  readonly isVisible: boolean;
  /** Without it a touch counts as a complete hold. */
  readonly _tapHoldEnabled: boolean;
}

/**
 * Recognises that a finger, the mouse or a key holds an element down. What the hold is for happens when it is let go
 * afterwards. Each release that doesn't complete a hold is a cancel, also where nothing had begun.
 */
export class TapHoldProgress extends Observable {
  declare readonly events: {
    tapholdstart: [];
    tapholdprogress: [step: number, steps: number];
    tapholdend: [];
    tapholdcancel: [];
  };

  readonly #owner: TapHoldOwner;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #step = 0;
  /** A hold is under way, or complete and not let go. */
  #isHeld = false;
  /** Where the finger came down, until it leaves. */
  #finger: PointerEvent | undefined;

  constructor(element: HTMLElement, owner: TapHoldOwner) {
    super();
    this.#owner = owner;
    element.addEventListener('pointerdown', (event) => this.#onPointerDown(element, event));
    element.addEventListener('pointermove', (event) => this.#onPointerMove(event));
    element.addEventListener('pointerup', () => this.#lift());
    element.addEventListener('lostpointercapture', () => this.#lose());
    element.addEventListener('keydown', ({ key, repeat }) => KEYS.includes(key) && !repeat && this.#begin());
    element.addEventListener('keyup', ({ key }) => KEYS.includes(key) && this.#release());
    element.addEventListener('blur', () => this.cancel());
    // The browser's own answer to a long touch would take the finger away.
    element.addEventListener('contextmenu', (event) => event.preventDefault());
    document.addEventListener('pointerdown', ({ isPrimary }) => isPrimary || this.cancel(), { capture: true });
  }

  /** Ends a hold under way: letting go does nothing any more. */
  cancel(): void {
    if (this.#isHeld) this.#fail();
  }

  #onPointerDown(element: HTMLElement, event: PointerEvent): void {
    if (!event.isPrimary || event.button || (!this.#owner._tapHoldEnabled && isHasty(event))) return;
    this.#finger = event;
    element.setPointerCapture(event.pointerId);
    this.#begin();
  }

  #onPointerMove({ clientX, clientY }: PointerEvent): void {
    if (!this.#finger || this.#step === STEPS) return;
    const distance = Math.hypot(clientX - this.#finger.clientX, clientY - this.#finger.clientY);
    if (distance >= MOVE_DISTANCE) this.cancel();
  }

  #lift(): void {
    if (!this.#finger) return;
    this.#finger = undefined;
    this.#release();
  }

  /** The browser or the system has taken the finger. */
  #lose(): void {
    if (!this.#finger) return;
    this.#finger = undefined;
    this.#fail();
  }

  #begin(): void {
    clearTimeout(this.#timer);
    this.#step = 0;
    this.#isHeld = false;
    if (this.#owner.disabled) return;
    if (!this.#owner._tapHoldEnabled) {
      this.fire('tapholdend');
      return;
    }
    this.#isHeld = true;
    this.fire('tapholdstart');
    this.#timer = setTimeout(() => this.#advance(), INTERVAL);
  }

  #advance(): void {
    this.#step++;
    if (this.#step < STEPS) this.#timer = setTimeout(() => this.#advance(), INTERVAL);
    this.fire('tapholdprogress', this.#step, STEPS);
  }

  #release(): void {
    // The screen may have changed under the finger.
    const { disabled, isVisible } = this.#owner;
    if (!this.#isHeld || this.#step < STEPS || disabled || !isVisible) {
      this.#fail();
      return;
    }
    this.#isHeld = false;
    this.fire('tapholdend');
  }

  #fail(): void {
    clearTimeout(this.#timer);
    this.#isHeld = false;
    this.fire('tapholdcancel');
  }
}
