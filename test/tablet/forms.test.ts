/*
 * Takes one order, `a`, through its forms on a running tablet and checks what the crew can do at
 * each point. The tests share the tablet, the `openForm` state and the app's events, through which
 * much of what happens is set off. The usual path is `begin`, which sends a model and brings the
 * order on site, then a poll until `pane` names the form, then a tap or an event. `pane` sums up
 * the form and its buttons, `screen` the title, the next step and both panes. Building a form
 * takes time, so a test has to wait for it before it touches `openForm.form`.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import type { SubmittedUpdateItem } from 'Mobile/view/tablet/SubmittedUpdateItem';
import { FormPanelBuilder } from 'Morlan/common/FormPanelBuilder';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { CrewAvailability } from 'Morlan/mobile/logic/CrewAvailability';
import { Features } from 'Morlan/mobile/logic/Features';
import { HostValidation } from 'Morlan/mobile/logic/HostValidation';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { openForm } from 'Morlan/mobile/logic/update/openForm';
import { takeBack } from 'Morlan/mobile/logic/update/takeBack';
import type { Release } from 'framework/events/Observable';
import { find, findById } from 'framework/ui/registry';
import type { Fix } from 'platform/Location';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { queued } from '../orders/support';
import { expectError } from '../support/setup';
import { bring, forgetForms, send } from '../updates/support';
import { emptyTablet, screen, startTablet, tap } from './support';

/**
 * Comes anew from `emptyTablet` before each test and is called after it, so a test must not keep
 * it.
 */
let release: Release;

// The tablet starts once for all tests here. What a test switches on outside of a spy, such as a
// feature, stays on until the test switches it off.
beforeAll(async () => {
  await startTablet();
  TaskUpdate.start();
});
beforeEach(async () => {
  forgetForms('a');
  release = await emptyTablet();
});
afterEach(() => {
  release();
  vi.restoreAllMocks();
});

/**
 * The last two of the four parts in the text of `screen`: the list on the left and the map on the
 * right, as they are when no order is being worked on.
 */
const HOME = 'taskListContainer | mappane';

/**
 * The event carries a list of changes, each of which names its order by number only, so the order
 * has to be there first.
 */
const becomes = (state: 'ONS' | 'STD') => app.fire('orderStateUpdated', [{ orderNumber: 'a', state }]);

/** Puts an order on site whose work consists of forms. */
function arrive() {
  // Model `A` is the one that `begin` sends. Without it the order arrives with nothing to fill in,
  // which one of the tests below relies on.
  const order = bring('a', { model: 'A', data: { OrderCode: 'SCADA' } });
  becomes('ONS');
  return order;
}

/**
 * Takes the names of the forms with blanks between them. A `!` after a name makes the form
 * mandatory: with `SiteSafety!` the button Complete stays off until it is sent, with `SiteSafety`
 * it is on at once. The model goes ahead of the order, so that the forms are known on arrival.
 */
function begin(forms: string, model = {}) {
  send('A', forms, model);
  return arrive();
}

/** Taps a row of the checklist. */
function pick(index: number): void {
  // Counts from 0 in the order of the forms given to `begin`, so 1 is MeterReading in `SiteSafety!
  // MeterReading`.
  const row = find('#wfsubmittedupdates')!.items[index] as SubmittedUpdateItem;
  row.down('#updateformbtn')!.element.click();
}

/**
 * Send reacts to the end of a long press. Firing that event spares the tests from holding the
 * button for real.
 */
function sendForm(): void {
  const button = find('#btnsubmit')!;
  button.fire('tapholdend', button);
}

/** Has something happen while another screen lies over the forms. */
async function underAnotherScreen(happens: () => unknown): Promise<void> {
  // The wait before closing matters: what happens has to be over while the other screen still
  // covers the forms.
  app.fire('openScreen', findById('hostcontainer')!);
  await happens();
  app.fire('closeActiveScreen');
}

/** What the crew member has before it: the form, and what can be done with it. */
function pane(): string {
  const { element } = find('#wftaskupdatepane')!;
  // Looks at whether the button is disabled, not at whether it can be seen. Parts that don't apply
  // turn into `false` and are filtered out, which gives texts such as `SiteSafety Send Refresh` or
  // `blank masked`.
  const isOffered = (id: '#btnsubmit' | '#btnrefresh') => !find(`#wftaskupdatepane ${id}`)!.disabled;
  return [
    openForm.form?.formName ?? 'blank',
    element.classList.contains('ui-masked') && 'masked',
    isOffered('#btnsubmit') && 'Send',
    isOffered('#btnrefresh') && 'Refresh',
  ]
    .filter(Boolean)
    .join(' ');
}

