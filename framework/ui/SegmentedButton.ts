import { followArrows } from './arrows';
import { Button } from './Button';
import type { Component } from './Component';
import { Container, type ContainerConfig, type ContainerEvents } from './Container';
import './SegmentedButton.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    segmentedbutton: typeof SegmentedButton;
  }
}

export type SegmentedButtonEvents<Self> = ContainerEvents<Self> & {
  /** For each button that was pressed or released, by the user or the program, once both have changed. */
  toggle: [group: Self, button: Button, pressed: boolean];
};

/** Buttons in one frame, of which one is pressed. They come and go like the items of any container. */
export class SegmentedButton extends Container {
  declare readonly events: SegmentedButtonEvents<this>;
  static override readonly xtype: string = 'segmentedbutton';

  constructor(config: ContainerConfig = {}) {
    super({ layout: 'hbox', ...config });
    this.element.classList.add('ui-segmented', 'ui-strip');
    this.element.role = 'group';
    followArrows(this.element);
    this.on('tap', (_, tap) => {
      const button = this.#buttons.find(({ element }) => element.contains(tap.target));
      if (!button) return;
      button.reveal();
      this.press(button);
    });
  }

  protected override received(item: Component): void {
    super.received(item);
    if (item.parent === this) item.element.ariaPressed ??= 'false';
  }

  get #buttons(): Button[] {
    return this.items.filter((item) => item instanceof Button);
  }

  /** Presses a button, given itself or by its place, and releases the one that was pressed. */
  press(which: Button | number): void {
    const wanted = typeof which === 'number' ? this.items[which] : which;
    const changed = this.#buttons.filter((button) => button.pressed !== (button === wanted));
    for (const button of changed) button.pressed = button === wanted;
    changed.find((button) => button.pressed)?.reveal();
    for (const button of changed) this.fire('toggle', this, button, button === wanted);
  }
}
