import { Logger } from 'Morlan/mobile/common/Logger';
import { busyMask, hideMask, type Masked, showMask } from 'framework/ui/masks';
import { logFailure } from 'platform/log';

let calls = 0;

/**
 * Does slow work under a mask. The mask shows before the work begins, and stays until the events that the work raised
 * have been handled: each takes the delay, in milliseconds. Without a delay the call masks, works and unmasks before it
 * returns, and under a mask it works at once: so several calls in a row keep their order, and calls within the work too.
 * Fulfilled when the work has ended, however it did.
 */
export function maskPane(
  pane: Masked | null | undefined,
  message?: string | null,
  work?: () => unknown,
  delay = 300,
): Promise<void> {
  if (!pane || (pane !== 'screen' && pane.isDestroyed)) {
    Logger.error('Utilities.maskPane invalid pane');
    return Promise.resolve();
  }
  if (busyMask(pane)) return finish(work);
  const name = `maskPane ${++calls}`;
  showMask(pane, { work: name, text: message ?? '' });
  if (!delay) {
    const end = finish(work);
    hideMask(pane, name);
    return end;
  }
  return new Promise((resolve) => {
    setTimeout(async () => {
      await finish(work);
      setTimeout(() => hideMask(pane, name), delay);
      resolve();
    }, delay);
  });
}

async function finish(work?: () => unknown): Promise<void> {
  try {
    await work?.();
  } catch (failure) {
    logFailure('Utilities.maskPane defer function error', failure);
  }
}
