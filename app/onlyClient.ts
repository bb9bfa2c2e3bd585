/** One window at a time runs the client: they all would share its database, its queue and its session. */
const LOCK = 'client';

/** A window that is being loaded anew may hold the lock for another moment. */
const PATIENCE = 1000;

/** Carries the links of later windows to the one that runs the client. */
const links = new BroadcastChannel('client links');

/** Gives whether this window runs the client from now on. If so, no other one does until it is closed. */
export function becomeOnlyClient(): Promise<boolean> {
  return new Promise((resolve) => {
    const hold = () => {
      resolve(true);
      return new Promise(() => {});
    };
    navigator.locks.request(LOCK, { signal: AbortSignal.timeout(PATIENCE) }, hold).catch(() => resolve(false));
  });
}

/** Hands a link to the window that runs the client. */
export function handOver(link: string): void {
  links.postMessage(link);
}

export function onHandedOver(receive: (link: string) => void): void {
  links.onmessage = ({ data }) => receive(data);
}
