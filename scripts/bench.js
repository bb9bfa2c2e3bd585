import { build } from 'vite';
import { DEVICES, launchChromium } from './browser.js';
import { serve, serveSources } from './serve.js';
import { ROOT } from './setup.js';
import { timeDownload } from './timeDownload.js';
import { timeSignIn } from './timeSignIn.js';

/** The median of so many runs counts, and of fewer when the time is over, in milliseconds. A benchmark may ask for more. */
const RUNS = 15;
const TIME = 25_000;
/** A weak line: each answer comes so many milliseconds late, and five requests are under way at once. */
const FAR = { delay: 300, atOnce: 5 };
const MODULE = '/test/bench/page.ts';

await build({ root: ROOT, logLevel: 'warn' });
const client = await serve();
const sources = await serveSources();
const browser = await launchChromium();

/** @param {string} address */
async function open(address) {
  const page = await browser.newPage(DEVICES.phone);
  await page.goto(address);
  return page;
}

const openBenchmarks = () => open(`${sources.address}test/bench/page.html`);

/** The script that comes over the line before the first screen is drawn, compressed, in kB. */
async function weighFirstScreen() {
  const page = await open(client.address);
  await page.locator('#tovFrame').waitFor({ state: 'hidden' });
  const sizes = await page.evaluate(() => {
    const parts = /** @type {PerformanceResourceTiming[]} */ (performance.getEntriesByType('resource'));
    return parts.filter(({ name }) => name.endsWith('.js')).map((part) => part.encodedBodySize);
  });
  await page.close();
  return sizes.reduce((sum, size) => sum + size, 0) / 1000;
}

/** @param {number[]} values */
const median = (values) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];

/** @param {import('playwright').Page} page @param {number} rate */
async function slowDown(page, rate) {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate });
}

/** From navigation to the painted sign-in card, in seconds: a device that has been used before, slowed four times. */
async function timeStart() {
  const page = await open(client.address);
  await page.evaluate(() => navigator.serviceWorker.ready);
  await slowDown(page, 4);
  const times = [];
  for (let run = 0; run < 7; run++) {
    await page.reload({ waitUntil: 'commit' });
    times.push(
      await page.evaluate(async () => {
        const nextFrame = () => new Promise(requestAnimationFrame);
        while (!document.getElementById('tovFrame')?.hidden) await nextFrame();
        await nextFrame();
        return performance.now() / 1000;
      }),
    );
  }
  await page.close();
  return median(times);
}

/** @param {number} index @param {{ runs?: number, warmUps?: number, slowdown?: number }} benchmark */
async function findMedianRatio(index, { runs, warmUps = 0, slowdown = 1 }) {
  const page = await openBenchmarks();
  await slowDown(page, slowdown);
  const ratios = [];
  const end = runs ? Number.POSITIVE_INFINITY : Date.now() + TIME;
  while (ratios.length < warmUps + (runs ?? RUNS) && Date.now() < end) {
    ratios.push(await page.evaluate(async ([path, at]) => (await import(`${path}`)).measure(at), [MODULE, index]));
  }
  await page.close();
  return median(ratios.slice(warmUps));
}

const benchmarks = await (await openBenchmarks()).evaluate(async (path) => (await import(path)).benchmarks, MODULE);
const farSignIn = await timeSignIn(browser, client.address, FAR);
const farDownload = await timeDownload(browser, client.address, FAR);
const download = await timeDownload(browser, client.address, { pause: 25 });
const figures = [
  { name: 'script before the first screen, in kB', figure: await weighFirstScreen(), limit: 200 },
  { name: 'start of the installed client, in s', figure: await timeStart(), limit: 1 },
  { name: 'from the last of 1000 orders to a list that scrolls, in ms', figure: download.delay, limit: 500 },
  { name: '1000 orders downloaded, against the bare requests', figure: download.ratio, limit: 1 },
  { name: 'the same with answers 300 ms late, five requests at once', figure: farDownload.ratio, limit: 2 },
  { name: 'first sign-in with answers 300 ms late, against the bare requests', figure: farSignIn, limit: 2 },
];
for (const [index, benchmark] of benchmarks.entries()) {
  const { name, limit } = benchmark;
  figures.push({ name, figure: await findMedianRatio(index, benchmark), limit });
}
console.table(figures.map(({ name, figure, limit }) => ({ name, figure: figure.toFixed(2), limit })));
process.exit(figures.some(({ figure, limit }) => figure > limit) ? 1 : 0);
