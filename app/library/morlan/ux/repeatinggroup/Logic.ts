import type { GroupItem } from 'Morlan/common/model/GroupItem';
import type { FieldName, RulePath } from 'Morlan/common/validation/fieldNames';
import { Navigator } from 'Morlan/common/validation/Navigator';
import type { RepeatingGroup } from 'Morlan/mobile/common/config/ConfigValues';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { DataRecord } from 'framework/data/DataRecord';
import { Observable } from 'framework/events/Observable';
import type { Container } from 'framework/ui/Container';
import { find } from 'framework/ui/registry';
import { wire } from 'framework/ui/wiring';
import { Detail } from './Detail';
import { ItemView } from './ItemView';
import { List } from './List';
import { MainPane } from './MainPane';

/**
 * Shows the items of a form's groups, the forms of these items, and the groups in them. What is edited there are
 * copies: whoever keeps the form's record hears of each change and writes it there. Paths have no indexes; `levels` of
 * the pane tells which items are open.
 */
export const Logic = new (class Logic extends Observable {
  declare readonly events: {
    /** A field of the item that is open has another value, written as messages carry it. */
    fieldchange: [path: RulePath, value: unknown, form: InputForm];
    /** A list has got an item, its last one. */
    additem: [path: RulePath, index: number, form: InputForm, groupId: string];
    /** A list has lost the item that stood there. */
    deleteitem: [path: RulePath, index: number, form: InputForm];
    /** Another list or item shows. There is no form where nothing can be filled in. */
    activeViewChanged: [form: InputForm | undefined];
  };

  repeatingGroupPane: MainPane | undefined;
  #groups: readonly RepeatingGroup[] = [];
  #form: InputForm | undefined;

  /** Opens the groups of every form that is filled in. */
  start(): void {
    wire('inputform', 'opengroup', (form: InputForm, name: FieldName, path: RulePath) => {
      this.showRepeatingGroupPane(form.repeatingGroup, form, form.parent as Container);
      this.showRepeatingGroupList(name, form.record!.get(name), false, path);
      const pane = this.repeatingGroupPane;
      pane?.once(
        'destroy',
        form.once('hide', () => pane.destroy()),
      );
    });
  }

  /**
   * Makes a pane for the groups of a form. It shows with its first list, and only where its container can be seen.
   * Without a form the groups can only be read.
   */
  showRepeatingGroupPane(
    groups: readonly RepeatingGroup[] | undefined,
    form?: InputForm,
    container: Container = find('#root')!,
  ): void {
    if (!Array.isArray(groups)) {
      Logger.error('Repeating group config is invalid');
      return;
    }
    this.repeatingGroupPane?.destroy();
    this.#groups = groups;
    this.#form = form;
    const record = form?.record;
    const pane = new MainPane(record);
    this.repeatingGroupPane = pane;
    pane.once('destroy', () => {
      this.repeatingGroupPane = undefined;
      if (record) Navigator.setCurrentPath(record, '');
    });
    for (const event of ['push', 'pop'] as const) {
      pane.navigationView.on(event, () => {
        if (record) Navigator.setCurrentPath(record, openItemsOf(pane));
        this.fire('activeViewChanged', form);
      });
    }
    container.add(pane);
  }

  /** Shows the items of a group: a list, the only one, or none. */
  showRepeatingGroupList(groupId: string, data: unknown, readOnly: boolean, path?: RulePath): void {
    const pane = this.repeatingGroupPane;
    const group = this.getRepeatingGroupConfig(groupId);
    // The second tap of two isn't meant for the list that only just comes.
    if (!group || !pane || pane.activeView instanceof List) return;
    const list = new List({ group, data, path, readOnly });
    list.on('itemtap', (_, index, _row, record) => this.showRepeatingGroupDetail(groupId, record, readOnly, index));
    list.on('additem', (_, index) => this.fire('additem', path!, index, this.#form!, groupId));
    list.on('deleteitem', (_, index) => this.fire('deleteitem', path!, index, this.#form!));
    pane.pushView(list);
  }

  /** Shows one item of the list on top. */
  showRepeatingGroupDetail(groupId: string, record: DataRecord, readOnly: boolean, index: number): void {
    const pane = this.repeatingGroupPane;
    const group = this.getRepeatingGroupConfig(groupId);
    if (!group || !(pane?.activeView instanceof List)) return;
    pane.pushView(readOnly ? this.#makeItemView(group, record) : this.#makeDetail(group, record as GroupItem, index));
  }

  /** Ends every edit in the groups of this form. */
  settle(form: InputForm): void {
    if (this.#form === form) this.repeatingGroupPane?.settle();
  }

  getRepeatingGroupConfig(groupId: string): RepeatingGroup | undefined {
    const group = this.#groups.find(({ name }) => name === groupId);
    if (!group) Logger.error(`Unable to get repeating group config for: ${groupId}`);
    return group;
  }

  #makeItemView(group: RepeatingGroup, record: DataRecord): ItemView {
    const view = new ItemView({ group, record });
    view.on('opengroup', (_, name, items) => this.showRepeatingGroupList(name, items, true));
    return view;
  }

  #makeDetail(group: RepeatingGroup, record: GroupItem, index: number): Detail {
    const detail = new Detail({ group, record, index, formRecord: this.#form!.record! });
    detail.on('opengroup', (_, name, path, items) => this.showRepeatingGroupList(name, items, false, path));
    detail.on('fieldchange', (_, path, value) => this.fire('fieldchange', path, value, this.#form!));
    return detail;
  }
})();

/** From the outermost group inwards: `Parts[2].Bins[4]`. */
function openItemsOf({ levels }: MainPane): string {
  let [place, group] = ['', ''];
  for (const { list, item } of levels) {
    if (!list.path || !item) break;
    place += `${list.path.slice(group.length)}[${item.index}]`;
    group = list.path;
  }
  return place.slice(place.indexOf('.') + 1);
}
