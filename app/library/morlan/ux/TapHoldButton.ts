import { Button, type ButtonConfig } from 'framework/ui/Button';
import type { ComponentEvents } from 'framework/ui/Component';
import { pressHint } from './PressHint';
import { TapHoldProgress } from './TapHoldProgress';
import './TapHoldButton.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    tapholdbutton: typeof TapHoldButton;
  }
}

export type TapHoldButtonEvents<Self> = ComponentEvents<Self> & {
  tapholdstart: [button: Self];
  /** It was held long enough, and acts when it is let go. */
  tapholdprogressend: [button: Self];
  tapholdend: [button: Self];
  tapholdcancel: [button: Self];
};

/** A button for what must not happen by accident: it has to be held for a second, and shows how much of that is over. */
export class TapHoldButton extends Button {
  declare readonly events: TapHoldButtonEvents<this>;
  static override readonly xtype: string = 'tapholdbutton';

  /** Off, it acts as soon as it is touched. */
  _tapHoldEnabled = true;
  readonly #bar = document.createElement('span');
  readonly #hold: TapHoldProgress;

  constructor(config: ButtonConfig = {}) {
    super(config);
    this.element.classList.add('m-taphold');
    this.#bar.className = 'm-taphold-progress';
    this.element.append(this.#bar);
    this.#hold = new TapHoldProgress(this.element, this);
    this.#hold.on('tapholdstart', () => {
      pressHint.show(this.element);
      this.fire('tapholdstart', this);
    });
    this.#hold.on('tapholdprogress', (step, steps) => {
      this.setProgressBadgeWidth(Math.ceil((step / steps) * 100));
      if (step < steps) return;
      pressHint.hide();
      this.fire('tapholdprogressend', this);
    });
    this.#hold.on('tapholdend', () => this.fire('tapholdend', this));
    this.#hold.on('tapholdcancel', () => {
      this.setProgressBadgeWidth(0);
      pressHint.hideLater();
      this.fire('tapholdcancel', this);
    });
  }

  /** In per cent of the button. */
  setProgressBadgeWidth(width: number): void {
    this.#bar.style.width = `${width}%`;
  }

  /** Makes it ready for another action. A hold that has begun was meant for the last one. */
  reset(): void {
    this.#hold.cancel();
    this.setProgressBadgeWidth(0);
  }
}
