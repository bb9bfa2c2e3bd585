import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { vi } from 'vitest';

export const SERVER = 'http://server:80';

const realTimeout = globalThis.setTimeout;

/** What reads, stores and answers takes some real time too. */
export async function stored(): Promise<void> {
  await new Promise((resolve) => realTimeout(resolve, 5));
  await Promise.all([getStore('MessageLoStore').sync(), getStore('MessageHiStore').sync()]);
}

/** Lets so much time pass, and whatever is due in it happen. */
export async function pass(time = 25): Promise<void> {
  await stored();
  await vi.advanceTimersByTimeAsync(time);
  await stored();
}

/** Nothing waits, and time stands still from now on. */
export async function beginAnew(): Promise<void> {
  // Anew, the clock would go back.
  if (!vi.isFakeTimers()) vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  setHostUrl('server', '80', 'http');
  Comm.saveAuthentication({ 'Content-Type': 'application/json', Authorization: 'Basic secret' });
  Comm.setNetworkConnectivity(true);
  const release = Comm.holdQueue();
  await Promise.all([getStore('MessageLoStore'), getStore('MessageHiStore')].map((store) => store.clearAllData('')));
  await stored();
  release();
  localStorage.clear();
}
