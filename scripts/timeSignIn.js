import { DEVICES, signIn } from './browser.js';
import { prepareDesk } from './desk.js';
import { timeRequests } from './timeRequests.js';

/** What a sign-in asks for. Each row needs an answer to the one before. */
const ROUNDS = [
  /MapProperties|featuresList|authenticate/,
  /config\/(?:\d|check|validation)/,
  /config\/picklist|users\/crew1\/state/,
  /currentorders/,
  /detailsonly/,
  /activities/,
];

/**
 * Signs in for the first time on a phone with 30 orders. Gives how many times as long it takes, from the tap to a list
 * without a mask, as its bare requests in the fewest rounds.
 *
 * @param {import('playwright').Browser} browser
 * @param {string} address
 * @param {{ delay: number, atOnce: number }} conditions How late the server answers, and how many go out together.
 */
export async function timeSignIn(browser, address, { delay, atOnce }) {
  await prepareDesk(address, { orders: 30, delay });
  const page = await browser.newPage({ ...DEVICES.phone, baseURL: address });
  await page.addInitScript(() => addEventListener('click', () => performance.mark('tap'), true));
  /** @type {import('./timeRequests.js').BareRequest[]} */
  const requests = [];
  page.on('request', (request) => {
    requests.push({ url: request.url(), method: request.method(), body: request.postData() });
  });
  await signIn(page, address);
  const time = await page.evaluate(
    () => performance.now() - (performance.getEntriesByName('tap').at(-1)?.startTime ?? 0),
  );
  await page.close();
  const rounds = ROUNDS.map((kind) => requests.filter(({ url }) => kind.test(url)));
  return time / (await timeRequests(browser, address, rounds, { atOnce }));
}
