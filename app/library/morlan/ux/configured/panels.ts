import { text } from 'Morlan/mobile/common/Localization';
import type { Item, ItemConfig } from 'framework/ui/factory';
import type { Markup } from 'framework/ui/markup';

const centred = (item: ItemConfig): ItemConfig => ({
  xtype: 'panel',
  layout: 'vbox',
  align: 'center',
  pack: 'center',
  padding: 16,
  items: [item],
});

/** The panel that an input form of the configuration stands in, or that says that there is no such form. */
export function generateUpdateFormPanelConfig(formPanel?: Item | Item[] | null): ItemConfig {
  if (formPanel) return { xtype: 'panel', layout: 'fit', items: [formPanel].flat() };
  return { ...centred({ xtype: 'label', width: '50%', text: text('NoConfigGuideMsg') }), height: '100%' };
}

/** Stands in for the pages of a detail form where only a message can be shown. */
export function genDetailPanelConfigWithMsg(text: string | Markup, itemId?: string): { details: ItemConfig[] } {
  return { details: [centred({ xtype: 'label', itemId, text })] };
}
