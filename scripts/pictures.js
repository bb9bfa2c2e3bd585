import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import {
  chooseInUserMenu,
  chooseRow,
  DEVICES,
  doubleText,
  findOpenOrders,
  launchChromium,
  openAbout,
  openForm,
  openHistory,
  openOrder,
  openSteps,
  SURPRISE,
  signIn,
  signOut,
  swipe,
  takePhoto,
  tap,
  turnTo,
  unmasked,
  work,
} from './browser.js';
import { askDesk } from './desk.js';
import { serve, serveSources } from './serve.js';
import { ROOT } from './setup.js';

/** @typedef {import('playwright').Page} Page */

/** @param {Page} page @param {string} address */
async function start(page, address) {
  await page.goto(address);
  await page.locator('#tovFrame').waitFor({ state: 'hidden' });
}

const EMERGENCY = 'Make fallen line safe';

/** @param {Page} page @param {string} order A text of its row. @param {string[]} steps */
async function workOn(page, order, ...steps) {
  await signIn(page, client.address);
  await openOrder(page, order);
  await work(page, ...steps);
}

/** Leaves the list of forms with one that was sent. @param {Page} page */
async function sendForm(page) {
  await workOn(page, 'Check low voltage', 'En route', 'On site');
  await openForm(page, 'Safety on site');
  await page.getByRole('switch', { name: 'Site secured' }).tap();
  await tap(page, 'Send');
  await page.getByText('Handed in: ').waitFor();
}

/** @param {Page} page */
async function openPoleCheck(page) {
  await workOn(page, 'Clear tree from line', 'En route', 'On site');
  await openForm(page, 'Pole check');
}

/** Shows the poles of an inspection that are to be looked at, with the details of the first one. @param {Page} page */
async function inspect(page) {
  await workOn(page, 'Inspect poles', 'En route', 'On site');
  await tap(page, 'To do');
  await page.locator('#slideoutdetails [data-item-id=slideoutdetailbar]').tap();
  await page.waitForTimeout(SURPRISE);
}

/** Reviews a pole on the map, and shows the next one. @param {Page} page */
async function inspectOnMap(page) {
  await workOn(page, 'Inspect poles', 'En route', 'On site');
  await tap(page, 'To do');
  await page.getByRole('button', { name: 'Show on the map' }).first().tap();
  await page.waitForTimeout(SURPRISE);
  await page.locator('.leaflet-popup').getByRole('button', { name: 'Good' }).tap();
  await page.locator('.leaflet-popup').waitFor();
  await page.waitForTimeout(SURPRISE);
}

/** @param {Page} page @param {string} [notes] What is wrong with the pole. */
async function findIssue(page, notes) {
  await inspect(page);
  await page.locator('#slideoutdetails').getByRole('button', { name: 'Issue' }).tap();
  await page.waitForTimeout(SURPRISE);
  if (!notes) return;
  await page.getByRole('textbox', { name: 'Notes' }).fill(notes);
  await tap(page, 'Save');
  await unmasked(page);
  await tap(page, 'Issues');
}

/** @param {Page} page */
async function openGroup(page) {
  await openPoleCheck(page);
  await turnTo(page, '3');
  await tap(page, 'Crossarms');
  await tap(page, 'Add');
}

/** @param {Page} page */
async function openItem(page) {
  await openGroup(page);
  await page.getByText('Tap to fill in').tap();
  await page.getByLabel('Height above ground (m)').waitFor();
}

/** @param {Page} page */
async function openMenu(page) {
  await signIn(page, client.address);
  await page.getByRole('button', { name: 'Menu' }).tap();
  await page.waitForTimeout(SURPRISE);
}

/** Takes the row of the main menu that only crews in trouble need. @param {Page} page */
async function raiseEmergency(page) {
  await signIn(page, client.address);
  await chooseRow(page, 'Emergency');
  await page.locator('#btncancelemergency').waitFor();
}

/** @param {Page} page */
async function goUnavailable(page) {
  await signIn(page, client.address);
  await chooseRow(page, /^(Una|A)vailable$/);
  await page.getByRole('button', { name: 'Submit', disabled: false }).waitFor();
}

/** @param {Page} page */
async function openServer(page) {
  await start(page, client.link);
  await page.locator('#kep-signin-server-info').click();
  await page.locator('#serverinfoeditbtn').waitFor();
}

