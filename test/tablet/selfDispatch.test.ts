/*
 * Drives the screen on which a crew member looks for open orders on the map and takes them, with a
 * real MapView and a desk whose data and failures the tests control. The started tablet, the map
 * view and the mocked password are shared by all tests, while the desk, the orders on the device
 * and the map's position are set anew before each. A test presses the search, reads the outcome
 * from MapSelfDispatchTaskViewStore and the list, and uses the mask over the task content to tell
 * when a request is over.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { MapView } from 'Mobile/view/MapView';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Login } from 'Morlan/mobile/logic/Login';
import { SelfDispatch } from 'Morlan/mobile/logic/SelfDispatch';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CrewClient } from '../backoffice/CrewClient';
import { Desk } from '../backoffice/Desk';
import { bring, signIn } from '../orders/support';
import { expectError } from '../support/setup';
import { standingAt } from '../support/standingAt';
import { choose, emptyTablet, screen, startTablet } from './support';

const desk = new Desk(location.origin);
const SEARCH = '/viewport/order/userAssignable';
/** Of the open orders, the one that this crew member may not take. */
const REFUSED = '4180006';

let view: MapView;
let release: Release;

// The order matters: the map view goes into #mappane, which has to exist by then, and startTablet
// is what builds the task pane.
beforeAll(async () => {
  await startTablet();
  Comm.saveAuthentication(new CrewClient('', 'crew1').headers);
  vi.spyOn(Login, 'getPassword').mockReturnValue('crew1');
  view = new MapView(standingAt({ latitude: 54.4975, longitude: -2.5905 }), { hasPopups: true });
  find('#mappane')!.add(view);
  await vi.waitUntil(() => view.isReady);
});

beforeEach(async () => {
  await desk.reset(0);
  release = await emptyTablet();
  signIn();
  app.fire('showSelfDispatch');
  await vi.waitUntil(() => find('#btn-self-dispatch-search')?.isVisible);
  // Some tests move the map, and a search depends on the region displayed. Without animation the
  // map is in place before the test begins.
  view.map!.setView([54.4975, -2.5905], 13, { animate: false });
});
afterEach(() => release());

const orders = () => getStore('MapSelfDispatchTaskViewStore');
const list = () => find('#selfDispatchList')!;
const isMasked = () => find('#taskcontentcontainer')!.hasCls('ui-masked');
const hint = () => list().element.querySelector<HTMLElement>('.ui-list-empty')!.textContent;

/**
 * The poll passes at once when there is no mask, so this waits for an answer only because the mask
 * is already up right after the click.
 */
async function press(element: HTMLElement): Promise<void> {
  element.click();
  await expect.poll(isMasked).toBe(false);
}
const search = () => press(find('#btn-self-dispatch-search')!.element);

/** Taps one of the two buttons in the row of an order. */
async function tapIn(orderNumber: string, button: 'details' | 'dispatch'): Promise<void> {
  const order = orders().getById(orderNumber)!;
  list().bringIntoView(order);
  // A row may not be rendered until the list has been scrolled to its order, so rowOf is polled
  // before its button is clicked.
  await expect.poll(() => list().rowOf(order)).toBeDefined();
  list().rowOf(order)!.querySelector<HTMLElement>(`.md-sd-${button}-btn`)!.click();
}

async function take(orderNumber: string): Promise<void> {
  await tapIn(orderNumber, 'dispatch');
  await press(find('#confirmdispatchbtn')!.element);
}

/** Reads the message that is open, and closes it. */
async function message(): Promise<string> {
  await expect.poll(() => document.querySelector('.ui-message p')).not.toBeNull();
  const text = document.querySelector<HTMLElement>('.ui-message p')!.textContent;
  document.querySelector<HTMLElement>('.ui-message button')!.click();
  return text;
}

// The first page has 20 orders, and taking one leaves 19. The rest must add up to 44: an order
// skipped because the desk's open list has become one shorter would leave fewer.
test('all pages are found, each order once, also after one of them was taken', async () => {
  await search();
  expect([orders().count, orders().first!.data.IsEmergency]).toEqual([20, true]);
  await take('4180002');
  expect(orders().getById('4180002')).toBeUndefined();
  expect((await desk.order('4180002')).user).toBe('crew1');
  desk.fault({ path: SEARCH, status: 500 });
  expectError('Failed to get the list');
  await orders().loadNextPage();
  expect([await message(), orders().count, isMasked()]).toEqual([expect.stringContaining('Cannot contact'), 19, false]);
  // The failed request must leave hasNextPage true, or this loop would not run and the count would
  // stay at 19.
  while (orders().hasNextPage) await orders().loadNextPage();
  expect(orders().count).toBe(44);
});

test('an order that can’t be had is only left in the list if it is still open', async () => {
  await search();
  // The order goes to crew2 only after the search, so the list still offers what the desk will no
  // longer give.
  await desk.putOrder('crew2', '4180003');
  // Not awaited, because take ends only when the mask has gone, and the message has to be read and
  // closed meanwhile.
  take('4180003');
  expect(await message()).toBe('Somebody else has taken order 4180003.');
  await expect.poll(() => orders().getById('4180003')).toBeUndefined();
  take(REFUSED);
  expect(await message()).toContain('permit');
  await expect.poll(isMasked).toBe(false);
  expect([orders().getById(REFUSED)?.id, find('#selfdispatchpanel')!.isVisible]).toEqual([REFUSED, false]);
});

test('nothing waits for a question that has gone with its row', async () => {
  await search();
  await tapIn('4180002', 'dispatch');
  expect(isMasked()).toBe(true);
  // Hiding the row stands for its disappearance while the question is open; the mask that came
  // with the question has to go too.
  list().rowOf(list().selected!)!.style.display = 'none';
  await expect.poll(isMasked).toBe(false);
});

