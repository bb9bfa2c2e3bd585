import { backButton } from 'Mobile/view/phone/backButton';
import type { Button } from 'framework/ui/Button';

declare module 'framework/ui/ids' {
  interface Ids {
    attachmentSlideDown: Button;
  }
}

/** Leads back from the documents or the photos. */
export const slideDownButton = () => backButton({ itemId: 'attachmentSlideDown', iconCls: 'kep-icon-down_chevron' });
