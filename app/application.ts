/*
 * Brings the client up: `startClient` runs once the page may start, and the rest of the code
 * serves it. Services that listen for themselves start first, then the device; the stores, the
 * link handlers and the application with its profile and controllers follow. The configuration is
 * read next, and its result tells `MobileApp` whether a link that sets the server needs the crew
 * member's consent. The main pane comes last, so nobody can sign in before that is settled.
 */
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import 'resources/styles/configured.css';
import 'resources/icons/icons.css';
import { DurableKeyValueProxy } from 'Morlan/common/data/proxy/DurableKeyValueProxy';
import { FileUtil } from 'Morlan/common/FileUtil';
import { Internationalization } from 'Morlan/common/Internationalization';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { loadLocalizedStrings } from 'Morlan/mobile/common/config/access';
import { loadExtIfURIs } from 'Morlan/mobile/common/config/loadExtIfURIs';
import { Logger } from 'Morlan/mobile/common/Logger';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Version } from 'Morlan/mobile/common/Version';
import { AndroidPermissions } from 'Morlan/mobile/logic/AndroidPermissions';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { Emergency } from 'Morlan/mobile/logic/Emergency';
import { ETC } from 'Morlan/mobile/logic/ETC';
import { ExtendedLogOnOff } from 'Morlan/mobile/logic/ExtendedLogOnOff';
import { ExternalInterface } from 'Morlan/mobile/logic/ExternalInterface';
import { Features } from 'Morlan/mobile/logic/Features';
import { GeoCoder } from 'Morlan/mobile/logic/GeoCoder';
import { Host } from 'Morlan/mobile/logic/Host';
import { HostResponseIOManager } from 'Morlan/mobile/logic/HostResponseIOManager';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import { OfflineMap } from 'Morlan/mobile/logic/OfflineMap';
import { Position } from 'Morlan/mobile/logic/Position';
import { Step } from 'Morlan/mobile/logic/Step';
import { Supervisor } from 'Morlan/mobile/logic/Supervisor';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { TaskRefer } from 'Morlan/mobile/logic/TaskRefer';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import { TaskSuspend } from 'Morlan/mobile/logic/TaskSuspend';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { Timesheet } from 'Morlan/mobile/logic/Timesheet';
import { UserRecord } from 'Morlan/mobile/logic/UserRecord';
import { Validation } from 'Morlan/mobile/logic/Validation';
import { Logic as RepeatingGroups } from 'Morlan/ux/repeatinggroup/Logic';
import { settings } from 'data/settings';
import type { Profile } from 'framework/application/Profile';
import { setLanguage } from 'framework/language';
import { Root } from 'framework/ui/Root';
import { otherApps } from 'platform/Apps';
import { device } from 'platform/Device';
import { attempt } from 'platform/log';
import { app } from './app';
import { AuthController } from './controller/AuthController';
import { BadgeController } from './controller/BadgeController';
import { CommController } from './controller/CommController';
import { CreditsController } from './controller/CreditsController';
import { FilterByController } from './controller/FilterByController';
import { LogOffController } from './controller/LogOffController';
import { LogOnController } from './controller/LogOnController';
import { NotificationController } from './controller/NotificationController';
import { UserBusinessController } from './controller/UserBusinessController';
import { crewLanguage } from './language';
import { MobileApp } from './MobileApp';
import { onHandedOver } from './start/onlyClient';
import { getStore } from './store/getStore';
import { createStores } from './store/stores';

/** What runs from start to end of the client and listens for itself, in the order in which it starts. */
const SINGLETONS: { [name: string]: { start(): void } } = {
  Internationalization,
  Version,
  FileUtil,
  DevicePosition,
  Comm,
  Emergency,
  CompletionModel,
  TaskPersist,
  Task,
  TaskRefresh,
  GeoCoder,
  OfflineMap,
  Step,
  TaskUpdate,
  Host,
  HostResponseIOManager,
  TaskRefer,
  TaskSuspend,
  ETC,
  CrewAvailability,
  RepeatingGroupValidation,
  Validation,
  NotificationHandler,
  UserRecord,
  Timesheet,
  ExtendedLogOnOff,
  AndroidPermissions,
  Position,
  RepeatingGroups,
  ExternalInterface,
  Supervisor,
};

