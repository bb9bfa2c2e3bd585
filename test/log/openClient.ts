import type { client } from './page/client';

type ClientWindow = Window & { client: typeof client };

const frame = document.createElement('iframe');
frame.src = '/test/log/page/';

/** Starts a client that only logs, or starts it anew. */
export async function start(): Promise<typeof client> {
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  if (frame.isConnected) frame.contentWindow!.location.reload();
  else document.body.append(frame);
  await loaded;
  return (frame.contentWindow as ClientWindow).client;
}

/** Ends the client before it notices. */
export function kill(): void {
  frame.contentWindow!.addEventListener('visibilitychange', (event) => event.stopImmediatePropagation(), true);
  frame.remove();
}
