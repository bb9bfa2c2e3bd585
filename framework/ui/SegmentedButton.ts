import { followArrows } from './arrows';
import { Button } from './Button';
import type { Component } from './Component';
import { Container, type ContainerConfig, type ContainerEvents } from './Container';
import './SegmentedButton.css';

export interface SegmentedButtonConfig extends ContainerConfig {
  /** Several of its buttons can be pressed at a time; a tap on a pressed one releases it. */
  several?: boolean;
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    segmentedbutton: typeof SegmentedButton;
  }
}

export type SegmentedButtonEvents<Self> = ContainerEvents<Self> & {
  /** For each button that was pressed or released, by the user or the program, once all of them have changed. */
  toggle: [group: Self, button: Button, pressed: boolean];
};

/** Buttons in one frame, of which one or several are pressed. They come and go like the items of any container. */
export class SegmentedButton extends Container {
  declare readonly events: SegmentedButtonEvents<this>;
  static override readonly xtype: string = 'segmentedbutton';

  readonly #several: boolean;

  constructor(config: SegmentedButtonConfig = {}) {
    super({ layout: 'hbox', ...config });
    this.#several = config.several ?? false;
    this.element.classList.add('ui-segmented', 'ui-strip');
    this.element.role = 'group';
    followArrows(this.element);
    this.on('tap', (_, tap) => {
      const button = this.#buttons.find(({ element }) => element.contains(tap.target));
      if (!button) return;
      button.reveal();
      this.press(button, !this.#several || !button.pressed);
    });
  }

  protected override received(item: Component): void {
    super.received(item);
    if (item.parent === this) item.element.ariaPressed ??= 'false';
  }

  get #buttons(): Button[] {
    return this.items.filter((item) => item instanceof Button);
  }

  get pressedButtons(): Button[] {
    return this.#buttons.filter((button) => button.pressed);
  }
  /** Presses these buttons, given themselves or by their places, and releases all others. */
  set pressedButtons(which: (Button | number)[]) {
    const wanted = new Set(which.map((one) => (typeof one === 'number' ? this.items[one] : one)));
    const changed = this.#buttons.filter((button) => button.pressed !== wanted.has(button));
    for (const button of changed) button.pressed = wanted.has(button);
    changed.find((button) => button.pressed)?.reveal();
    for (const button of changed) this.fire('toggle', this, button, wanted.has(button));
  }

  /** Presses or releases one button. Unless several can be pressed, the one that was pressed before is released. */
  press(which: Button | number, pressed = true): void {
    const button = typeof which === 'number' ? this.items[which] : which;
    const others = pressed && !this.#several ? [] : this.pressedButtons.filter((other) => other !== button);
    this.pressedButtons = pressed ? [...others, which] : others;
  }
}
