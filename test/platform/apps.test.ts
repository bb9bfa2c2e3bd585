/*
 * Checks where links, files, directions and mails lead when the client hands them to other apps.
 * Clicks on anchors are replaced by a recorder, so nothing really opens, and the tests compare the
 * address, target and download name of what was clicked. The launch test opens a client window of
 * its own, to which it gives a launch queue; the others call the modules of this page directly and
 * share their state.
 */
import { otherApps } from 'platform/Apps';
import { device } from 'platform/Device';
import { files } from 'platform/Files';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openClient } from '../support/openClient';
import { lines } from '../support/setup';

/** The links that the client went to, as taps on them would. */
const followed: HTMLAnchorElement[] = [];

beforeEach(() => {
  followed.length = 0;
  // An ordinary function, because an arrow function would not get the clicked anchor as `this`.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    followed.push(this);
  });
});
afterEach(() => vi.restoreAllMocks());

/**
 * The address must still lead to its content after the call that clicked the link has settled.
 */
const textOf = async (link: HTMLAnchorElement) => (await fetch(link.href)).text();

test('the client gives the link that it was opened with, and those that follow while it runs', async () => {
  // Does nothing until the client registers its consumer. `setConsumer` then puts the client's
  // function into this variable, so that a call of `launch` acts as the browser would.
  let launch = (_: { targetURL?: string | null }) => {};
  const launchQueue = { setConsumer: (consumer: typeof launch) => (launch = consumer) };
  const { window, close } = await openClient('platform', {
    query: '?host=server&port=443',
    prepare: (window) => Object.defineProperty(window, 'launchQueue', { value: launchQueue }),
  });
  const { otherApps } = window.client;
  const { origin, href } = window.location;
  expect(otherApps.launchLink).toBe(href);
  // With the query gone from the address, the launch that repeats `href` can be recognised only by
  // the link kept from the start.
  window.history.replaceState(null, '', '?');
  const links: string[] = [];
  otherApps.onLink((link) => links.push(link));
  // An installed client is told of the launch that opened it too.
  launch({ targetURL: href });
  launch({ targetURL: null });
  for (const path of ['/hostrequest?formid=1&data=%7B%7D', '/updateform?formid=2', '/?supv_state=S_ON']) {
    launch({ targetURL: origin + path });
  }
  // The first part of the path becomes the host of the app's own scheme, and the query keeps its
  // encoding. A link to the root stays a web address. The repeated launch and the one without a
  // target leave no entry.
  expect(links).toEqual([
    'trekwell://hostrequest?formid=1&data=%7B%7D',
    'trekwell://updateform?formid=2',
    `${origin}/?supv_state=S_ON`,
  ]);
  close();
});

test('web pages open in the browser, other links and directions in the app for them', async () => {
  await otherApps.openLink('https://server/ZVWeb/Credits.html');
  await otherApps.openLink('otherapp://open?ordernumber=4711');
  await otherApps.showDirections(45.5, -73.6);
  // This setting stays in the shared module, so a check of the default `geo:` link has to come
  // before it.
  otherApps.directionsLink = 'https://maps.example/to/{latitude}/{longitude}';
  await otherApps.showDirections(45.5, -73.6);
  expect(followed.map(({ href, target }) => [href, target])).toEqual([
    ['https://server/ZVWeb/Credits.html', '_blank'],
    ['otherapp://open?ordernumber=4711', ''],
    ['geo:45.5,-73.6?q=45.5,-73.6', ''],
    ['https://maps.example/to/45.5/-73.6', '_blank'],
  ]);
});

test('on Android only the app of the named package gets a link', async () => {
  vi.spyOn(device, 'system', 'get').mockReturnValue('Android');
  await otherApps.openLink('otherapp://?user=a', 'com.example.other');
  await otherApps.openLink('otherapp://?user=a');
  expect(followed.map(({ href }) => href)).toEqual([
    'intent://?user=a#Intent;scheme=otherapp;package=com.example.other;end',
    'otherapp://?user=a',
  ]);
});

// A browser ignores leading spaces and the case of a scheme, so ` JavaScript:` would count as a
// script address although the text does not start with `javascript:`.
test.each(['', 'server/help', '//server/help', 'about:blank', ' JavaScript:alert()', 'blob:x', 'ws://server'])(
  'the client stays where it is when "%s" is to open',
  async (link) => {
    expect(await otherApps.openLink(link)).toBe(false);
    expect(followed).toEqual([]);
  },
);

test('a document opens beside the client on a tap, any other file goes to the downloads', async () => {
  // This stored name has no ending, so the kind of file and its download name must come from the
  // second argument. `page.html` is opened without one and takes its name from the path.
  await files.write('DownloadAttachment/4711/1', 'plan');
  await files.write('DownloadAttachment/4711/page.html', '<p>');
  const tap = vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(true);
  const viewer = { opener: window } as unknown as Window;
  // The first call gets a window, later ones get null as from a browser that blocks it. The second
  // opening therefore ends as a download.
  const opened = vi.spyOn(window, 'open').mockReturnValueOnce(viewer).mockReturnValue(null);
  await otherApps.openFile('DownloadAttachment/4711/1', 'plan.PDF');
  // Some browsers open no window so long after a tap.
  await otherApps.openFile('DownloadAttachment/4711/1', 'plan.PDF');
  tap.mockReturnValue(false);
  await otherApps.openFile(`${files.address}DownloadAttachment/4711/page.html`);
  expect(followed.map(({ download }) => download)).toEqual(['plan.PDF', 'page.html']);
  expect(await Promise.all(followed.map(textOf))).toEqual(['plan', '<p>']);
  expect(await (await fetch(opened.mock.calls[0]![0]!)).text()).toBe('plan');
  // The link back is cut, so the opened document cannot reach the client's window.
  expect(viewer.opener).toBe(null);
  // With the tap over, a document is refused with an error that names it, while `page.html` was
  // downloaded in the same state.
  await expect(otherApps.openFile('DownloadAttachment/4711/1', 'plan.pdf')).rejects.toThrow('plan.pdf');
  await expect(otherApps.openFile('DownloadAttachment/none.pdf')).rejects.toMatchObject({ code: 'NOT_FOUND_ERR' });
});

test('the log mail names the log file, which lies in the downloads', async () => {
  const mail = { to: 'help@desk.example', subject: 'Log & more', body: '- A : 1\n- B : 2\n', note: 'Attach: ' };
  await files.write('Log/client.log', 'lines');
  await otherApps.mailLog({ ...mail, log: 'Log/client.log' });
  await otherApps.mailLog({ ...mail, log: 'Log/none.log' });
  const [log, ...mails] = followed;
  expect([log!.download, await textOf(log!)]).toEqual(['client.log', 'lines']);
  // Line breaks must be CR LF in a mail link, so each `\n` becomes `%0D%0A`. The `&` has to be
  // encoded, or it would end the subject.
  const start = 'mailto:help@desk.example?subject=Log%20%26%20more&body=-%20A%20%3A%201%0D%0A-%20B%20%3A%202%0D%0A';
  // The body already ends in a line break, so the added one leaves an empty line before the note.
  // The missing log gets no note and no download, just one warning.
  expect(mails.map(({ href }) => href)).toEqual([`${start}%0D%0AAttach%3A%20client.log`, start]);
  expect(lines.map(({ level }) => level)).toEqual(['WARN']);
});