/** Phones never load the screens of tablets, nor the other way round. */
async function loadProfile(): Promise<Profile> {
  // `import()` loads just the profile that is asked for. Every type other than 'Phone' gets the
  // tablet's.
  if (device.type === 'Phone') return new (await import('./profile/Phone')).Phone();
  return new (await import('./profile/Tablet')).Tablet();
}

/** The controllers that both profiles have, in the order in which they start. */
const CONTROLLERS = [
  AuthController,
  LogOnController,
  LogOffController,
  CommController,
  UserBusinessController,
  NotificationController,
  FilterByController,
  CreditsController,
  BadgeController,
];

/** All steps of the client's start, from the loaded code to the main pane. */
export async function startClient(): Promise<void> {
  // Opens the database too, which makes the tables; each store reports for itself when they can't be had.
  const restored = DurableKeyValueProxy.restore().catch(() => {});
  setLanguage(crewLanguage);
  // String keys keep the order in which they are written, so moving an entry in `SINGLETONS`
  // changes the order of starting. Nothing is awaited here, and neither `device.start()` nor
  // `restored` is done yet: a `start()` can't count on their results.
  for (const [name, singleton] of Object.entries(SINGLETONS)) attempt(`${name}.start`, () => singleton.start());
  await device.start();
  // The restore has been running since the first line, beside the singletons and the device. Its
  // `catch` makes this wait end after a failure, too, and the start goes on.
  await restored;
  // Only Android has apps for `geo:` links.
  if (device.system !== 'Android') otherApps.directionsLink = settings.directionsLink;
  const root = new Root();
  // Has to precede `loadConfiguration` and the launch of the controllers, which fetch their stores
  // with `getStore`.
  createStores();
  otherApps.onLink((link) => MobileApp.handleOpenURL(link));
  // These links come from a second window, which `begin` keeps from running the client. Both
  // sources share the delay in `handleOpenURL`, so a link that arrives by both ways within 500 ms
  // is handled once. A link that sets the server has no effect here: only `initialize` captures
  // one.
  onHandedOver((link) => MobileApp.handleOpenURL(link));
  // Keeps the server link that `decideServerLink` takes up below; without this call that method
  // would return at once.
  MobileApp.initialize();
  // Not to be held up until all launches are over: with a supervisor sign-off outstanding,
  // `AuthController.launch` waits for the sign-in card, which can't be seen before the main pane
  // is added.
  app.start({ profile: await loadProfile(), controllers: CONTROLLERS, launch });
  const mayHaveData = await loadConfiguration();
  // May wait for the crew member's answer. The pane has to wait with it, since `AuthController`
  // looks at 'newUrl' as soon as the sign-in pane initializes.
  await MobileApp.decideServerLink(mayHaveData);
  root.add({ xtype: 'mainPane' });
}

/** The steps between the launch of the profile and that of the controllers. */
function launch(): void {
  Features.registerForStoreEvents();
  // Picks six fields, so the log line doesn't grow with whatever else `device` holds.
  const { system, type, version, model, id, shell } = device;
  Logger.info(`Device info= ${JSON.stringify({ system, type, version, model, id, shell })}`);
}

/** Gives whether the device may hold data of a server: not when it was never configured. */
async function loadConfiguration(): Promise<boolean> {
  const configuration = getStore('ConfigStore');
  const isRead = await configuration.load();
  // Runs even after a failed read, and before `decideServerLink` words its question with `text`.
  loadLocalizedStrings();
  loadExtIfURIs();
  // A failed read counts as data, so that the crew member is asked rather than losing work
  // unasked. Read with 0 entries gives false, read with 3 gives true, and not read gives true
  // whatever the count.
  return !isRead || configuration.getAllCount() > 0;
}
