import { DEVICES, signIn } from './browser.js';

/** @typedef {import('playwright').Page} Page */

const COUNT = 1000;

/** How long the client waits before each message that it sends, in milliseconds. */
const PAUSE = 25;

/** One bare request of so many is made. */
const SHARE = 5;

const HEADERS = { Authorization: `Basic ${btoa('crew1:crew1')}` };

/**
 * Signs in on a phone with many orders. Gives how long after the last answer their list can be scrolled, in
 * milliseconds, and how many times as long the download takes as its bare requests with their database writes.
 *
 * @param {import('playwright').Browser} browser
 * @param {string} address
 */
export async function timeDownload(browser, address) {
  await fetch(new URL('/backoffice/reset', address), { method: 'POST', body: JSON.stringify({ orders: COUNT }) });
  const page = await browser.newPage({ ...DEVICES.phone, baseURL: address });
  await page.addInitScript(() => {
    performance.setResourceTimingBufferSize(100_000);
    // Each line would be sent to whoever drives the browser.
    console.info = console.log = () => {};
  });
  page.setDefaultTimeout(600_000);
  const scrolled = page.waitForFunction(scrollOrders, undefined, { polling: 'raf' });
  await signIn(page, address);
  const scrollable = await (await scrolled).jsonValue();
  const requests = await page.evaluate(() => {
    const answered = /** @type {PerformanceResourceTiming[]} */ (performance.getEntriesByType('resource'));
    const orders = answered.filter(({ name }) => /\/resources\/(?:orders|users)\/.*(?:orders|only|\d)$/.test(name));
    return orders.map(({ name, startTime, responseEnd }) => ({ url: name, startTime, responseEnd }));
  });
  await page.close();

  const start = requests[0]?.startTime ?? 0;
  const end = requests.at(-1)?.responseEnd ?? 0;
  const messages = requests.length - 1;
  if (messages < 2 * COUNT) throw new Error(`Only ${messages} requests were made for ${COUNT} orders.`);
  const bare = await timeRequests(
    browser,
    address,
    requests.map(({ url }) => url),
  );
  return { delay: Number(scrollable) - end, ratio: (end - start - messages * PAUSE) / bare };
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

/**
 * Makes some of the requests, one after the other, and gives the time that all of them would take. With each answer the
 * database gets what the client stores: a record, and one message less.
 *
 * @param {import('playwright').Browser} browser
 * @param {string} address
 * @param {string[]} urls
 */
async function timeRequests(browser, address, urls) {
  const page = await browser.newPage();
  await page.goto(new URL('/ZVWeb/Help/Phone/ZVHE_Phone.htm', address).href);
  const time = await page.evaluate(
    async ({ urls, headers, pause }) => {
      /** @type {IDBDatabase} */
      const database = await new Promise((done) => {
        const opening = indexedDB.open('bare');
        opening.onupgradeneeded = () => {
          for (const table of ['orders', 'messages']) opening.result.createObjectStore(table);
        };
        opening.onsuccess = () => done(opening.result);
      });
      const start = performance.now();
      for (const url of urls) {
        // After a pause everything takes longer, here too.
        await new Promise((done) => setTimeout(done, pause));
        const answer = await (await fetch(url, { headers })).text();
        await new Promise((done) => {
          const transaction = database.transaction(['orders', 'messages'], 'readwrite');
          transaction.objectStore('orders').put(answer, url);
          transaction.objectStore('messages').delete(url);
          transaction.oncomplete = done;
          transaction.commit();
        });
      }
      return performance.now() - start - urls.length * pause;
    },
    { urls: urls.filter((_, index) => index % SHARE === 0), headers: HEADERS, pause: PAUSE },
  );
  await page.close();
  return time * SHARE;
}
