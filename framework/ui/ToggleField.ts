import { CheckboxField, type CheckboxFieldConfig } from './CheckboxField';
import { TAP_RADIUS } from './taps';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    togglefield: typeof ToggleField;
  }
}

/** A switch, on or off: true or false. A tap turns it over, a drag sets it to the side that it goes to. */
export class ToggleField extends CheckboxField {
  static override readonly xtype: string = 'togglefield';

  /** Where the drag began, or last set the switch. */
  #grip: PointerEvent | undefined;

  constructor(config: CheckboxFieldConfig = {}) {
    super({ labelAlign: 'left', ...config });
  }

  protected override createInput(): HTMLInputElement {
    const input = super.createInput();
    input.role = 'switch';
    input.addEventListener('pointerdown', (event) => this.#grasp(event));
    input.addEventListener('pointermove', (event) => this.#drag(event));
    return input;
  }

  /** A carousel around the switch must not follow the same finger. */
  #grasp(event: PointerEvent): void {
    this.#grip = this.readOnly || this.disabled ? undefined : event;
    if (!this.#grip) return;
    event.stopPropagation();
    this.input.setPointerCapture(event.pointerId);
  }

  #drag(event: PointerEvent): void {
    if (!this.#grip || !this.input.hasPointerCapture(event.pointerId)) return;
    const x = event.clientX - this.#grip.clientX;
    const y = event.clientY - this.#grip.clientY;
    if (Math.abs(x) <= Math.max(TAP_RADIUS, Math.abs(y))) return;
    this.#grip = event;
    this.value = x > 0;
  }
}