/** @param {Page} page @param {string} user */
async function trySignIn(page, user) {
  await start(page, client.link);
  await page.locator('#loginid input').fill(user);
  await page.locator('#password input').fill(user);
  await page.locator('#btnlogin').click();
}

/** @param {Page} page */
async function openPreferences(page) {
  await signIn(page, client.address);
  await chooseInUserMenu(page, 'Preferences');
}

/** @param {Page} page @param {string} row */
async function openScreen(page, row) {
  await signIn(page, client.address);
  await chooseRow(page, row);
  await page.locator('#maintoolbartitle', { hasText: row }).waitFor();
}

/** @param {Page} page @param {string} [row] What the menu offers for an order besides its next step. */
async function openActions(page, row) {
  await workOn(page, '4170001');
  await tap(page, 'Actions');
  if (!row) return;
  await page.locator('#actionlist').getByText(row, { exact: true }).tap();
  await page.getByRole('button', { name: 'Submit', disabled: false }).waitFor();
}

/** Only one of the forms is on the device then. @param {Page} page */
async function readHistory(page) {
  await workOn(page, 'Replace service fuse');
  await openHistory(page);
  await page.getByRole('row', { name: 'Tom Okafor' }).tap();
  await page.getByText('A generator supplies').waitFor();
}

/** Fetches all documents of an order, of which the server has lost one. @param {Page} page */
async function fetchDocuments(page) {
  await workOn(page, 'Repair remote control');
  if (!(await page.locator('#orderAttachmentsButton').isVisible())) await tap(page, 'Details');
  await tap(page, 'Attachments');
  await page.getByRole('button', { name: 'Download All' }).tap();
  await page.getByRole('alertdialog').waitFor();
  await page.waitForTimeout(SURPRISE);
  await tap(page, 'OK');
}

/** @param {Page} page */
async function takePhotos(page) {
  await workOn(page, 'Check low voltage', 'En route', 'On site');
  await openForm(page, 'Safety on site');
  for (let taken = 0; taken < 4; taken++) await takePhoto(page);
  await tap(page, 'Photos');
}

/** Shows the second order on the map of all. @param {Page} page */
async function openMap(page) {
  await signIn(page, client.address);
  await tap(page, 'Map');
  await swipe(page, page.locator('#ordersMapSummary'), 'left');
}

/** Looks for orders to take, and taps one of the buttons in the first row. @param {Page} page @param {string} [button] */
async function findWork(page, button) {
  await signIn(page, client.address);
  await findOpenOrders(page);
  if (!button) return;
  await page.locator('#selfDispatchList').getByRole('button', { name: button }).first().tap();
  await page.locator('#btnContainer, #righttaskdetailspane').filter({ visible: true }).waitFor();
  await page.waitForTimeout(SURPRISE);
}

/** @param {Page} page */
async function waitForStep(page) {
  await workOn(page, 'Switching: Replace cable');
  await tap(page, 'Details');
}

/** Shows where the steps of a switching order are. @param {Page} page */
async function findSteps(page) {
  await workOn(page, 'Switching: Replace cable');
  await page.locator('.leaflet-popup').waitFor();
  await page.locator('.leaflet-tile:not(.leaflet-tile-loaded)').first().waitFor({ state: 'detached' });
}

/** Shows the timesheet whose entries overlap, after an edit has shown that. @param {Page} page */
async function editTimesheet(page) {
  await openScreen(page, 'Timesheet');
  await page.locator('#timesheetentrylist').getByText('MEETING').waitFor();
  await unmasked(page);
  await tap(page, 'Next');
  await page.locator('#timesheetentrylist').getByText('MEETING').tap();
  await unmasked(page);
  await page.getByRole('textbox', { name: 'Notes' }).fill('Safety briefing');
  await page.getByRole('textbox', { name: 'Order' }).tap();
  await page.locator('.tov-ts-grid-val-error').first().waitFor();
}

/** Comes back from an order, and is asked about the time that it took. @param {Page} page */
async function endEntries(page) {
  await ask('PUT', 'users/crew1', { TimesheetOption: 2 });
  await workOn(page, 'Check low voltage', 'En route', 'On site');
  await ask('POST', 'notify', { user: 'crew1', Type: 'ORDER', CorrelationKey: '4170002', Action: 'STD' });
  const entry = page.locator('#inlinetimesheetentrylist').getByText('JOB');
  await entry.waitFor();
  await page.waitForTimeout(SURPRISE);
  await entry.tap();
  await unmasked(page);
}

