import { Component, type ComponentConfig, type ComponentEvents } from './Component';
import './Wheel.css';

export interface WheelEntry {
  value: number | string;
  text: string;
}

export interface WheelConfig extends ComponentConfig {
  /** In the order of their values. */
  entries?: readonly WheelEntry[];
  /** What a screen reader calls it. */
  label?: string;
}

export type WheelEvents<Self> = ComponentEvents<Self> & {
  /** The user has turned it, and it has come to rest. */
  pick: [wheel: Self, value: WheelEntry['value']];
};

declare module 'framework/ui/factory' {
  interface ItemTypes {
    wheel: typeof Wheel;
  }
}

/** How long, in milliseconds, a wheel stands still until it counts as turned. */
const REST = 120;

/** How many entries each key goes on. As in any field with a number, up is more. */
const STEPS: Record<string, number> = {
  ArrowUp: 1,
  ArrowDown: -1,
  PageUp: 10,
  PageDown: -10,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

/** Entries that scroll past a bar; the one in the bar is its value. A flick, a tap on an entry or a key turns it. */
export class Wheel extends Component {
  declare readonly events: WheelEvents<this>;
  static override readonly xtype: string = 'wheel';

  #entries: readonly WheelEntry[] = [];
  #index = 0;
  /** Where it stood when the user began to turn it. */
  #before: WheelEntry | undefined;
  #rest: ReturnType<typeof setTimeout> | undefined;

  constructor(config: WheelConfig = {}) {
    super(config);
    const { element } = this;
    element.classList.add('ui-wheel');
    element.role = 'spinbutton';
    element.tabIndex = 0;
    element.ariaLabel = config.label ?? '';
    this.entries = config.entries ?? [];
    element.addEventListener('scroll', () => this.#follow(), { passive: true });
    element.addEventListener('keydown', (event) => this.#turnByKey(event));
    this.on('tap', (_, { target }) => {
      const index = [...element.children].indexOf(target);
      if (index >= 0) this.#turnTo(index);
    });
    // Out of sight it can't be scrolled, and may forget where it stood.
    this.on('resize', () => this.#align());
  }

  get entries(): readonly WheelEntry[] {
    return this.#entries;
  }
  /** Its value stays, or becomes the last one before it that is still there. */
  set entries(entries: readonly WheelEntry[]) {
    const { value } = this;
    const { element } = this;
    this.#entries = entries;
    while (element.children.length > entries.length) element.lastChild!.remove();
    while (element.children.length < entries.length) element.append(document.createElement('div'));
    for (const [index, { text }] of entries.entries()) element.children[index]!.textContent = text;
    element.ariaValueMin = '1';
    element.ariaValueMax = String(entries.length);
    if (value !== undefined) this.value = value;
    else this.#show(0);
  }

  /** What stands in the bar, also while the wheel turns. */
  get value(): WheelEntry['value'] | undefined {
    return this.#entries[this.#index]?.value;
  }
  /** Of a value that it doesn't have it shows the last one before that. */
  set value(value: WheelEntry['value']) {
    clearTimeout(this.#rest);
    this.#before = undefined;
    this.#show(this.#entries.findLastIndex((entry) => entry.value <= value));
    this.#align();
  }

  #show(index: number): void {
    const { element } = this;
    element.children[this.#index]?.classList.remove('ui-picked');
    this.#index = Math.max(0, Math.min(index, this.#entries.length - 1));
    element.children[this.#index]?.classList.add('ui-picked');
    element.ariaValueNow = String(this.#index + 1);
    element.ariaValueText = this.#entries[this.#index]?.text ?? '';
  }

  #align(): void {
    this.element.scrollTo({ top: this.#index * this.#rowHeight, behavior: 'instant' });
  }

  get #rowHeight(): number {
    return (this.element.firstElementChild as HTMLElement | null)?.offsetHeight ?? 0;
  }

  /** Shows where it has been scrolled to. */
  #follow(): void {
    const index = Math.round(this.element.scrollTop / this.#rowHeight);
    if (Number.isNaN(index) || (index === this.#index && !this.#before)) return;
    this.#before ??= this.#entries[this.#index];
    this.#show(index);
    clearTimeout(this.#rest);
    this.#rest = setTimeout(() => this.#rested(), REST);
  }

  #rested(): void {
    const isTurned = this.#before !== this.#entries[this.#index];
    this.#before = undefined;
    if (isTurned) this.fire('pick', this, this.value!);
  }

  #turnTo(index: number): void {
    this.#before ??= this.#entries[this.#index];
    clearTimeout(this.#rest);
    this.#show(index);
    this.#align();
    this.#rested();
  }

  #turnByKey(event: KeyboardEvent): void {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    this.#turnTo(this.#index + step);
  }

  override destroy(): void {
    clearTimeout(this.#rest);
    super.destroy();
  }
}