test('a form gives way to the next, which cannot be sent before somebody has set it up', async () => {
  const order = begin('SiteSafety! StreetLight');
  // Read straight after arrival, before the form has been built: the pane is still masked.
  expect(pane()).toBe('blank masked');
  await expect.poll(pane).toBe('SiteSafety Send Refresh');
  expect(screen()).toContain('Complete (off)');
  sendForm();
  await expect.poll(pane).toBe('StreetLight Refresh');
  expect(screen()).toBe('On site | Complete | wfsubmittedupdates | wftaskupdatepane');
  // Completing succeeds although StreetLight was never sent, because it has no `!` and so is not
  // mandatory.
  expect(await app.getController('ActionController')!.complete(order)).toBe(true);
  expect([screen(), pane()]).toEqual([`- | - | ${HOME}`, 'blank']);
  vi.spyOn(CrewAvailability, 'isCrewUnavailable').mockReturnValue(true);
  app.fire('UserStateChanged', '4');
  expect(screen()).toBe(`Unavailable | - | ${HOME}`);
});

test('a form can’t go without the host because its last entry has not come to rest', async () => {
  Features.enableFeature('HostValidation');
  begin('Connection');
  await expect.poll(pane).toBe('Connection Send Refresh');
  const { input } = openForm.form!.field('MainFuse')!;
  input.focus();
  // Types into the focused field without leaving it, so the entry is still open when Send is
  // tapped.
  document.execCommand('insertText', false, '63');
  expect(pane()).toBe('Connection Send Refresh');
  sendForm();
  // The same form is still there and ready, but Send is gone: the tap has settled the entry
  // instead of sending it.
  expect([pane(), openForm.isReady]).toEqual(['Connection Refresh', true]);
  // `afterEach` restores spies only, so the feature is switched off here.
  Features.disableFeature('HostValidation');
  Task.removeTasks(['a'], true);
});

test('the host has its say about a position that is only found after the tap on Send', async () => {
  Features.enableFeature('HostValidation');
  // Returns nothing and sends nothing; the calls are all that counts.
  const ask = vi.spyOn(HostValidation, 'sendHostValidationRequest').mockReturnValue();
  let locate = (_: Fix) => {};
  // The function given to a promise runs at once, so from the click on `locate` is what settles
  // the latest search for a position. The test thereby decides when it is found.
  vi.spyOn(DevicePosition, 'getGeoLocation').mockImplementation(() => new Promise((resolve) => (locate = resolve)));
  begin('Connection');
  await expect.poll(pane).toBe('Connection Send Refresh');
  const form = openForm.form!;
  // Takes the name of an existing field, so the position ends up in `MainFuse` of the record,
  // where the latitude is read back.
  const position = form.insert(0, { xtype: 'geofield', name: 'MainFuse' });
  // Starts the search, acts while it is running, then lets it end. In between neither Send nor
  // Refresh is offered and the host has not been asked. Afterwards the record holds the new
  // latitude, 54 in the first round and 55 in the second, and Send is still missing.
  const locateAfter = async (latitude: number, act: () => void) => {
    position.element.querySelector('button')!.click();
    act();
    expect([pane(), ask.mock.calls]).toEqual(['Connection', []]);
    locate({ latitude, longitude: 0, altitude: null, accuracy: 5, altitudeAccuracy: null });
    await expect.poll(pane).toBe('Connection Refresh');
    expect([form.record!.data.MainFuse, openForm.isReady]).toEqual([latitude, true]);
  };
  await locateAfter(54, sendForm);
  await locateAfter(55, () => find('#wftaskupdatepane #btnhostvalidate')!.element.click());
  // One call for two rounds: the tap on Send led to none, the button for validation to one, and
  // only after the position was in the record.
  expect(ask.mock.calls).toEqual([[form.record]]);
  position.destroy();
  Features.disableFeature('HostValidation');
  Task.removeTasks(['a'], true);
});

test('an order that gets new work can’t be completed without it', async () => {
  const order = begin('SiteSafety');
  expect(screen()).toContain('| Complete |');
  const { OrderNumber, ActivityNumber } = order.data;
  getStore('SubmittedUpdateStore').add({
    OrderNumber,
    ActivityNumber: ActivityNumber!,
    FormName: 'JobReport',
    IsMandatory: true,
  });
  // JobReport is mandatory and has not been sent, so the button goes off once the order's forms
  // are reported as changed.
  app.fire('formsChanged', order);
  expect(screen()).toContain('| Complete (off) |');
  Task.removeTasks(['a'], true);
});

