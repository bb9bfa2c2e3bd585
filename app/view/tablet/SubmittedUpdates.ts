/*
 * Shows one submittedUpdateItem for each record and marks the one whose form is open. The name of
 * that form is kept in the list, not in the items, so it outlives them; #mark compares it with
 * every item whenever it is set or an item is added.
 */
import { text } from 'Morlan/mobile/common/Localization';
import { RecordView, type RecordViewConfig } from 'framework/ui/RecordView';
import type { SubmittedUpdateItem } from './SubmittedUpdateItem';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    submittedUpdates: typeof SubmittedUpdates;
  }
}

/** The checklist of the forms that the work asks for. */
export class SubmittedUpdates extends RecordView {
  static override readonly xtype: string = 'submittedUpdates';

  #selectedForm: string | undefined;

  constructor(config: Omit<RecordViewConfig, 'item'> = {}) {
    super({
      ...config,
      scrollable: 'vertical',
      item: { xtype: 'submittedUpdateItem', itemId: 'submitupdateitem' },
      emptyText: text('NothingToShow'),
    });
    // An item added after the selection was made starts unmarked, so the marks are set again.
    this.on('add', () => this.#mark());
  }

  /** The form that is open, by its name: titles can repeat. */
  get selectedForm(): string | undefined {
    return this.#selectedForm;
  }
  /**
   * Undefined clears the mark from items whose records have a form name.
   */
  set selectedForm(formName: string | undefined) {
    this.#selectedForm = formName;
    this.#mark();
  }

  #mark(): void {
    for (const item of this.items as readonly SubmittedUpdateItem[]) {
      item.selected = item.record?.data.FormName === this.#selectedForm;
    }
  }
}
