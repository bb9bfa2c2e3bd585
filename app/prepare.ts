import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import 'resources/styles/configured.css';
import 'resources/icons/icons.css';
import { DurableKeyValueProxy } from 'Lib/data/proxy/DurableKeyValueProxy';
import { setLanguage } from 'framework/language';
import { Root } from 'framework/ui/Root';
import { device } from 'platform/Device';
import { crewLanguage } from './language';
import { startSingletons } from './singletons';
import { createStores } from './store/stores';

/** Makes what every page of the client stands on: singletons, the device, the database, the screen and the stores. */
export async function prepare(): Promise<Root> {
  setLanguage(crewLanguage);
  startSingletons();
  // Opens the database too, which makes the tables; each store reports for itself when they can't be had.
  const restored = DurableKeyValueProxy.restore().catch(() => {});
  await device.start();
  await restored;
  const root = new Root();
  createStores();
  return root;
}
