import { text } from 'Morlan/mobile/common/Localization';
import type { Button } from 'framework/ui/Button';
import type { ItemConfig } from 'framework/ui/factory';

declare module 'framework/ui/ids' {
  interface Ids {
    attachmentSlideDown: Button;
  }
}

/** Leads back from the documents or the photos. */
export const slideDownButton = (): ItemConfig => ({
  xtype: 'button',
  itemId: 'attachmentSlideDown',
  docked: 'left',
  iconCls: 'kep-icon-down_chevron',
  label: text('ButtonBack'),
});