test('the details take the place of the list, until there are none', async () => {
  await search();
  await tapIn('4180002', 'details');
  const details = find('#mappane #slideoutdetails')!;
  await expect.poll(() => details.isExpanded).toBe(true);
  expect([details.element.textContent, find('#leftpane')!.hidden]).toEqual([expect.stringContaining('4180002'), true]);
  expect([find('#detailspanetoolbar')!.element.checkVisibility(), view.selectedRecord?.id]).toEqual([false, '4180002']);
  // Even an answer with status 200 counts as a failure if its body holds no details.
  await desk.fault({ path: '/ZVWeb/resources/orders/4180003/details', status: 200, body: {} });
  expectError('The details of order 4180003');
  // Selecting another marker replaces the order shown. As its details fail, the list comes back
  // with the new order selected, not the former one.
  view.selectMarker('self-dispatch', orders().getById('4180003')!);
  expect(await message()).toContain('Cannot contact');
  expect([details.isExpanded, find('#leftpane')!.hidden, list().selected?.id]).toEqual([false, false, '4180003']);
});

test('a row leads to its order, no nearer than the crew member has chosen', async () => {
  await search();
  // At zoom 13 a shift of about 0.1 degree, some 11 km, puts the former centre out of view, so the
  // click on the row has to move the map to pass.
  view.map!.setView([54.6, -2.5905], 13, { animate: false });
  list().rowOf(orders().getById('4180002')!)!.click();
  expect([view.selectedRecord?.id, view.map!.getZoom()]).toEqual(['4180002', 13]);
  expect(view.map!.getBounds().contains([54.4975, -2.5905])).toBe(true);
});

test('on a small tablet the bar is no wider than the screen', async () => {
  await search();
  await page.viewport(600, 1024);
  const { left, right } = find('#maintoptoolbarright')!.element.getBoundingClientRect();
  // The usual size is restored before the expectation, so that a failure there doesn't leave the
  // small screen to the next test.
  await page.viewport(1180, 820);
  expect([find('#selfdispatchsearchtimer')!.isVisible, left > 0, right <= 600]).toEqual([true, true, true]);
});

test('an order that is withdrawn doesn’t take the crew member away from those that it has found', async () => {
  choose(bring('a'));
  app.fire('showSelfDispatch');
  await search();
  Task.removeTasks(['a']);
  expect([screen(), orders().count]).toEqual(['- | - | selfDispatchListContainer | mappane', 20]);
  expect(getStore('TaskDetailStore').getSelectedRecord()).toBeUndefined();
});

test('whatever comes next takes the screen down, and an answer that comes later changes nothing', async () => {
  const order = bring('a');
  // Two searches are answered late: one is cut short by another screen, the other by the start of
  // an order.
  await desk.fault({ path: SEARCH, delay: 500, times: 2 });
  find('#btn-self-dispatch-search')!.element.click();
  expect([isMasked(), find('#btnshowjoblist')!.isVisible, find('#leftToolBarTitle')!.isVisible]).toEqual([
    true,
    false,
    true,
  ]);
  app.fire('openScreen', find('#hostcontainer')!);
  expect([isMasked(), find('#leftToolBarTitle')!.isVisible]).toEqual([false, false]);
  app.fire('closeActiveScreen');
  expect([screen(), hint()]).toEqual([
    '- | - | selfDispatchListContainer | mappane',
    expect.stringContaining('press Search'),
  ]);
  find('#btn-self-dispatch-search')!.element.click();
  // As an automatic step does.
  choose(order);
  app.getController('ActionController')!.processNextOperation();
  await expect.poll(screen).toBe('En route | On site | - | mappane');
  expect([isMasked(), find('#btn-self-dispatch-search')!.hidden, find('#tmap-cluster')!.hidden]).toEqual([
    false,
    true,
    false,
  ]);
  // Longer than the delay of 500 ms, so both answers have had time to arrive before the store is
  // found empty.
  await new Promise((done) => setTimeout(done, 700));
  expect([orders().count, find('#selfdispatchsearchtimer')!.hidden]).toEqual([0, true]);
});

test('the same place can be searched again after a while, and another one at once', async () => {
  view.map!.setView([54.4, -2.8], 17, { animate: false });
  await search();
  const button = find('#btn-self-dispatch-search')!;
  expect([hint(), button.disabled]).toEqual(['No orders found in the displayed region', true]);
  // A shift of only 50 pixels already makes it another place, which lifts the block on the button.
  view.map!.panBy([50, 0], { animate: false });
  expect(button.disabled).toBe(false);
  // Only the next call gets the wrong password. After the failed search the button stays enabled,
  // so the same place can be tried again at once.
  vi.mocked(Login.getPassword).mockReturnValueOnce('wrong');
  expectError('The user name or the password is wrong.');
  expectError('SelfDispatch.search');
  search();
  expect([await message(), button.disabled]).toEqual([expect.stringContaining('Cannot contact'), false]);
});

// The values sit on the edges: 59,999 ms is just short of a minute, and 7,260,000 ms is two hours
// of 3,600,000 plus one minute of 60,000. A part that is zero is left out, as in "1 hour(s)".
test.for([
  [59_999, 'less than a minute'],
  [60_000, '1 minute(s)'],
  [3_600_000, '1 hour(s)'],
  [7_260_000, '2 hour(s) 1 minute(s)'],
] as const)('after %i ms the list says so', ([age, text]) => {
  expect(SelfDispatch.prepareTimerString(age)).toBe(`Last updated: ${text} ago`);
});
