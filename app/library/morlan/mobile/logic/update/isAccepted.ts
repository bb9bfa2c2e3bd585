import type { CommResult } from 'Morlan/mobile/comm/Queue';
import { text } from 'Morlan/mobile/common/Localization';
import { showAlert } from 'framework/ui/MessageBox';

/** Tells the user when a message can't be sent. */
export function isAccepted({ commAccepted, commMsg }: CommResult): boolean {
  if (!commAccepted) showAlert(text('ErrorHeader'), commMsg);
  return commAccepted;
}
