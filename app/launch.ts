import { Config } from 'Morlan/mobile/common/Config';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { Root } from 'framework/ui/Root';
import { device } from 'platform/Device';
import { MobileApp } from './MobileApp';
import { getStore } from './store/getStore';

/** The application's own launch, after the controllers have started. */
export function launch(root: Root): void {
  logUncaughtFailures();
  const { system, type, version, model, id, shell } = device;
  Logger.info(`Device info= ${JSON.stringify({ system, type, version, model, id, shell })}`);
  void showMainPane(root);
}

/** The main pane's texts come from the configuration. Where that can't be read, it shows the built-in ones. */
async function showMainPane(root: Root): Promise<void> {
  const configuration = getStore('ConfigStore');
  const isRead = await configuration.load();
  Config.loadLocalizedStrings();
  Config.loadExtIfURIs();
  await MobileApp.decideServerLink(!isRead || configuration.getAllCount() > 0);
  root.add({ xtype: 'mainPane' });
}

/** Failures that nobody caught are logged; the client carries on. */
function logUncaughtFailures(): void {
  addEventListener('error', ({ message, filename, lineno, error }) => {
    // The browser's own notice, when a size is told a frame late.
    if (!message.startsWith('ResizeObserver loop')) logUncaught(message, filename, lineno, error);
  });
  addEventListener('unhandledrejection', ({ reason }) => logUncaught(String(reason), location.href, 0, reason));
}

function logUncaught(message: string, url: string, line: number, failure: unknown): void {
  const stack = failure instanceof Error && failure.stack ? ` error stack: ${failure.stack}` : '';
  Logger.error(`Mobile unhandled onerror - message: ${message} url: ${url} line number: ${line}${stack}`);
}
