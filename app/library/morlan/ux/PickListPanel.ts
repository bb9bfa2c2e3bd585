import { PicklistModel } from 'Morlan/common/model/PicklistModel';
import { displayOf, type PickListEntry } from 'Morlan/common/PickList';
import { text } from 'Morlan/mobile/common/Localization';
import { Store } from 'framework/data/Store';
import { Button } from 'framework/ui/Button';
import type { ContainerEvents } from 'framework/ui/Container';
import { List } from 'framework/ui/List';
import { html } from 'framework/ui/markup';
import { Panel } from 'framework/ui/Panel';
import { appeared } from 'framework/ui/taps';
import './PickListPanel.css';

export interface PickListPanelConfig {
  id?: string;
  displayField: string;
  hideClearButton?: boolean;
}

export type PickListPanelEvents<Self> = ContainerEvents<Self> & {
  /** A leaf was tapped, or nothing is to be chosen any more. The panel has hidden. */
  pick: [panel: Self, entry: PickListEntry | undefined];
};

interface Level {
  title: string;
  entries: readonly PickListEntry[];
  /** The entry that was opened. */
  opened?: number;
}

const ROW_OPENED = 'm-picklist-opened';

/** Lets the user go down a pick list, level by level, to the entry to be chosen. */
export class PickListPanel extends Panel {
  declare readonly events: PickListPanelEvents<this>;

  readonly #back: Button;
  readonly #list: List;
  readonly #displayField: string;
  /** The levels opened, the one that shows at the end. */
  #levels: Level[] = [];

  constructor({ id, displayField, hideClearButton }: PickListPanelConfig) {
    const back = new Button({ itemId: 'backButton', cls: 'm-picklist-back-button', docked: 'top', ui: 'plain' });
    const list = new List({
      itemId: 'picklistList',
      cls: 'm-picklist-list',
      selectable: false,
      rowTemplate: (entry) =>
        html`<span class="picklist-field">${displayOf(entry, displayField)}</span>${!entry.leaf && html`<span class="picklist-arrow"></span>`}`,
    });
    const cancel = new Button({ itemId: 'cancelButton', text: text('Cancel'), ui: 'secondary' });
    const clear = new Button({ itemId: 'clearButton', text: text('Clear'), ui: 'secondary' });
    super({
      id,
      cls: 'm-picklist-panel',
      modal: true,
      hideOnMaskTap: true,
      layout: 'fit',
      items: [
        back,
        list,
        {
          xtype: 'container',
          itemId: 'bottomToolbar',
          cls: 'm-picklist-toolbar',
          docked: 'bottom',
          items: hideClearButton ? [cancel] : [cancel, clear],
        },
      ],
    });
    this.#back = back;
    this.#list = list;
    this.#displayField = displayField;
    back.on('tap', () => this.#goBack());
    list.on('itemtap', (_, index) => this.#tapped(index));
    cancel.on('tap', () => this.hide());
    clear.on('tap', () => this.#pick(undefined));
  }

  /** Shows the top level of a list, or what is offered of it. */
  open(title: string, entries: readonly PickListEntry[]): void {
    this.#levels = [{ title, entries }];
    this.#showLevel();
    this.show();
  }

  #tapped(index: number): void {
    const level = this.#levels.at(-1)!;
    const entry = level.entries[index]!;
    if (!entry.children) {
      this.#pick(entry);
      return;
    }
    level.opened = index;
    this.#levels.push({ title: displayOf(entry, this.#displayField), entries: entry.children });
    this.#showLevel();
  }

  #pick(entry: PickListEntry | undefined): void {
    this.hide();
    this.fire('pick', this, entry);
  }

  /** The entry that had been opened is in view again, and stands out for a moment. */
  #goBack(): void {
    this.#levels.pop();
    this.#showLevel();
    const { opened } = this.#levels.at(-1)!;
    this.#list.highlight(this.#list.store!.getAt(opened!)!, ROW_OPENED);
  }

  #showLevel(): void {
    const { title, entries } = this.#levels.at(-1)!;
    const isTop = this.#levels.length === 1;
    this.#back.text = title;
    this.#back.iconCls = isTop ? '' : 'kep-icon-chevron-left';
    this.#back.disabled = isTop;
    const store = new Store({ type: PicklistModel });
    store.add(entries.map(({ children, ...columns }, id) => ({ ...columns, id })));
    this.#list.store = store;
    // The second half of a double tap would choose an entry that the crew hasn't read.
    appeared(this.element);
  }
}
