import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import type { RepeatingGroup } from 'Morlan/mobile/common/config/ConfigValues';
import { templateOf } from 'Morlan/ux/configured/templates';
import type { DataRecord } from 'framework/data/DataRecord';
import { Container, type ContainerEvents } from 'framework/ui/Container';

export interface ItemViewConfig {
  group: RepeatingGroup;
  record: DataRecord;
}

export type ItemViewEvents<Self> = ContainerEvents<Self> & {
  /** The items of a group in this item are to be shown. */
  opengroup: [view: Self, name: string, items: unknown];
};

/** One item of a repeating group, to be read. */
export class ItemView extends Container {
  declare readonly events: ItemViewEvents<this>;
  static override readonly xtype: string = 'rgitemview';

  readonly group: RepeatingGroup;

  constructor({ group, record }: ItemViewConfig) {
    super({ cls: 'm-rg-detail', scrollable: 'vertical', template: templateOf(group.detail as string), record });
    this.group = group;
    this.on('tap', (_, { target }) => {
      const element = target.closest('.md-rg');
      if (!element) return;
      // Ids are paths in the item. Groups in other groups can have the same one, and so a name besides.
      const items = ModelUtilities.jsonGet(this.record!.data, element.id);
      this.fire('opengroup', this, element.getAttribute('name') ?? element.id, items);
    });
  }
}
