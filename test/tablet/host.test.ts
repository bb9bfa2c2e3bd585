/*
 * Opens the back office screen of the tablet and checks its two sides: requests that the crew
 * sends and responses that come in. The selector decides which list stands on the left, with
 * values such as `REQUEST_123` or `RESPONSE_12`, and the card beside it shows a form, a response
 * or a guide. Responses are brought in with `arrive`, while requests are built through
 * `openRequest`, which has to be ready before its form is used. The stores behind both lists
 * outlive a test, so they are emptied after each.
 */
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { text } from 'Morlan/mobile/common/Localization';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { Host } from 'Morlan/mobile/logic/Host';
import { HostResponseIOManager } from 'Morlan/mobile/logic/HostResponseIOManager';
import { openRequest } from 'Morlan/mobile/logic/host/requests';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import { Task } from 'Morlan/mobile/logic/Task';
import type { Release } from 'framework/events/Observable';
import type { Container } from 'framework/ui/Container';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { arrive, responseOf } from '../host/support';
import { bring } from '../orders/support';
import { choose, emptyTablet, startTablet, tap } from './support';

let release: Release;

const selector = () => find('#hostleftpaneselector')!;
const title = () => find('#maintoolbartitle')!.text;
/** What the card says that stands beside the list. */
const beside = () => shownText(find('#hostformcontainer')!.activeItem as Container);
/**
 * The container holds cards which themselves have an active item, so the text is found two levels
 * down. It is undefined when the card shows nothing.
 */
const shownText = (pane: Container) => pane.activeItem?.element.textContent.trim();
const subjects = () => find('#hostresponselist')!.store!.records.map(({ data }) => data.SubjectLine);

/**
 * Goes through the menu as a crew member would. It waits for a title that begins with `Requests`,
 * so it can't be used while the crew counts as unavailable.
 */
async function openHost(): Promise<void> {
  tap('btnmainmenu');
  await userEvent.click(page.getByText('Back office'));
  await expect.poll(title).toMatch(/^Requests/);
}

/** What the selector offers, each with the number beside it. */
async function offered(): Promise<string[]> {
  // The options exist only while the picker is open. It is closed with Escape, which leaves the
  // selection as it was.
  selector().showPicker();
  const options = page.getByRole('option').elements();
  const texts = options.map(({ textContent }) => textContent);
  await userEvent.keyboard('{Escape}');
  return texts;
}

async function openForm(): Promise<void> {
  const form = find('#hostrequestlist')!.store!.records.find(({ id }) => id === 'PartRequest')!;
  // Selecting the entry starts the building of the form, and only `isReady` tells when its fields
  // can be used.
  find('#hostrequestlist')!.selected = form;
  await expect.poll(() => openRequest.isReady).toBe(true);
}

beforeAll(async () => {
  await startTablet();
  for (const logic of [Host, HostResponseIOManager]) logic.start();
});
beforeEach(async () => {
  release = await emptyTablet();
});
afterEach(() => {
  vi.restoreAllMocks();
  // Leaves the screen before the stores are emptied and the tablet is released.
  tap('btnbackcloseform');
  getStore('HostResponseListStore').removeAll();
  getStore('HostRequestStore').removeAll();
  release();
});

test('the selector leads to requests about the selected order, and to the responses about each', async () => {
  bring('12');
  choose(bring('123'));
  // A completed order is offered for its responses but not for new requests.
  bring('done').set({ MyOrderState: Task.ORDER_STATE.COMPLETED });
  await openHost();
  expect([title(), selector().value]).toEqual(['Requests: 123', 'REQUEST_123']);
  // The response without an order number is counted under General.
  for (const OrderNumber of ['12', '123', 'done', undefined]) arrive(responseOf({ OrderNumber }));
  arrive(responseOf({ OrderNumber: '12' }));
  // The number is attached without a blank: `Responses: 1231` is order 123 with one response,
  // `Responses: 122` is order 12 with two. A new request is offered for 123 only, the selected
  // order.
  expect(await offered()).toEqual([
    'New request: General',
    'Responses: General1',
    'New request: 123',
    'Responses: 1231',
    'Responses: 122',
    'Responses: done1',
  ]);
  selector().value = 'RESPONSE_12';
  expect([title(), subjects().length, find('#btnrefreshlist')!.isVisible]).toEqual(['Responses: 12', 2, true]);
  // Opening a response makes it read, so the number beside order 12 falls from 2 to 1 and the
  // option reads `Responses: 121`.
  find('#hostresponselist')!.selected = find('#hostresponselist')!.store!.first;
  expect((await offered())[4]).toBe('Responses: 121');
  // With no order number after the underscore the selector stands for the general responses.
  selector().value = 'RESPONSE_';
  expect([title(), subjects().length, beside()]).toEqual(['Responses: General', 1, text('HREnterGuideMsg')]);
});

