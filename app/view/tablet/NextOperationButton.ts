import { text } from 'Morlan/mobile/common/Localization';
import type { Operation } from 'Morlan/mobile/common/workflow/stateTables';
import { Button } from 'framework/ui/Button';

declare module 'framework/ui/ids' {
  interface Ids {
    btnnextoperation: NextOperationButton;
  }
}

const TEXTS: Record<Operation, string> = {
  select: '',
  acknowledgement: 'ButtonACK',
  enroute: 'Enroute',
  resume: 'ButtonResume',
  onsite: 'OnSite',
  complete: 'ButtonComplete',
};

/** The one button that leads an order from step to step, and says which one is next. */
export class NextOperationButton extends Button {
  #action: Operation = 'select';

  constructor() {
    super({ id: 'btnnextoperation', cls: 'm-taskspane-nextop-btn', ui: 'hero', hidden: true });
  }

  /** What a tap does. */
  get action(): Operation {
    return this.#action;
  }
  set action(action: Operation) {
    this.#action = action;
    this.text = text(TEXTS[action]);
  }
}
