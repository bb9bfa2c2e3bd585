import { chromium } from 'playwright';
import { findChromium } from './setup.js';

/** @typedef {import('playwright').Page} Page */

/** The middle of the sample utility's town. */
const inTown = { geolocation: { latitude: 54.4975, longitude: -2.5905 }, permissions: ['geolocation', 'camera'] };

/** What crews carry. */
export const DEVICES = {
  phone: { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true, ...inTown },
  tablet: { viewport: { width: 1180, height: 820 }, isMobile: true, hasTouch: true, ...inTown },
};

/** The browser has a camera, which sees a clock. */
export function launchChromium() {
  return chromium.launch({ executablePath: findChromium(), args: ['--use-fake-device-for-media-stream'] });
}

/** Waits until no part of the screen is masked. @param {Page} page */
export const unmasked = (page) => page.locator('.ui-mask').first().waitFor({ state: 'detached' });

/** Asks to be signed in, and doesn't wait for what comes of it. @param {Page} page */
export async function askToSignIn(page, user = 'crew1') {
  await page.getByPlaceholder('Username').fill(user);
  await page.getByPlaceholder('Password', { exact: true }).fill(user);
  await page.getByRole('button', { name: 'Sign in' }).tap();
}

/** Signs in at the server that the device knows. The orders are there afterwards. @param {Page} page */
export async function signInAgain(page, user = 'crew1') {
  await askToSignIn(page, user);
  await page.getByPlaceholder('Username').waitFor({ state: 'hidden' });
  await unmasked(page);
}

/**
 * Opens the client with a link that names its server, and signs a crew member in. The orders are there afterwards.
 *
 * @param {Page} page
 * @param {string} address Where the client is served.
 */
export async function signIn(page, address, user = 'crew1') {
  const { hostname, port } = new URL(address);
  await page.goto(`/?host=${hostname}&port=${port}&protocol=http`);
  await signInAgain(page, user);
}

/** What has just appeared takes no taps for so many milliseconds. */
export const SURPRISE = 450;

/** On a tablet the next step can't be taken any sooner, in milliseconds. */
const GUARD = 1100;

/**
 * Taps a button, and waits until what it has brought can be tapped. Signs and a number can stand beside its text.
 *
 * @param {Page} page
 * @param {string} text
 */
export async function tap(page, text) {
  const name = new RegExp(`^(.+, )?${text.replaceAll(/\W/g, '\\$&')}( \\d+)?$`);
  await page.getByRole('button', { name }).tap();
  await page.waitForTimeout(SURPRISE);
}

/** Turns to a page of the form that is open. @param {Page} page @param {string} number */
export async function turnTo(page, number) {
  await page
    .locator('.ui-dots:visible')
    .getByRole('button', { name: `Page ${number} of` })
    .tap();
  await page.waitForTimeout(SURPRISE);
}

/**
 * Playwright's own session with the page, for which it has no public name. With a second one, pages forget that they are
 * offline.
 *
 * @param {Page} page
 * @returns {import('playwright').CDPSession}
 */
const sessionOf = (page) => /** @type {any} */ (page)._connection.toImpl(page).touchscreen._raw._client;

/** Doubles the text as a user does in the settings of the browser. @param {Page} page */
export const doubleText = (page) =>
  sessionOf(page).send('Page.setFontSizes', { fontSizes: { standard: 32, fixed: 26 } });

/**
 * Opens a menu by its button, and chooses a row.
 *
 * @param {Page} page
 * @param {string} button
 * @param {string | RegExp} row
 */
async function chooseIn(page, button, row) {
  await page.locator(button).filter({ visible: true }).tap();
  await page.waitForTimeout(SURPRISE);
  await page.locator('#menu').getByText(row, { exact: true }).filter({ visible: true }).tap();
  await page.waitForTimeout(SURPRISE);
}

/** Chooses a row of the main menu. @param {Page} page @param {string | RegExp} row */
export const chooseRow = (page, row) => chooseIn(page, '#mainMenu, #btnmainmenu', row);

/** Chooses a row of the menu that is about the session and the client. @param {Page} page @param {string | RegExp} row */
export const chooseInUserMenu = (page, row) => chooseIn(page, '#mainMenu, #btnusermenu', row);

/** Shows what the client contains. @param {Page} page */
export async function openAbout(page) {
  await chooseInUserMenu(page, 'About');
  await page.locator('#creditsPanel section').first().waitFor();
}

/** Asks to sign out where the deployment has a form for that, and waits for the form. @param {Page} page */
export async function signOut(page) {
  await chooseInUserMenu(page, /^sign out$/i);
  if (await page.getByRole('alertdialog').isVisible()) await tap(page, 'Yes');
  await page.getByRole('button', { name: 'Submit', disabled: false }).waitFor();
  await page.waitForTimeout(SURPRISE);
}