test('a form that was sent gives way to the guide, and nobody can send one that is not set up', async () => {
  await openHost();
  await openForm();
  expect(find('#btnhostsubmit')!.isVisible).toBe(true);
  await userEvent.click(find('#btnhostsubmit')!.element);
  await expect.poll(beside).toBe(text('HostRequestEnterGuideMsg'));
  expect([find('#hostrequestlist')!.selected, find('#btnhostsubmit')!.isVisible]).toEqual([undefined, false]);
  // An entry whose form has no configuration: the guide says so, and there is nothing to send.
  const [unknown] = getStore('HostRequestListStore').add({ name: 'Unknown', extName: 'Unknown', cfgObj: 'Unknown' });
  find('#hostrequestlist')!.selected = unknown;
  await expect.poll(beside).toBe(text('NoConfigGuideMsg'));
  expect(find('#btnhostsubmit')!.isVisible).toBe(false);
  // `afterEach` empties the responses and the sent requests but not this list, so the entry would
  // still be there in later tests.
  getStore('HostRequestListStore').remove(unknown!);
});

describe('when the desk withdraws the order', () => {
  test('its request gives way, and the next one is about nothing in particular', async () => {
    choose(bring('a'));
    await openHost();
    await openForm();
    // The picker is left open on purpose: when the order goes, its options must go with it, or a
    // vanished order could still be chosen.
    selector().showPicker();
    await expect.element(page.getByRole('option', { name: 'New request: a' })).toBeVisible();
    Task.removeTasks(['a'], true);
    expect([title(), beside()]).toEqual(['Requests: General', text('HostRequestEnterGuideMsg')]);
    expect(page.getByRole('option').elements()).toEqual([]);
    await openForm();
    // The order is gone, so the new request must not carry its number.
    expect(openRequest.form!.record!.data.OrderNumber).toBe(null);
  });

  test('so do the responses about it', async () => {
    bring('a');
    await openHost();
    arrive(responseOf({ OrderNumber: 'a' }));
    selector().value = 'RESPONSE_a';
    find('#hostresponselist')!.selected = find('#hostresponselist')!.store!.first;
    Task.removeTasks(['a'], true);
    // Title, card and list all fall back to the general responses, of which there are none here.
    expect([title(), beside(), subjects()]).toEqual(['Responses: General', text('HREnterGuideMsg'), []]);
  });
});

test('of two responses that are opened, the later one shows, whichever has its pick lists first', async () => {
  await openHost();
  const HostData = (AnswerText: string) => ({ WorkRequestAnswer: { AnswerText } });
  for (const answer of ['first', 'second']) arrive(responseOf({ HostData: HostData(answer) }));
  selector().value = 'RESPONSE_';
  let arriveLate = () => {};
  // Only the first response waits for this promise. The second goes through the real function and
  // shows at once, so the one opened earlier is ready last.
  vi.spyOn(Picklist, 'loadFormPickLists').mockReturnValueOnce(
    new Promise((resolve) => {
      arriveLate = resolve;
    }),
  );
  const list = find('#hostresponselist')!;
  // The list has the newest response on top, so the names are the reverse of the order of arrival.
  const [second, first] = list.store!.records;
  list.selected = first;
  list.selected = second;
  await expect.poll(beside).toContain('second');
  arriveLate();
  // One frame gives the late response the chance to push itself forward, which the next line rules
  // out.
  await new Promise(requestAnimationFrame);
  expect(beside()).toContain('second');
});

test('an empty form gives way to the same one that the server has refused', async () => {
  await openHost();
  await openForm();
  openRequest.form!.field('PartNumber')!.value = 'F-80';
  await Host.sendHostRequest();
  await openForm();
  // After sending, the same form opens empty. That gives the refused one something to replace.
  expect(openRequest.form!.field('PartNumber')!.value).toBe('');
  // Stands for the server's answer to the request just sent, the first message in the store. The
  // refused form then returns with its entry `F-80`.
  Comm.fire('messageRefused', getStore('MessageLoStore').first!);
  await expect.poll(() => openRequest.form?.field('PartNumber')?.value).toBe('F-80');
});

test('the title says that the crew is unavailable, whatever it chooses', async () => {
  await openHost();
  // Set only after the screen is open, because `openHost` waits for the usual title.
  vi.spyOn(CrewAvailability, 'isCrewUnavailable').mockReturnValue(true);
  selector().value = 'RESPONSE_';
  expect(title()).toBe('Unavailable');
});

test('the button over the responses asks the server for more', async () => {
  // The spy keeps the call from reaching the server, and its arguments are compared as they were
  // passed.
  const pull = vi.spyOn(NotificationHandler, 'retrieveNotification').mockResolvedValue();
  await openHost();
  selector().value = 'RESPONSE_';
  await userEvent.click(find('#btnrefreshlist')!.element);
  await expect.poll(() => pull.mock.calls).toEqual([[true, true]]);
});
