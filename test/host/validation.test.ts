/*
 * Follows a form from the request to the host, through its answer, to what the crew may do next.
 * ask sends the form, answer plays the host for the latest request, and offered condenses the
 * resulting state into a few words that the tests compare. The queue is held during each test, so
 * requests stay in the message store, where asked reads them. The helpers rely on the shared order
 * and form, which the hooks must have set before.
 */
import type { Order } from 'Mobile/model/TaskDetailModel';
import type { Update } from 'Mobile/model/TaskUpdateModel';
import { getStore } from 'Mobile/store/getStore';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Features } from 'Morlan/mobile/logic/Features';
import { HostValidation } from 'Morlan/mobile/logic/HostValidation';
import { validatedFieldsOf, validationStateOf } from 'Morlan/mobile/logic/host/validationState';
import { openForm as session } from 'Morlan/mobile/logic/update/openForm';
import type { InputForm } from 'Morlan/ux/InputForm';
import { Logic } from 'Morlan/ux/repeatinggroup/Logic';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { desk } from '../configuration/sample';
import { expectError } from '../support/setup';
import { downloadOrders, fillIn, openForm, startWork } from '../updates/filling';
import { arrive, responseOf } from './support';

const PUMP = { PumpModel: 'HP-12', PumpCurrent: 150 };
/**
 * In milliseconds. It has to equal the time the client waits for an answer, since the tests move
 * their clock by it or by half of it.
 */
const TIME_OUT = 30_000;

let order: Order;
let form: InputForm;

const update = () => form.record as Update;
const asked = () =>
  getStore('MessageLoStore').allRecords.map(({ data }) => JSON.parse(String(data.params)).HostRequest);

/** What the crew can do with the form. */
function offered(): string {
  // Parts that are false drop out, and '-' stands for no offer. An offer of unlock with canSend
  // and isLocked gives 'unlock send locked'.
  const { offer = '-', canRefresh, canSend, isLocked } = validationStateOf(update());
  return [offer, canRefresh && 'refresh', canSend && 'send', isLocked && 'locked'].filter(Boolean).join(' ');
}

const ask = () => HostValidation.sendHostValidationRequest(update());

/**
 * The default id is read at the call, so it belongs to the latest request. Giving an earlier id
 * plays an answer that comes too late.
 */
function answer(ValidationStatus: string, InResponseTo = update().data.HostValidationId!): void {
  const HostData = { LoadFinding: { LoadFindingText: `said ${ValidationStatus}` } };
  arrive(responseOf({ OrderNumber: order.id, FormName: 'LoadFinding', HostData, ValidationStatus, InResponseTo }));
}

beforeAll(async () => {
  Logic.start();
  await startWork();
  Features.enableFeature('HostValidation');
});
beforeEach(async () => {
  await desk.reset(1);
  await downloadOrders();
  order = getStore('TaskDetailStore').getById('4190009')!;
  // Held only after the download, whose own requests would be kept back otherwise. Emptying the
  // message store then leaves asked nothing but the requests for validation.
  const release = Comm.holdQueue();
  getStore('MessageLoStore').removeAll();
  return () => release();
});
afterEach(() => {
  vi.useRealTimers();
  session.close();
  getStore('MessageLoStore').removeAll();
  getStore('TaskUpdateStore').removeAll();
});

/**
 * Errors are shown in an alert that has to be closed before the test can go on.
 */
const confirm = () => userEvent.click(page.getByRole('alertdialog').getByRole('button', { name: 'OK' }));

