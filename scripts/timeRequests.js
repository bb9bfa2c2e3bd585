const HEADERS = { Authorization: `Basic ${btoa('crew1:crew1')}` };

/** @typedef {{ url: string, method?: string, body?: string | null }} BareRequest */

/**
 * Makes requests without the client, and gives how many milliseconds that takes. With each answer the database gets what
 * the client stores: a record, and one message less.
 *
 * @param {import('playwright').Browser} browser
 * @param {string} address
 * @param {BareRequest[][]} rounds Those of one round need answers to those of the one before.
 * @param {{ atOnce?: number, pause?: number }} [options] How many go out together, and after which pause, which doesn't
 *   count. After one everything takes longer.
 */
export async function timeRequests(browser, address, rounds, { atOnce = 1, pause = 0 } = {}) {
  const page = await browser.newPage();
  await page.goto(new URL('/ZVWeb/Help/Phone/ZVHE_Phone.htm', address).href);
  const time = await page.evaluate(
    async ({ rounds, headers, atOnce, pause }) => {
      /** @type {IDBDatabase} */
      const database = await new Promise((done) => {
        const opening = indexedDB.open('bare');
        opening.onupgradeneeded = () => {
          for (const table of ['orders', 'messages']) opening.result.createObjectStore(table);
        };
        opening.onsuccess = () => done(opening.result);
      });
      /** @param {BareRequest} request */
      const make = async ({ url, method, body }) => {
        if (pause) await new Promise((done) => setTimeout(done, pause));
        const answer = await (await fetch(url, { method, body, headers })).text();
        await new Promise((done) => {
          const transaction = database.transaction(['orders', 'messages'], 'readwrite');
          transaction.objectStore('orders').put(answer, url);
          transaction.objectStore('messages').delete(url);
          transaction.oncomplete = done;
          transaction.commit();
        });
      };
      const start = performance.now();
      for (const round of rounds) {
        const waiting = round.values();
        const makeAll = async () => {
          for (const request of waiting) await make(request);
        };
        await Promise.all(Array.from({ length: atOnce }, makeAll));
      }
      return performance.now() - start - rounds.flat().length * pause;
    },
    { rounds, headers: HEADERS, atOnce, pause },
  );
  await page.close();
  return time;
}
