import { Logger } from 'Morlan/mobile/common/Logger';
import { busyMask, hideMask, type Masked, showMask } from 'framework/ui/masks';

const WORK = 'maskPane';

/**
 * Does slow work under a mask. The mask shows before the work begins, and stays until the events that the work raised
 * have been handled: each takes the delay, in milliseconds. Under somebody else's mask the work is done at once.
 */
export function maskPane(
  pane: Masked | null | undefined,
  message?: string | null,
  work?: () => unknown,
  delay = 300,
): void {
  if (!pane || (pane !== 'screen' && pane.isDestroyed)) {
    Logger.error('Utilities.maskPane invalid pane');
    return;
  }
  if (busyMask(pane)) {
    attempt(work);
    return;
  }
  showMask(pane, { work: WORK, text: message ?? '' });
  setTimeout(() => {
    attempt(work);
    setTimeout(() => hideMask(pane, WORK), delay);
  }, delay);
}

function attempt(work?: () => unknown): void {
  try {
    work?.();
  } catch (failure) {
    Logger.error(`Utilities.maskPane defer function error: ${(failure as Error).stack}`);
  }
}
