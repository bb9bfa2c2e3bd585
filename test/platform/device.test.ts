/*
 * Checks what the client finds out about its device and how it reacts to being started, hidden,
 * sent back and restarted. The tests open client windows of their own, and where other facts are
 * needed, `prepare` puts them into that window before the test reads the result. Touches and the
 * back button go through the debugging protocol, because events made by a script do not count as
 * user input. Storage and the tab's history outlive a single window, which the tests of the id and
 * of the back button rely on.
 */
import { expect, test } from 'vitest';
import { openClient } from '../support/openClient';
import { browser } from './browser';

/** Makes the window report other facts than the browser's. */
function pretend(object: object, facts: { [name: string]: unknown }): void {
  // The browser's own properties are read-only getters on the prototype, so a plain assignment
  // would not change them. A property on the object itself hides them, also when its value is
  // undefined.
  for (const [name, value] of Object.entries(facts)) Object.defineProperty(object, name, { get: () => value });
}

/** Touches the frame as a finger does. */
async function tap(frame: HTMLIFrameElement): Promise<void> {
  // The protocol counts from the corner of the outermost page, so the offsets of all enclosing
  // frames are added up. A frame at (10, 20) within one at (100, 50) gives (110, 70), and the
  // finger lands at (160, 120).
  let [x, y] = [0, 0];
  for (let element: Element | null = frame; element; element = element.ownerDocument.defaultView!.frameElement) {
    const { left, top } = element.getBoundingClientRect();
    x += left;
    y += top;
  }
  await browser('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 50, y: y + 50 }] });
  // The protocol wants an empty list here, since no finger is left on the screen.
  await browser('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/** The browser's own way back, which passes over entries that `history.back()` goes to. */
function pressBack(): Promise<void> {
  return browser('Input.dispatchMouseEvent', { type: 'mouseReleased', button: 'back', x: 1, y: 1 });
}

/** Where the browser is in its history. It hears of a change a moment after the page has made it. */
async function historyIndex(): Promise<number> {
  // The index belongs to the whole tab, so an entry that a frame adds counts as well.
  return (await browser('Page.getNavigationHistory')).currentIndex;
}

/**
 * The phone and the tablet share this text, so only the size of the screen can tell them apart.
 */
const ANDROID = 'Mozilla/5.0 (Linux; Android 10; K) AppleWebKit/537.36 Chrome/150.0.0.0 Mobile Safari/537.36';
const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_2 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148';
/**
 * An iPad reports itself as a Mac too. It is known by its touch points or, in a shell that reports
 * none, by the added `Mobile`.
 */
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15';
const WINDOWS = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/150.0.0.0';
const LINUX = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 Chrome/150.0.0.0';
/** It reports the same, but for its platform. */
const ARM = `${LINUX} Safari/537.36`;

// On a touch device the screen decides, not the window: 590 of 1180 pixels is still a tablet, and
// a page 980 wide on a screen of 412 is still a phone. Without touch the window counts, so a width
// of 599 makes a phone of a PC. A `deviceType` in the query replaces the type but leaves the
// system as it was found.
test.each([
  { device: 'an Android phone', userAgent: ANDROID, touch: 5, size: [412, 915], is: 'Android Phone' },
  { device: 'an Android tablet', userAgent: ANDROID, touch: 5, size: [1280, 800], is: 'Android Tablet' },
  { device: 'an iPhone', userAgent: IPHONE, touch: 5, size: [390, 844], is: 'iOS Phone' },
  { device: 'half a tablet', userAgent: ANDROID, touch: 5, size: [1180, 820], width: 590, is: 'Android Tablet' },
  { device: 'a phone with wide pages', userAgent: ARM, touch: 5, size: [412, 915], width: 980, is: 'Android Phone' },
  { device: 'a tablet with wide pages', userAgent: ARM, touch: 5, size: [1280, 800], is: 'Android Tablet' },
  { device: 'an iPad', userAgent: MAC, touch: 5, size: [1024, 768], is: 'iOS Tablet' },
  { device: 'an iPad in a shell', userAgent: `${MAC} Mobile/15E148`, touch: 0, size: [1024, 768], is: 'iOS Tablet' },
  { device: 'a Mac', userAgent: MAC, touch: 0, size: [1440, 900], is: 'MacOS Desktop' },
  { device: 'a touch PC', userAgent: WINDOWS, touch: 10, size: [1366, 768], is: 'Windows Tablet' },
  { device: 'a PC', userAgent: WINDOWS, touch: 0, size: [1366, 768], is: 'Windows Desktop' },
  { device: 'another PC', userAgent: LINUX, touch: 0, size: [1366, 768], is: 'Windows Desktop' },
  { device: 'a PC with such a processor', userAgent: ARM, touch: 0, size: [1366, 768], is: 'Windows Desktop' },
  { device: 'a narrow window', userAgent: LINUX, touch: 0, size: [1366, 768], width: 599, is: 'Windows Phone' },
  {
    device: 'the asked type',
    userAgent: MAC,
    touch: 0,
    size: [1440, 900],
    query: '?deviceType=Phone',
    is: 'MacOS Phone',
  },
])('takes $device for $is', async ({ userAgent, touch, size: [width, height], query, width: windowWidth, is }) => {
  const { window, close } = await openClient('platform', {
    query,
    width: windowWidth,
    prepare: (window) => {
      // The ending that `ARM` adds to `LINUX` makes the two texts differ, so that this line can
      // choose the platform. That platform means Android only together with touch.
      const platform = userAgent === ARM ? 'Linux armv81' : 'Linux x86_64';
      pretend(window.navigator, { userAgent, platform, maxTouchPoints: touch });
      pretend(window.screen, { width, height });
    },
  });
  const { system, type } = window.client.device;
  expect(`${system} ${type}`).toBe(is);
  close();
});

// The user agent is the iPhone's in all cases, so `17.2` may appear only where the browser offers
// no facts of its own. An empty model gives way to the platform, as in `6.1.0 Linux`.
test.each([
  { facts: { platform: 'Android', platformVersion: '14.0.0', model: 'Pixel 8' }, is: '14.0.0 Pixel 8' },
  { facts: { platform: 'Linux', platformVersion: '6.1.0', model: '' }, is: '6.1.0 Linux' },
  { facts: undefined, is: '17.2 iPhone' },
])('knows version and model ($is) once it is ready', async ({ facts, is }) => {
  // Without facts this is undefined, which hides the data that the real browser would offer.
  const userAgentData = facts && { getHighEntropyValues: async () => facts };
  const { window, close } = await openClient('platform', {
    prepare: ({ navigator }) => pretend(navigator, { userAgent: IPHONE, userAgentData }),
  });
  const { device } = window.client;
  await device.start();
  expect(`${device.version} ${device.model}`).toBe(is);
  close();
});

// A language without a region gets its usual one, as `tr` becomes `tr-TR`. `en-US@posix` is no
// valid language tag, and `Intl` would throw on it, so the part from the `@` on has to go first.
test.each([
  { language: 'en', is: 'en-US | M/d/yy | h:mm a | .' },
  { language: 'en-GB', is: 'en-GB | dd/MM/yyyy | HH:mm | .' },
  { language: 'tr', is: 'tr-TR | d.MM.yyyy | HH:mm | ,' },
  { language: 'fr-CA', is: 'fr-CA | yyyy-MM-dd | HH:mm | ,' },
  { language: 'bg', is: 'bg-BG | d.MM.yy | H:mm | ,' },
  { language: 'en-US@posix', is: 'en-US | M/d/yy | h:mm a | .' },
  { language: 'ar-EG', is: 'ar-EG | d/M/yyyy | h:mm a | .' },
])('writes dates, times and numbers as $language does', async ({ language, is }) => {
  const { window, close } = await openClient('platform', {
    prepare: ({ navigator }) => pretend(navigator, { language }),
  });
  const { device } = window.client;
  expect([device.language, device.datePattern, device.timePattern, device.decimalSymbol].join(' | ')).toBe(is);
  close();
});

test('keeps its id', async () => {
  const first = await openClient('platform');
  const { id } = first.window.client.device;
  // Closed before the second window opens, so the id can only come from storage.
  first.close();
  const second = await openClient('platform');
  expect(id).toMatch(/^[0-9a-f-]{36}$/);
  expect(second.window.client.device.id).toBe(id);
  second.close();
});

test('reports ready once, in order, and at once to those who come late', async () => {
  const { window, close } = await openClient('platform');
  const { device } = window.client;
  const calls: string[] = [];
  device.onReady(() => {
    calls.push('first');
    // A handler added while the others run joins the end of the queue, so `joined` comes after
    // `second`.
    device.onReady(() => calls.push('joined'));
  });
  // `onReady` returns a function that takes the handler out again. It is called at once, so `left`
  // never appears.
  device.onReady(() => calls.push('left'))();
  device.onReady(() => calls.push('second'));
  await device.start();
  // The check follows without an await, so a late handler must be called before `onReady` returns.
  device.onReady(() => calls.push('late'));
  expect(calls).toEqual(['first', 'second', 'joined', 'late']);
  close();
});

test('asks for persistent storage at every start until it is granted', async () => {
  const asked: string[] = [];
  for (const persisted of [false, false, true]) {
    const { window, close } = await openClient('platform');
    window.navigator.storage.persisted = async () => persisted;
    // `push` returns the new length, so the request counts as granted. The second start asks again
    // all the same, because `persisted` still says no.
    window.navigator.storage.persist = async () => !!asked.push('persist');
    await window.client.device.start();
    close();
  }
  expect(asked).toHaveLength(2);
});

test('tells when the client is hidden and back in front', async () => {
  const { window, close } = await openClient('platform');
  const calls: string[] = [];
  const { device } = window.client;
  device.onHide(() => calls.push('hidden'));
  device.onResume(() => calls.push('resumed'));
  let hidden = true;
  // The getter reads the variable each time, so changing `hidden` is enough for the next event.
  Object.defineProperty(window.document, 'hidden', { get: () => hidden });
  window.document.dispatchEvent(new Event('visibilitychange'));
  hidden = false;
  window.document.dispatchEvent(new Event('visibilitychange'));
  expect(calls).toEqual(['hidden', 'resumed']);
  close();
});

// Chromium's back button skips entries that a page added without a user's action, which is why a
// real tap has to come first.
test('from the first tap on, the back button stays in the client and brings no link back', async () => {
  const { frame, window, close } = await openClient('platform', { query: '?host=server&port=443' });
  const addresses = new Set<string>();
  window.addEventListener('popstate', () => addresses.add(window.location.search));
  window.client.device.onBackButton(() => {});
  // The first tap adds one entry to the history, and the client has to stand on it again after
  // every press.
  const front = (await historyIndex()) + 1;
  // A finger is lost that comes before the frame has been drawn.
  const indexAfterTap = () => tap(frame).then(historyIndex);
  await expect.poll(indexAfterTap).toBe(front);
  expect(window.location.search).toBe('?host=server&port=443');
  // Only the front entry loses the query here and keeps its state; the one below was made while
  // the link was still in the address. Going back to that one must not bring the link up again.
  window.history.replaceState(window.history.state, '', '?');
  for (let press = 0; press < 5; press++) {
    // A press before the client has returned to the front would lead out of it.
    await expect.poll(historyIndex).toBe(front);
    // The handler has to be in place before the press, or the wait for it could go on forever.
    const heard = new Promise<void>((resolve) => window.client.device.onBackButton(resolve));
    await pressBack();
    await heard;
  }
  expect([...addresses]).toEqual(['']);
  close();
});

// A restart drops the link that opened the client, so that it is not followed twice, but keeps the
// device type that was asked for.
test.each([
  { query: '?host=server&port=443', restarted: '' },
  { query: '?deviceType=Phone&host=server', restarted: '?deviceType=Phone' },
  { query: '', restarted: '' },
])('restarts anew from "$query" with "$restarted"', async ({ query, restarted }) => {
  const { window, restart, close } = await openClient('platform', { query });
  window.client.device.onBackButton(() => {});
  // The window stays the same while its client is replaced, so the old client is kept here for the
  // comparison.
  const before = window.client;
  await restart(() => before.device.restart());
  expect(window.client).not.toBe(before);
  expect(window.location.search).toBe(restarted);
  close();
});
