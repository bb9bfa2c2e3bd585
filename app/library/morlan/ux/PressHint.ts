import { text } from 'Morlan/mobile/common/Localization';
import { Label } from 'framework/ui/Label';
import { find } from 'framework/ui/registry';

/** How long the crew can read what went wrong with a press that was too short. */
const READING_TIME = 2000;

/** Says beside a button that it has to be held down. All buttons share it. */
export const pressHint = new (class PressHint {
  #label: Label | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** Stands above a button in the lower half of the screen, and below any other. */
  show(button: HTMLElement): void {
    clearTimeout(this.#timer);
    this.#label ??= find('#root')!.add(
      new Label({ layer: 'banner', cls: 'm-press-to-confirm', text: text('PressToConfirm'), hidden: true }),
    );
    const { top, bottom } = button.getBoundingClientRect();
    this.#label.toggleCls('m-below', top + bottom < innerHeight);
    this.#label.show();
  }

  hide(): void {
    clearTimeout(this.#timer);
    this.#label?.hide();
  }

  hideLater(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#label?.hide(), READING_TIME);
  }
})();