/** @param {string} method @param {string} path @param {object} body */
const ask = (method, path, body) => askDesk(client.address, method, path, body);

/** Opens a request about the selected order. @param {Page} page */
async function askHost(page) {
  await workOn(page, 'Check low voltage');
  await chooseRow(page, 'Back office');
  await page.locator('#hostrequestlist').getByText('Follow-up work').tap();
  await unmasked(page);
}

/**
 * Shows the form with which a day begins, or the one with which it ends.
 *
 * @param {Page} page
 * @param {'LogOn' | 'LogOff'} form
 */
async function openSignOnForm(page, form) {
  await ask('POST', 'reset', { now: '2026-03-10T09:40:00', signOnForms: true });
  if (form === 'LogOn') {
    await trySignIn(page, 'crew1');
  } else {
    await ask('PUT', 'config/LogOn', { value: { formPanel: null } });
    await signIn(page, client.address);
    // On a phone, nobody can sign out while messages wait.
    await page.locator('#btnpendingqueuemessage .m-no-message-waits').waitFor();
    await signOut(page);
  }
  await page.getByRole('button', { name: 'Submit', disabled: false }).waitFor();
}

/** Opens the screen of the host, which has said something about an order, and something in general. @param {Page} page */
async function openHostScreen(page) {
  const HostData = { WorkRequestAnswer: { AnswerText: 'Secure all open sites before six.' } };
  const news = { user: 'crew1', FormName: 'WorkRequestAnswer', HostData };
  await ask('POST', 'hostresponses', { ...news, SubjectLine: 'The key is with the neighbour', OrderNumber: '4170002' });
  await ask('POST', 'hostresponses', { ...news, SubjectLine: 'Storm warning for tonight', IsHighPriority: true });
  await signIn(page, client.address);
  // The number of responses stands in the row, too.
  await chooseRow(page, /^Back office/);
}

/** Reads on a tablet what the host has said, or shows only what about. @param {Page} page */
async function hearHost(page, isChoosing = false) {
  await openHostScreen(page);
  await page.locator('#hostleftpaneselector').getByRole('combobox').tap();
  await page.waitForTimeout(SURPRISE);
  if (isChoosing) return;
  await page.getByRole('option', { name: 'Responses: General' }).tap();
  await page.locator('#hostresponselist').getByText('Storm warning').tap();
  await page.getByText('Secure all open sites').waitFor();
}

/** Shows on a phone what the crew can ask the host, or what that has said. @param {Page} page @param {string} tab */
async function openHost(page, tab) {
  await openHostScreen(page);
  await page.getByRole('tab', { name: 'Responses' }).filter({ hasText: '2' }).waitFor();
  await page.getByRole('tab', { name: tab }).tap();
  await page.waitForTimeout(SURPRISE);
}

/**
 * The screens of the client, each with the way there from a device that never saw it.
 *
 * @type {{ name: string, device?: keyof typeof DEVICES, open: (page: Page) => Promise<unknown> }[]}
 */
