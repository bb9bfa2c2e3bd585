import { apps } from 'platform/Apps';
import { app } from './app';
import { AuthController } from './controller/AuthController';
import { CommController } from './controller/CommController';
import { TaskController } from './controller/TaskController';
import { launch, showMainPane } from './launch';
import { MobileApp } from './MobileApp';
import { onHandedOver } from './onlyClient';
import { prepare } from './prepare';
import { Phone } from './profile/Phone';
import { Tablet } from './profile/Tablet';

/** The controllers that both profiles have, in the order in which they start. */
const CONTROLLERS = [AuthController, CommController, TaskController];

/** Starts the client, from the reading of the launch link to the main pane. */
export async function startApplication(): Promise<void> {
  MobileApp.initialize();
  apps.onLink((link) => MobileApp.handleOpenURL(link));
  onHandedOver((link) => MobileApp.handleOpenURL(link));
  const root = await prepare();
  app.start({ profiles: [new Phone(), new Tablet()], controllers: CONTROLLERS, launch });
  await showMainPane(root);
}
