import type { client } from './page/client';

export type ClientWindow = Window & typeof globalThis & { client: typeof client };

declare global {
  var prepareClient: (window: ClientWindow) => void;
}

export interface Opening {
  /** What its address carries. */
  query?: string;
  width?: number;
  /** Runs before anything of the client does. */
  prepare?: (window: ClientWindow) => void;
}

/** Opens another window of the client in this page: one that can be started anew, or closed at any moment. */
export async function openClient({ query = '', width = 800, prepare = () => {} }: Opening = {}) {
  const frame = document.createElement('iframe');
  globalThis.prepareClient = prepare;
  frame.src = `/test/platform/page/${query}`;
  frame.width = String(width);
  document.body.append(frame);
  await loaded(frame);
  return { frame, window: frame.contentWindow as ClientWindow, close: () => frame.remove() };
}

export function loaded(frame: HTMLIFrameElement): Promise<unknown> {
  return new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
}
