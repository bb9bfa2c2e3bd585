import { DEVICES, signIn } from './browser.js';
import { prepareDesk } from './desk.js';
import { timeRequests } from './timeRequests.js';

/** @typedef {import('playwright').Page} Page */

const COUNT = 1000;

/** One bare request of so many is made. */
const SHARE = 5;

/**
 * Signs in on a phone with many orders. Gives how long after the turn of the last answer their list can be scrolled, in
 * milliseconds, and how many times as long the download takes as its bare requests with their database writes.
 *
 * @param {import('playwright').Browser} browser
 * @param {string} address
 * @param {{ delay?: number, atOnce?: number, pause?: number }} conditions How late the server answers, and how the bare
 *   requests are made.
 */
export async function timeDownload(browser, address, { delay = 0, ...conditions }) {
  await prepareDesk(address, { orders: COUNT, delay });
  const page = await browser.newPage({ ...DEVICES.phone, baseURL: address });
  await page.addInitScript(() => {
    performance.setResourceTimingBufferSize(100_000);
    // Each line would be sent to whoever drives the browser.
    console.log = () => {};
    console.info = (line) => {
      if (line.includes('Activity detail response received')) performance.mark('turn');
    };
  });
  page.setDefaultTimeout(600_000);
  const scrolled = page.waitForFunction(scrollOrders, undefined, { polling: 'raf' });
  await signIn(page, address);
  const scrollable = await (await scrolled).jsonValue();
  const { urls, start, end } = await page.evaluate(() => {
    const orders = performance
      .getEntriesByType('resource')
      .filter(({ name }) => /\/resources\/(?:orders|users)\/.*(?:orders|only|\d)$/.test(name));
    return {
      urls: orders.map(({ name }) => name),
      start: orders[0]?.startTime ?? 0,
      end: performance.getEntriesByName('turn').at(-1)?.startTime ?? 0,
    };
  });
  await page.close();

  const messages = urls.length - 1;
  if (messages < 2 * COUNT) throw new Error(`Only ${messages} requests were made for ${COUNT} orders.`);
  const some = urls.filter((_, index) => index % SHARE === 0).map((url) => ({ url }));
  const bare = (await timeRequests(browser, address, [some], conditions)) * SHARE;
  return { delay: Number(scrollable) - end, ratio: (end - start) / bare };
}

/** Runs in the page with each frame: gives when the list could be scrolled, and nothing until then. */
function scrollOrders() {
  if (document.querySelector('.ui-mask')) return undefined;
  const tab = [...document.querySelectorAll('[role=tab]')].find((it) => it.textContent?.startsWith('Regular'));
  /** @type {HTMLElement | undefined} */ (tab)?.click();
  const list = document.getElementById('regularTaskList');
  if (!list?.clientHeight) return undefined;
  list.scrollTop = 2000;
  return list.scrollTop === 2000 && performance.now();
}