const SCREENS = [
  {
    name: 'loading',
    async open(page) {
      await page.route('**/*.js', (route) => route.abort());
      await page.goto('/');
    },
  },
  { name: 'sign-in', open: (page) => start(page, '/') },
  {
    name: 'sign-in-busy',
    async open(page) {
      await trySignIn(page, 'crew1');
      await page.locator('.ui-mask').waitFor();
    },
  },
  {
    name: 'sign-in-refused',
    async open(page) {
      await trySignIn(page, 'stranger');
      await page.getByRole('alertdialog').waitFor();
    },
  },
  {
    name: 'change-password',
    async open(page) {
      await trySignIn(page, 'crew3');
      await page.getByRole('button', { name: 'OK' }).click();
    },
  },
  { name: 'server', open: openServer },
  {
    name: 'server-edit',
    async open(page) {
      await openServer(page);
      await page.locator('#serverinfoeditbtn').click();
    },
  },
  { name: 'orders', open: (page) => signIn(page, client.address) },
  { name: 'orders-map', device: 'phone', open: openMap },
  { name: 'order', open: (page) => workOn(page, EMERGENCY) },
  { name: 'menu', open: openMenu },
  { name: 'about', open: (page) => signIn(page, client.address).then(() => openAbout(page)) },
  { name: 'unavailable', open: goUnavailable },
  { name: 'emergency', open: raiseEmergency },
  {
    name: 'emergency-locked',
    async open(page) {
      await raiseEmergency(page);
      await page.context().setOffline(true);
      await page.getByRole('button', { name: 'Unlock' }).waitFor();
    },
  },
  { name: 'actions', open: (page) => openActions(page) },
  { name: 'reject', open: (page) => openActions(page, 'Reject') },
  { name: 'suspend', open: (page) => openActions(page, 'Suspend') },
  { name: 'estimated-time', open: (page) => openActions(page, 'Time to complete') },
  {
    name: 'en-route',
    async open(page) {
      await workOn(page, EMERGENCY, 'Acknowledge', 'En route');
      // The map has just come.
      await page.waitForTimeout(SURPRISE);
    },
  },
  { name: 'on-site', open: (page) => workOn(page, EMERGENCY, 'Acknowledge', 'En route', 'On site') },
  { name: 'forms', open: sendForm },
  { name: 'activities', device: 'tablet', open: inspect },
  { name: 'activity-notes', device: 'tablet', open: (page) => findIssue(page) },
  { name: 'activity-issues', device: 'tablet', open: (page) => findIssue(page, 'Leans towards the road') },
  {
    name: 'activity-form',
    device: 'tablet',
    async open(page) {
      await findIssue(page, 'Leans towards the road');
      await page.locator('#slideoutdetails').getByRole('button', { name: 'Forms' }).tap();
      await unmasked(page);
    },
  },
  {
    name: 'activity-charts',
    device: 'tablet',
    async open(page) {
      await findIssue(page, 'Leans towards the road');
      await page.locator('#btndetails').tap();
      await page.locator('#chartcontainer').scrollIntoViewIfNeeded();
      await page.waitForTimeout(SURPRISE);
    },
  },
  { name: 'activity-map', device: 'tablet', open: inspectOnMap },
  {
    name: 'activity-map-details',
    device: 'tablet',
    async open(page) {
      await inspectOnMap(page);
      await page.locator('.leaflet-popup').getByRole('button', { name: 'Details' }).tap();
      await page.waitForTimeout(SURPRISE);
    },
  },
  {
    name: 'activity-map-filter',
    device: 'tablet',
    async open(page) {
      await inspectOnMap(page);
      await tap(page, 'Show activities');
    },
  },
  { name: 'attachments', open: fetchDocuments },
  {
    name: 'attachment',
    async open(page) {
      await fetchDocuments(page);
      const name = 'remote-control.jpg';
      await page.getByRole('row', { name }).or(page.getByRole('button', { name })).tap();
      await page.getByRole('img', { name }).waitFor();
    },
  },
  { name: 'photos', open: takePhotos },
  {
    name: 'photos-chosen',
    device: 'phone',
    async open(page) {
      await takePhotos(page);
      await tap(page, 'Select');
      await page.getByRole('button', { name: '.jpg' }).nth(1).tap();
    },
  },
  { name: 'host-request', device: 'tablet', open: askHost },
  { name: 'host-response', device: 'tablet', open: (page) => hearHost(page) },
  { name: 'host-selector', device: 'tablet', open: (page) => hearHost(page, true) },
  {
    name: 'form-validated',
    device: 'tablet',
    async open(page) {
      await workOn(page, 'Connect heat pump', 'En route', 'On site');
      await openForm(page, 'Heat pump');
      await page.getByLabel('Model').fill('HP-12');
      await page.getByLabel('Highest current (A)').fill('60');
      await tap(page, 'Validate');
      await page.getByRole('button', { name: 'Unlock' }).waitFor();
      await page.locator('#notificationpane').waitFor({ state: 'hidden' });
    },
  },
  { name: 'preferences', device: 'tablet', open: openPreferences },
  { name: 'switching-order', device: 'tablet', open: waitForStep },
  { name: 'switching-map', device: 'tablet', open: findSteps },
  { name: 'switching-steps', device: 'tablet', open: (page) => waitForStep(page).then(() => openSteps(page)) },
  { name: 'self-dispatch', device: 'tablet', open: (page) => findWork(page) },
  { name: 'self-dispatch-details', device: 'tablet', open: (page) => findWork(page, 'Details') },
  { name: 'self-dispatch-question', device: 'tablet', open: (page) => findWork(page, 'Dispatch') },
  { name: 'timesheet', device: 'tablet', open: editTimesheet },
  {
    name: 'timesheet-rejected',
    device: 'tablet',
    async open(page) {
      await openScreen(page, 'Timesheet');
      await unmasked(page);
      await tap(page, 'Timesheet Reject Notes');
    },
  },
  { name: 'timesheet-inline', device: 'tablet', open: endEntries },
  { name: 'work-history', open: (page) => workOn(page, 'Replace service fuse').then(() => openHistory(page)) },
  { name: 'work-history-form', open: readHistory },
  { name: 'log-on', open: (page) => openSignOnForm(page, 'LogOn') },
  { name: 'log-off', open: (page) => openSignOnForm(page, 'LogOff') },
  { name: 'form', open: openPoleCheck },
  { name: 'form-group', open: openGroup },
  { name: 'form-item', open: openItem },
  { name: 'host-requests', device: 'phone', open: (page) => openHost(page, 'Requests') },
  {
    name: 'host-request',
    device: 'phone',
    async open(page) {
      await openHost(page, 'Requests');
      await page.getByText('Follow-up work').tap();
      await unmasked(page);
    },
  },
  { name: 'host-responses', device: 'phone', open: (page) => openHost(page, 'Responses') },
  {
    name: 'host-response',
    device: 'phone',
    async open(page) {
      await openHost(page, 'Responses');
      await page.getByText('Storm warning').tap();
      await page.getByText('Secure all').waitFor();
    },
  },
];