/** @param {Page} page @param {import('playwright').Locator} button */
async function hold(page, button) {
  const progress = button.locator('.m-taphold-progress');
  if (!(await progress.count())) return button.click({ delay: GUARD });
  await button.tap({ trial: true });
  const middle = await button.evaluate((element) => {
    const { x, y, width, height } = element.getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  });
  const session = sessionOf(page);
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [middle] });
  // A busy machine counts slowly.
  await progress.and(page.locator('[style*="100%"]')).waitFor({ state: 'attached' });
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/**
 * Draws a finger over something from one side to the other.
 *
 * @param {Page} page
 * @param {import('playwright').Locator} place
 * @param {'left' | 'right'} direction
 */
export async function swipe(page, place, direction) {
  const { x, y, width, height } = await place.evaluate((element) => element.getBoundingClientRect().toJSON());
  const session = sessionOf(page);
  for (const share of [0.1, 0.3, 0.5, 0.7, 0.9]) {
    const finger = { x: x + width * (direction === 'left' ? 1 - share : share), y: y + height / 2 };
    const type = share === 0.1 ? 'touchStart' : 'touchMove';
    await session.send('Input.dispatchTouchEvent', { type, touchPoints: [finger] });
  }
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await page.waitForTimeout(SURPRISE);
}

/** Searches the whole town for orders that nobody has yet. @param {Page} page */
export async function findOpenOrders(page) {
  await chooseRow(page, 'Self dispatch');
  const search = page.getByRole('button', { name: 'Search for orders here' });
  await search.waitFor();
  await page.locator('.m-map-canvas').hover();
  for (const _ of Array(2)) {
    await page.mouse.wheel(0, 120);
    await page.waitForTimeout(SURPRISE);
  }
  await search.tap();
  await page.locator('#selfDispatchList').getByRole('row').first().waitFor();
  await unmasked(page);
}

/** Opens the first order with a text in its row, wherever it stands in the lists. @param {Page} page @param {string} text */
export async function openOrder(page, text) {
  const row = page.getByRole('row').filter({ hasText: text, visible: true }).first();
  const regular = page.getByRole('tab', { name: 'Regular' });
  await page.locator('#tasklist, #regularTaskList, #emergencyTaskList').filter({ visible: true }).hover();
  if (!(await row.count()) && (await regular.isVisible())) await regular.tap();
  // Lists draw no more than can be seen. The search begins at the top, wherever the list was left.
  for (let pull = 0; pull < 50 && !(await row.count()); pull++) {
    await page.mouse.wheel(0, pull ? 300 : -100_000);
    await page.waitForTimeout(50);
  }
  await row.tap();
  await page.waitForTimeout(SURPRISE);
}

/**
 * Leads the order that is open on, by the button that has to be held for that.
 *
 * @param {Page} page
 * @param {string[]} steps What the button offers, one after the other.
 */
export async function work(page, ...steps) {
  for (const step of steps) {
    const button = page.locator('.m-taphold, #btnnextoperation').filter({ hasText: step, visible: true });
    await hold(page, button);
    await unmasked(page);
  }
}

/** Shows the steps of the switching order that is open. @param {Page} page */
export async function openSteps(page) {
  await tap(page, 'Actions');
  await page.locator('#actionlist').getByText('Steps', { exact: true }).tap();
  await page.locator('.active-step').waitFor();
  await page.waitForTimeout(SURPRISE);
}

/** Shows which forms were sent for the order that is open. @param {Page} page */
export async function openHistory(page) {
  const isPhone = await page.locator('#actionMenuButton').isVisible();
  await tap(page, isPhone ? 'Actions' : 'Details');
  await page.locator('#actionlist, #detailspanetoolbar').getByText('Work History').tap();
  await page.locator('#workhistorylist').waitFor();
  await page.waitForTimeout(SURPRISE);
}

/** Opens a form of the order that is on site. @param {Page} page @param {string} title */
export async function openForm(page, title) {
  if (await page.locator('#btnupdateforms').isVisible()) await tap(page, 'Forms');
  const form = page.locator('#updateFormList .ui-list-row, #wfsubmittedupdates button').filter({ hasText: title });
  // The first one has opened by itself, and is followed by the next unless the crew member chooses.
  if ((await form.getAttribute('aria-current')) !== 'true') await form.tap();
  await page.waitForTimeout(SURPRISE);
  await unmasked(page);
}

/** Takes a photo by the button of a form, or of its photos, which lie over it. @param {Page} page */
export async function takePhoto(page) {
  const camera = page.getByRole('dialog', { name: 'Take photo' });
  await page.getByRole('button', { name: 'Take photo' }).last().tap();
  await camera.waitFor();
  await page.waitForTimeout(SURPRISE);
  await camera.getByRole('button', { name: 'Take photo' }).tap();
  await unmasked(page);
  await page.waitForTimeout(SURPRISE);
}
