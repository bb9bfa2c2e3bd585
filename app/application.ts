import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import 'resources/icons/icons.css';
import { LocalDatabase } from 'Lib/data/proxy/LocalDatabase';
import { Root } from 'framework/ui/Root';
import { device } from 'platform/Device';
import { app } from './app';
import { AuthController } from './controller/AuthController';
import { launch } from './launch';
import { MobileApp } from './MobileApp';
import { Phone } from './profile/Phone';
import { Tablet } from './profile/Tablet';
import { startSingletons } from './singletons';
import { createStores } from './store/stores';

/** The controllers that both profiles have, in the order in which they start. */
const CONTROLLERS = [AuthController];

/** Starts the client, from the reading of the launch link to the main pane. */
export async function startApplication(): Promise<void> {
  startSingletons();
  MobileApp.initialize();
  await device.start();
  await loadApplication();
}

async function loadApplication(): Promise<void> {
  // Makes the tables that stores read from; each store reports for itself when they can't be had.
  await new LocalDatabase().open().catch(() => {});
  new Root();
  createStores();
  app.start({ profiles: [new Phone(), new Tablet()], controllers: CONTROLLERS, launch });
}