/** Those that are named on the command line, otherwise all, and then the gallery besides. */
const names = process.argv.slice(2);
const isWanted = (/** @type {string} */ name) => !names.length || names.includes(name);

const folder = join(ROOT, 'pictures');
if (!names.length) rmSync(folder, { recursive: true, force: true });
mkdirSync(folder, { recursive: true });

await build({ root: ROOT, logLevel: 'warn' });
const client = await serve();
const sources = await serveSources();
const browser = await launchChromium();

const lying = { ...DEVICES.phone, viewport: { width: 844, height: 390 } };

for (const [device, settings] of Object.entries({ ...DEVICES, 'phone-lying': lying })) {
  /** @param {Page} page @param {string} name */
  const draw = (page, name) => page.screenshot({ path: join(folder, `${name}-${device}.png`), animations: 'disabled' });

  for (const { name, open } of SCREENS.filter(
    (screen) => (screen.device ?? device) === device && isWanted(screen.name),
  )) {
    // What was done for the last picture is undone.
    await ask('POST', 'reset', { now: '2026-03-10T09:40:00' });
    const page = await browser.newPage({ ...settings, baseURL: client.address });
    await open(page);
    await draw(page, name);
    if (device === 'phone') {
      await doubleText(page);
      await page.waitForTimeout(SURPRISE);
      await draw(page, `${name}-large-text`);
    }
    await page.close();
  }

  if (settings === lying || names.length) continue;
  const gallery = await browser.newPage({ ...settings, baseURL: sources.address });
  await gallery.goto('/gallery.html');
  for (const section of await gallery.locator('.gallery-sections [id^=show]').all()) {
    await section.tap();
    const page = gallery.locator(`#${(await section.getAttribute('id'))?.replace('show', 'page')}`);
    const { width, height } = settings.viewport;
    const hidden = await page.evaluate((it) => it.scrollHeight - it.clientHeight);
    await gallery.setViewportSize({ width, height: height + hidden });
    await draw(gallery, `gallery-${(await section.innerText()).toLowerCase()}`);
    await gallery.setViewportSize({ width, height });
  }
  await gallery.goto('/gallery.html#groups');
  await gallery.getByRole('button', { name: 'Fill in the poles' }).click();
  await gallery.locator('.m-rg-list .ui-list-arrow').nth(1).click();
  await draw(gallery, 'gallery-group');
  await gallery.getByText('E-2041').click();
  await draw(gallery, 'gallery-group-item');
  await gallery.getByRole('button', { name: 'Done' }).click();
  await gallery.goto('/gallery.html#inputs');
  await gallery.getByRole('combobox', { name: 'Finished at' }).tap();
  const slide = (/** @type {Element} */ it) => Promise.all(it.getAnimations().map(({ finished }) => finished));
  await gallery.locator('.m-datetimepicker').evaluate(slide);
  await draw(gallery, 'gallery-wheels');
  await gallery.close();
}

await browser.close();
await Promise.all([client.close(), sources.close()]);
console.log(`The pictures are in ${folder}`);
