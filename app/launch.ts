import { loadExtIfURIs, loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { Logger } from 'Morlan/mobile/common/Logger';
import { Features } from 'Morlan/mobile/logic/Features';
import type { Root } from 'framework/ui/Root';
import { device } from 'platform/Device';
import { MobileApp } from './MobileApp';
import { getStore } from './store/getStore';

/** The application's own launch, after the controllers have started. */
export function launch(): void {
  Features.registerForStoreEvents();
  const { system, type, version, model, id, shell } = device;
  Logger.info(`Device info= ${JSON.stringify({ system, type, version, model, id, shell })}`);
}

/** The main pane's texts come from the configuration. Where that can't be read, it shows the built-in ones. */
export async function showMainPane(root: Root): Promise<void> {
  const configuration = getStore('ConfigStore');
  const isRead = await configuration.load();
  loadLocalizedStrings();
  loadExtIfURIs();
  await MobileApp.decideServerLink(!isRead || configuration.getAllCount() > 0);
  root.add({ xtype: 'mainPane' });
}
