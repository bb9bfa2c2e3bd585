/*
 * Checks the list of forms that stands beside an order whose work consists of its forms. A
 * completion model sent by the server and the order's arrival on site fill the list, whichever
 * comes first; then drafts, submissions and picks change its rows. seen reads each row back as one
 * short line, and loaded collects the names of the forms that a row asks to be loaded.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import type { SubmittedUpdateItem } from 'Mobile/view/tablet/SubmittedUpdateItem';
import { SubmittedUpdate } from 'Morlan/mobile/logic/SubmittedUpdate';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { find } from 'framework/ui/registry';
import { wire } from 'framework/ui/wiring';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { expectError } from '../support/setup';
import { bring, forgetForms, send, workflowOf } from '../updates/support';
import { emptyTablet, screen, startTablet, stateOf } from './support';

const loaded: string[] = [];

beforeAll(async () => {
  await startTablet();
  wire('submittedUpdateItem', 'loadSelectedUpdateForm', (_item, formName) => loaded.push(formName));
});

beforeEach(async () => {
  forgetForms('a', 'b');
  loaded.length = 0;
  // The promise gives the release function, which vitest calls after the test because beforeEach
  // returns it; so there is no afterEach.
  return emptyTablet();
});

/** The server has the crew on site, and the tablet follows. */
const followOnSite = (orderNumber: string) => app.fire('orderStateUpdated', [{ orderNumber, state: 'ONS' }] as const);

const checklist = () => find('#wfsubmittedupdates')!;
const rows = () => checklist().items as readonly SubmittedUpdateItem[];

/** What the crew member sees of each form: whether it is open, its title, its sign, its state, and its times. */
const seen = () =>
  rows().map((row) => {
    const [button, draft, notStored, sends] = [
      row.down('#updateformbtn')!,
      row.down('#draftitemlabel')!,
      row.down('#notstoreditemlabel')!,
      row.down('#submitteditemlist')!,
    ];
    // The filter drops false, empty text and a height of 0, so a form with no sign, draft or times
    // is only its title: 'Two'.
    return [
      button.element.ariaCurrent === 'true' && '>',
      button.text,
      button.iconCls.replace('kep-icon-', ''),
      !draft.hidden && draft.text,
      !notStored.hidden && notStored.text,
      sends.height && `${sends.height} px`,
    ]
      .filter(Boolean)
      .join(' ');
  });

test('work that consists of its forms shows them beside the order, each with where it stands', () => {
  send('A', 'One! Two Three!', { Version: 2 });
  bring('a', { model: 'A', data: { OrderCode: 'SCADA' } });
  followOnSite('a');
  expect(screen()).toBe('On site | Complete (off) | wfsubmittedupdates | wftaskupdatepane');
  expect(seen()).toEqual(['> One activity-issue', 'Two', 'Three activity-issue']);
  SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', true, 'a', '1', 'Two');
  // One is sent once and Three twice; each time takes 45 px of the list, hence 45 and 90.
  for (const name of ['One', 'Three', 'Three']) SubmittedUpdate.addSubmittedTimestamp('a', '1', name, '');
  expect(seen()).toEqual(['> One approve 45 px', 'Two Draft', 'Three approve 90 px']);
});

test('a draft of which the device could not store something says so until it has', async () => {
  expectError('Not stored yet: changes of ');
  send('A', 'One Two');
  bring('a', { model: 'A', data: { OrderCode: 'SCADA' } });
  followOnSite('a');
  SubmittedUpdate.updateSubmittedUpdateRecord('IsDraft', true, 'a', '1', 'Two');
  // Stores the draft flag first, so that the broken commit below meets the update records alone.
  await getStore('SubmittedUpdateStore').sync();
  // Aborting in place of committing makes the write fail. It has to be a plain function, as the
  // transaction comes in as this.
  const commit = vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementation(function (this: IDBTransaction) {
    this.abort();
  });
  for (const name of ['One', 'Two']) TaskUpdate.addUpdateRecord('a', '1', name);
  expect(await getStore('TaskUpdateStore').sync()).toBe(false);
  // Both records are unstored, but only Two is a draft, so only its row says so.
  expect(seen()).toEqual(['> One', 'Two Draft Not stored yet']);
  commit.mockRestore();
  expect(await getStore('TaskUpdateStore').sync()).toBe(true);
  expect(seen()).toEqual(['> One', 'Two Draft']);
});

test('a form that the crew member picks is opened, and from then on none opens by itself', () => {
  send('A', 'One! Two Three!');
  bring('a', { model: 'A', data: { OrderCode: 'SCADA' } });
  followOnSite('a');
  // One is open from the start, so only the other two are picked. Each pick becomes the state of
  // the workflow and leaves its autopilot off.
  for (const [index, name] of [[1, 'Two'] as const, [2, 'Three'] as const]) {
    rows()[index]!.down('#updateformbtn')!.element.click();
    expect([loaded.at(-1), workflowOf('a')!.state, workflowOf('a')!.autoPilot]).toEqual([name, name, false]);
  }
  expect(seen()).toEqual(['One activity-issue', 'Two', '> Three activity-issue']);
});

test('a checklist that could not be made on arrival fills when its model comes', () => {
  expectError('Completion Model is unavailable. Model name: A');
  bring('a', { model: 'A', data: { OrderCode: 'SCADA' } });
  followOnSite('a');
  expect(checklist().element.textContent).toBe('There is nothing to show here yet.');
  send('A', 'One!');
  expect(seen()).toEqual(['> One activity-issue']);
});

test('an order that the server has on site is followed once its completion model has come', async () => {
  const order = bring('a', { model: 'A', state: '4' });
  // Without its model the order waits at dispatched, though the server has it on site; the model's
  // arrival moves it on.
  expect(stateOf(order)).toBe('dispatched');
  getStore('MessageLoStore').removeAll();
  send('A', 'One!');
  await vi.waitFor(() => expect(stateOf(order)).toBe('onsite'));
  expect(workflowOf('a')!.mandatoryForms).toEqual(['One']);
});