describe('a form that the host validates as a whole', () => {
  beforeEach(async () => {
    form = await openForm(order, 'HeatPump');
    fillIn(form, PUMP);
  });

  test('can go once the host has found it good, and then stays as it is until the crew unlocks it', () => {
    expect(offered()).toBe('validate refresh');
    ask();
    // A validation is only a message in the queue; it leaves no entry among the requests that the
    // crew makes.
    expect([offered(), getStore('HostRequestStore').getAllCount()]).toEqual(['cancel locked', 0]);
    // The host gets the form under the name LoadCheck, with the PumpCurrent of 150 as LoadCurrent.
    // The comparison is exact, so it also proves that PumpModel is not sent.
    expect(asked()).toEqual([
      {
        ActionName: 'Validate',
        UserID: 'crew1',
        SubmittedAt: expect.any(String),
        Latitude: '',
        Longitude: '',
        HostRequestData: {
          FormId: update().data.HostValidationId,
          FormName: 'LoadCheck',
          ConfigVersion: expect.any(String),
          OrderNumber: order.id,
          HostData: { LoadCheck: { LoadCurrent: 150, '@xmlns': expect.stringContaining('/LoadCheck') } },
        },
      },
    ]);
    // With status 0 the finding is written into the form, which is open to changes again but still
    // can't be sent.
    answer('0');
    expect([offered(), form.field('PumpFinding')!.value]).toEqual(['validate refresh', 'said 0']);
    ask();
    answer('1');
    expect([offered(), form.field('PumpFinding')!.value]).toEqual(['unlock send locked', 'said 1']);
    // The answers went into the form and are not listed among the host responses.
    expect(getStore('HostResponseListStore').getAllCount()).toBe(0);
    // Unlocking gives up the good result: the form must be validated again before it can go.
    HostValidation.unlock(update().data.HostValidationId!);
    expect(offered()).toBe('validate refresh');
  });

  test('can go without the host when that has failed it twice in a row', () => {
    // The good answer in second place starts the count anew, so the third outcome is a first
    // failure again. Only the fourth makes two in a row and allows sending.
    const outcomes = ['0', '1', '0', '0'].map((status) => {
      ask();
      answer(status);
      return offered();
    });
    expect(outcomes).toEqual(['validate refresh', 'unlock send locked', 'validate refresh', 'validate refresh send']);
  });

  test('waits for its own answer, and not for ever', () => {
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    ask();
    const first = update().data.HostValidationId!;
    HostValidation.cancel(first);
    // The request was cancelled, so its answer no longer changes anything, not even with a good
    // status.
    answer('1', first);
    expect(offered()).toBe('validate refresh');
    vi.advanceTimersByTime(TIME_OUT / 2);
    ask();
    // Cancelling the first request once more must not touch the second, which has another id.
    HostValidation.cancel(first);
    // Now 30 seconds have passed since the first request but only 15 since the second. The form
    // must still wait, and gives up at 45.
    vi.advanceTimersByTime(TIME_OUT / 2);
    expect(offered()).toBe('cancel locked');
    vi.advanceTimersByTime(TIME_OUT / 2);
    expect(offered()).toBe('validate refresh send');
    // After the time-out the answer is too late, and the status remains null.
    answer('0');
    expect(update().data).toMatchObject({ NumberOfHostValidationTimeOuts: 1, LastHostValidationStatus: null });
  });

  test('waits anew after the device has slept', () => {
    // Date is faked as well, because the client has to notice that the clock and its timer
    // disagree.
    vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] });
    ask();
    // Moves the clock without running a timer, as sleep does. When the timer fires, 60 seconds
    // have passed instead of 30, and the form waits another full 30.
    vi.setSystemTime(Date.now() + TIME_OUT);
    vi.advanceTimersByTime(TIME_OUT);
    expect(offered()).toBe('cancel locked');
    vi.advanceTimersByTime(TIME_OUT);
    expect(offered()).toBe('validate refresh send');
  });

  test('is the crew’s again at once when the server refuses to ask the host', () => {
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    ask();
    Comm.fire('messageRefused', getStore('MessageLoStore').first!);
    expect(offered()).toBe('validate refresh send');
    // The refusal has been counted as a time-out already. Letting the original time run out must
    // not count it twice.
    vi.advanceTimersByTime(TIME_OUT);
    expect(update().data.NumberOfHostValidationTimeOuts).toBe(1);
  });

  test('is not shown to the host with errors, and passes where the host is to see nothing', async () => {
    // Without its PumpModel the form has an error, so the crew sees an alert and no request is
    // made.
    fillIn(form, { PumpModel: '' });
    ask();
    await confirm();
    expect([offered(), asked()]).toEqual(['validate refresh', []]);
    // This record has nothing to show to the host. It may be sent at once, although no answer was
    // ever given.
    const other = getStore('TaskUpdateStore').add({ OrderNumber: order.id, FormName: 'HeatPump' })[0]!;
    expectError('No host validation rules are defined for HeatPump');
    HostValidation.sendHostValidationRequest(other);
    await confirm();
    expect(validationStateOf(other)).toEqual({ canRefresh: false, canSend: true });
  });
});

describe('a form of which the host validates some fields', () => {
  beforeEach(async () => {
    form = await openForm(order, 'Connection');
  });

  test('needs that only once one of them has changed, be it in a group', async () => {
    fillIn(form, { ConnectionNotes: 'Cellar' });
    expect(offered()).toBe('- refresh send');
    const changed = () => update().data.ModifiedHVFields;
    // Written straight into the record, the rows don't count as a change by the crew.
    update().set({ Circuits: [{ CircuitCurrent: 20 }, { CircuitCurrent: 30 }] } as object);
    const edit = (field: string) => {
      // CircuitName does not concern the host and leaves the list empty. For CircuitCurrent the
      // name of the whole group is noted, without the row.
      RepeatingGroupValidation.fire('fieldvalidated', form, `Circuits[0].${field}`);
      return changed();
    };
    expect([edit('CircuitName'), edit('CircuitCurrent')]).toEqual([[], ['Circuits']]);
    // Emptied so that the deletion of a row has to note the group by itself.
    update().set({ ModifiedHVFields: [] });
    Logic.fire('deleteitem', 'Connection.Circuits', 1, form);
    expect(changed()).toEqual(['Circuits']);
    fillIn(form, { MainFuse: 63 });
    expect([changed(), offered()]).toEqual([['Circuits', 'MainFuse'], 'validate refresh']);
    ask();
    expect(asked()[0].HostRequestData.HostData.LoadCheck).toMatchObject({ LoadFuse: 63, LoadCurrent: 20 });
  });

  test('locks these, and leaves alone what else is disabled', () => {
    const state = () => ['MainFuse', 'ConnectionNotes'].map((name) => form.field(name)!.disabled);
    const buttons = () => ['[name=Circuits]', 'appbutton'].map((selector) => form.down(selector)!.disabled);
    // For a group, the lock has to reach both the group and the button that belongs to it.
    form.lock(true, validatedFieldsOf('Connection'));
    expect([state(), buttons()]).toEqual([
      [true, false],
      [true, true],
    ]);
    // Disabled for another reason while the lock is on. Taking the lock off frees the group and
    // its button but must leave this field disabled, until that reason ends as well.
    form.field('MainFuse')!.disabled = true;
    form.lock(false);
    expect([state(), buttons()]).toEqual([
      [true, false],
      [false, false],
    ]);
    form.field('MainFuse')!.disabled = false;
    expect(state()).toEqual([false, false]);
  });
});
