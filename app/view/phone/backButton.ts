import { text } from 'Morlan/mobile/common/Localization';
import type { ButtonConfig } from 'framework/ui/Button';
import type { ItemConfig } from 'framework/ui/factory';

/** Leads back from a screen. One that has slid up has another icon. */
export const backButton = (config: ButtonConfig): ItemConfig => ({
  xtype: 'button',
  docked: 'left',
  iconCls: 'kep-icon-chevron-left',
  label: text('ButtonBack'),
  ...config,
});
