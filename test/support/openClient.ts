import type { client as listing } from '../list/page/client';
import type { client as logging } from '../log/page/client';
import type { client as mirroring } from '../mirror/page/client';
import type { client as following } from '../notices/page/client';
import type { client as working } from '../orders/page/client';
import type { client as platform } from '../platform/page/client';
import type { client as reporting } from '../updates/page/client';
import { nameOffice } from './setup';

/** What each page of the tests has of the client. */
interface Clients {
  list: typeof listing;
  log: typeof logging;
  mirror: typeof mirroring;
  orders: typeof working;
  notices: typeof following;
  platform: typeof platform;
  updates: typeof reporting;
}

type ClientWindow<Name extends keyof Clients> = Window & typeof globalThis & { client: Clients[Name] };

declare global {
  var prepareClient: (window: any) => void;
}

interface Opening<Name extends keyof Clients> {
  /** What its address carries. */
  query?: string;
  width?: number;
  /** Runs before anything of the client does, where the page lets it. */
  prepare?: (window: ClientWindow<Name>) => void;
}

/** Opens another window of the client in this page: one that can be started anew, or closed at any moment. */
export async function openClient<Name extends keyof Clients>(
  name: Name,
  { query = '', width = 800, prepare = () => {} }: Opening<Name> = {},
) {
  const frame = document.createElement('iframe');
  const loaded = () => new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  globalThis.prepareClient = (window) => {
    // The test server rewrites `import()` so that it asks this object of the page.
    window.__vitest_browser_runner__ = { wrapDynamicImport: (load: () => unknown) => load() };
    nameOffice(window);
    prepare(window);
  };
  frame.src = `/test/${name}/page/${query}`;
  frame.width = String(width);
  document.body.append(frame);
  await loaded();
  const window = frame.contentWindow as ClientWindow<Name>;
  return {
    frame,
    window,
    /** Fulfilled when the window has another client. */
    async restart(leave: () => void = () => window.location.reload()): Promise<void> {
      const again = loaded();
      leave();
      await again;
    },
    close: () => frame.remove(),
  };
}