test('a form that completes its order first asks for the others, and completes that order alone', async () => {
  // With `IsOneStep` the last step belongs to the form: there is no button Complete, and Send
  // reads `Send + Complete`.
  const order = begin('SiteSafety! MeterReading', { IsOneStep: true });
  const answer = (name: string) => userEvent.click(page.getByRole('alertdialog').getByRole('button', { name }));
  await expect.poll(pane).toBe('SiteSafety Send Refresh');
  expect([screen(), find('#btnsubmit')!.text]).toEqual([expect.stringContaining('On site | - |'), 'Send + Complete']);
  // A draft of the second form is what makes sending the first one ask. `No` then leads to that
  // draft, and Complete is back as a button of its own.
  SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', true, 'a', '1', 'MeterReading');
  sendForm();
  await answer('No');
  await expect.poll(pane).toBe('MeterReading Send Refresh');
  expect(screen()).toContain('On site | Complete |');
  await underAnotherScreen(() => expect(find('#btnnextoperation')!.hidden).toBe(true));
  tap('btnnextoperation');
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  // The order changes its state while the question is still open. The `Yes` that follows must not
  // complete it.
  becomes('STD');
  await answer('Yes');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Order a was not completed');
  await answer('OK');
  expect([order.data.MyOrderState?.name, screen()]).toEqual(['dispatched', `- | - | ${HOME}`]);
  // Only the form has gone out. A second PUT would mean that the completion was queued as well.
  expect(queued().filter((message) => message.startsWith('PUT'))).toEqual(['PUT orders/a/update OrderUpdate']);
});

test('a dot tells that the order has changed since its forms were begun', async () => {
  const order = begin('SiteSafety! MeterReading');
  const badge = () => find('#wftaskupdatepane #btnrefresh')!.badgeText;
  await expect.poll(pane).toBe('SiteSafety Send Refresh');
  // The first argument decides: after `true` there is no dot, after `false` there is one. The
  // badge text is a single blank, which shows as a dot without a number.
  app.fire('taskRefreshComplete', true, [order]);
  expect(badge()).toBe('');
  app.fire('taskRefreshComplete', false, [order]);
  expect(badge()).toBe(' ');
  // The dot belongs to a form, not to the order. MeterReading is begun after the change and has
  // none, while SiteSafety has it again on return.
  pick(1);
  expect(badge()).toBe('');
  await expect.poll(pane).toBe('MeterReading Send Refresh');
  pick(0);
  await expect.poll(pane).toBe('SiteSafety Send Refresh');
  expect(badge()).toBe(' ');
});

describe('while another screen lies over the forms', () => {
  test('those that were missing can come', async () => {
    // Announced beforehand, because the order arrives without its model.
    expectError('Completion Model is unavailable. Model name: A');
    arrive();
    expect(pane()).toBe('blank');
    await underAnotherScreen(() => send('A', 'SiteSafety!'));
    await expect.poll(pane).toBe('SiteSafety Send Refresh');
  });

  test('the server can refuse one, which is back afterwards', async () => {
    begin('SiteSafety!');
    await expect.poll(pane).toBe('SiteSafety Send Refresh');
    const record = () => openForm.form?.record;
    // Kept to tell the forms apart: the next one has the same name and the same buttons, so `pane`
    // alone can't show that it is another.
    const sent = record();
    sendForm();
    await expect.poll(() => pane() === 'SiteSafety Send Refresh' && record() !== sent).toBe(true);
    const message = getStore('MessageLoStore').allRecords.find(({ data }) => data.url.endsWith('/a/update'))!;
    await underAnotherScreen(() => takeBack(message));
    // The very record that was sent is back, not a new one with the same content.
    await expect.poll(() => pane() === 'SiteSafety Send Refresh' && record() === sent).toBe(true);
  });
});

test('a form that cannot be built leaves the pane blank, and can be asked for again', async () => {
  expectError("The form MeterReading can't be shown: Error: broken");
  begin('SiteSafety! MeterReading');
  await expect.poll(pane).toBe('SiteSafety Send Refresh');
  // Fails once only, so the second tap on the same row reaches the real builder.
  vi.spyOn(FormPanelBuilder, 'buildInputFormPanel').mockImplementationOnce(() => {
    throw new Error('broken');
  });
  pick(1);
  await expect.poll(pane).toBe('blank');
  pick(1);
  await expect.poll(pane).toBe('MeterReading Send Refresh');
});
