/** One window at a time runs the client: they all would share its database, its queue and its session. */
const LOCK = 'client';

/** A window that is being loaded anew may hold the lock for another moment. */
const PATIENCE = 1000;

/** In so many milliseconds it has the lock again. */
const RESTART = 3000;

/** Carries the links of later windows to the one that runs the client. */
const links = new BroadcastChannel('client links');

/** Links that came before anybody received them. */
const waiting: string[] = [];

/** Gives whether this window runs the client from now on. If so, no other one does until it is closed. */
export async function becomeOnlyClient(): Promise<boolean> {
  // On a device that is busy for long, the time can be over before the free lock is given.
  const isOnly = (await holdLock({ signal: AbortSignal.timeout(PATIENCE) })) || (await holdLock({ ifAvailable: true }));
  if (isOnly) links.onmessage = ({ data }) => waiting.push(data);
  return isOnly;
}

/** Done when the window that runs the client is closed. One that only loads anew has its turn first. */
export async function untilClientCloses(): Promise<void> {
  do {
    await navigator.locks.request(LOCK, () => {});
    await new Promise((resolve) => setTimeout(resolve, RESTART));
  } while (!(await navigator.locks.request(LOCK, { ifAvailable: true }, (lock) => !!lock)));
}

/** Gives whether it worked. The lock is held until the window is closed. */
function holdLock(options: LockOptions): Promise<boolean> {
  return new Promise((resolve) => {
    const hold = (lock: Lock | null) => {
      resolve(!!lock);
      return lock && new Promise(() => {});
    };
    navigator.locks.request(LOCK, options, hold).catch(() => resolve(false));
  });
}

/** Hands a link to the window that runs the client. */
export function handOver(link: string): void {
  links.postMessage(link);
}

export function onHandedOver(receive: (link: string) => void): void {
  links.onmessage = ({ data }) => receive(data);
  for (const link of waiting.splice(0)) receive(link);
}
