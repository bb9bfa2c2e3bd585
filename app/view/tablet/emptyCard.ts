import { text } from 'Morlan/mobile/common/Localization';
import type { ContainerConfig } from 'framework/ui/Container';
import './emptyCard.css';

/** A card that says that there is nothing in it. The icon is that of the button which leads to it. */
export const emptyCard = (id: string, iconCls: string) =>
  ({
    xtype: 'container',
    id,
    cls: 'm-empty-card',
    layout: 'vbox',
    align: 'center',
    pack: 'center',
    items: [
      { xtype: 'component', cls: `ui-icon ${iconCls}` },
      { xtype: 'label', text: text('NothingToShow') },
    ],
  }) satisfies { xtype: 'container' } & ContainerConfig;
