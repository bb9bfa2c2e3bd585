import { FloatingPanelBase } from 'Mobile/view/FloatingPanelBase';
import { text } from 'Morlan/mobile/common/Localization';
import { awaitPositions, isLocating } from 'Morlan/ux/positions';
import type { DataRecord } from 'framework/data/DataRecord';
import { followRecords } from 'framework/data/followRecords';
import { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import type { FormPanel } from 'framework/ui/FormPanel';
import { NavigationView } from 'framework/ui/NavigationView';
import { scrollInto } from 'framework/ui/scrolling';
import { appeared } from 'framework/ui/taps';
import { device } from 'platform/Device';
import { Detail } from './Detail';
import type { ItemView } from './ItemView';
import { List } from './List';
import './MainPane.css';

/** A group on the way to what shows, with the item of it that is open. */
export interface Level {
  list: List;
  item: Detail | undefined;
}

/** Leads from the list of a group to its items and to the groups in them. It ends when it is hidden. */
export class MainPane extends FloatingPanelBase {
  readonly navigationView: NavigationView;
  readonly #addButton: Button;

  /** The record of the form whose groups are filled in, if they can be. */
  constructor(record?: DataRecord) {
    const navigationView = new NavigationView({
      itemId: 'navView',
      backButton: { cls: 'm-rg-back-btn', iconCls: 'kep-icon-chevron-left', label: text('ButtonBack') },
    });
    const addButton = new Button({
      itemId: 'addBtn',
      iconCls: 'kep-icon-plus-sign',
      text: text('AddGroup'),
      ui: 'secondary',
      hidden: true,
    });
    const doneButton = new Button({ itemId: 'doneBtn', text: text('ButtonDone'), ui: 'secondary' });
    const [beside, above] = device.type === 'Phone' ? ['5%', '5%'] : [40, 80];
    super({
      cls: 'm-rg-pane',
      record,
      width: undefined,
      height: undefined,
      left: beside,
      right: beside,
      top: above,
      bottom: above,
      items: [
        navigationView,
        {
          xtype: 'container',
          itemId: 'bottomToolbar',
          cls: 'm-rg-toolbar',
          docked: 'bottom',
          items: [addButton, doneButton],
        },
      ],
    });
    this.navigationView = navigationView;
    this.#addButton = addButton;
    addButton.on('tap', () => {
      const { activeView } = this;
      if (activeView instanceof List) activeView.addRepeatingGroupItem();
    });
    doneButton.on('tap', () => this.#finish());
    navigationView.goBack = () => this.#leave(this.activeView, () => navigationView.pop());
    navigationView.on('pop', () => this.#followView());
    this.on('hide', () => this.destroy());
  }

  get activeView(): Component | undefined {
    return this.navigationView.activeItem;
  }

  /** The groups from the form's own to the one that shows. Only what can be filled in has items here. */
  get levels(): Level[] {
    const { views } = this.navigationView;
    return views.flatMap((list, index) => {
      const item = views[index + 1];
      return list instanceof List ? { list, item: item instanceof Detail ? item : undefined } : [];
    });
  }

  pushView(view: List | Detail | ItemView): void {
    this.show();
    if (view instanceof List) {
      followRecords(view.itemStore, () => this.#followView());
      // The second tap of two would delete the item that has moved up.
      view.on('deleteitem', () => appeared(this.element));
    }
    this.navigationView.push(view, view.group.title);
    this.#followView();
  }

  /** Leaves all that was opened from this list or item. */
  returnTo(view: List | Detail): void {
    while (this.activeView !== view) this.navigationView.pop();
  }

  /** The form's record is gone, with its order for instance: whatever is still entered would be lost. */
  override recordReleased(): void {
    this.destroy();
  }

  /** Ends every edit in the item that shows. */
  settle(): void {
    if (this.activeView?.isType('formpanel')) (this.activeView as FormPanel).settle();
  }

  /** What was typed last is reported while the items that are open can still be told. */
  override destroy(): void {
    this.settle();
    super.destroy();
  }

  #finish(): void {
    const item = this.levels.find((level) => level.item && isLocating(level.item))?.item;
    if (item) this.returnTo(item);
    this.#leave(item, () => (item ? this.#finish() : this.hide()));
  }

  /** Waits for a position that is being looked for in an item. Where there is none, the item stays, and says so. */
  async #leave(view: Component | undefined, leave: () => void): Promise<void> {
    if (view instanceof Detail && isLocating(view)) {
      const empty = await awaitPositions(view, () => view.isDestroyed);
      if (view.isDestroyed) return;
      if (empty) {
        scrollInto(empty.element);
        return;
      }
    }
    leave();
  }

  /** Items can be added to a list that shows, unless the group has its number. */
  #followView(): void {
    const { activeView } = this;
    const list = activeView instanceof List && activeView.isOpenEnded ? activeView : undefined;
    this.#addButton.hidden = !list;
    this.#addButton.disabled = !!list?.isFull;
  }
}
