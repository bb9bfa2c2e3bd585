import { text } from 'Morlan/mobile/common/Localization';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import type { Button } from 'framework/ui/Button';
import type { ContainerEvents } from 'framework/ui/Container';
import type { List } from 'framework/ui/List';
import { html } from 'framework/ui/markup';
import { Panel } from 'framework/ui/Panel';
import './ActionsMenu.css';

declare module 'framework/ui/ids' {
  interface Ids {
    actionsmenu: ActionsMenu;
    actionlist: List;
  }
}

/** What can be done with an order besides the next step of its work, by the keys of their texts. */
const ACTIONS = {
  reject: 'Reject',
  suspend: 'Suspend',
  etc: 'ETC',
  steps: 'Steps',
  workhistory: 'WorkHistory',
} as const;

export type ActionItemId = keyof typeof ACTIONS;

export type ActionsMenuEvents<Self> = ContainerEvents<Self> & {
  /** An action was chosen. The menu has hidden. */
  choose: [itemId: ActionItemId, menu: Self];
};

/** Offers what can be done with the selected order. Whoever opens it says by `showItems` what that is. */
export class ActionsMenu extends Panel {
  declare readonly events: ActionsMenuEvents<this>;

  readonly #store = new Store<{ itemId: ActionItemId; text: string }>({
    storeId: 'actionsmenustore',
    type: new RecordType({
      name: 'actionsmenustore',
      idField: 'itemId',
      fields: [{ name: 'itemId' }, { name: 'text' }],
    }),
  });
  #button: Button | undefined;

  constructor() {
    super({
      id: 'actionsmenu',
      cls: 'tov-actions-menu',
      width: 246,
      layout: 'fit',
      modal: true,
      hideOnMaskTap: true,
      items: [{ xtype: 'list', id: 'actionlist', selectable: false, rowTemplate: (row) => html`${row.text}` }],
    });
    this.element.ariaLabel = text('ButtonActions');
    const rows = Object.entries(ACTIONS) as [ActionItemId, string][];
    this.#store.add(rows.map(([itemId, key]) => ({ itemId, text: text(key) })));
    const list = this.down('#actionlist')!;
    list.store = this.#store;
    list.on('itemtap', (_, index) => {
      const { itemId } = this.#store.getAt(index)!.data;
      this.hide();
      this.fire('choose', itemId, this);
    });
    this.on('hide', () => {
      if (this.#button) this.#button.pressed = false;
    });
  }

  showItems(shown: { [A in ActionItemId]: boolean }): void {
    this.#store.filters = [({ data }) => shown[data.itemId]];
  }

  /** Opens above a button, which looks pressed for as long. */
  showBy(button: Button): void {
    this.#button = button;
    button.pressed = true;
    this.showBeside(button, 'bottom right', 'top right');
  }
}
