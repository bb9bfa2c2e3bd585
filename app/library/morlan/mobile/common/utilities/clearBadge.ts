import { Logger } from 'Morlan/mobile/common/Logger';
import { device } from 'platform/Device';
import { push } from 'platform/Push';

/** On iOS notifications put a number on the client's icon. This takes it away and logs one line or the other. */
export async function clearBadge(cleared: string, notCleared: string): Promise<void> {
  if (device.system !== 'iOS') return;
  if (await push.setBadge(0)) Logger.info(cleared);
  else Logger.warn(notCleared);
}
