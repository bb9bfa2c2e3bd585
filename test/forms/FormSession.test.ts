/*
 * Opens made-up reports in a FormSession and checks which form shows, when it can be sent and what
 * is sent. A report supplies its panel, its record and its check; session.open shows it in the
 * shared place, and submit hands the record to a callback that notes it in sent. The list told
 * collects the ready events, so its run of true and false is the history of a form. Each test gets
 * a new session and empty lists.
 */
import { createStores } from 'Mobile/store/stores';
import { Localization } from 'Morlan/mobile/common/Localization';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { FormSession, type SessionSubject } from 'Morlan/mobile/logic/FormSession';
import { formsBeingLocated } from 'Morlan/mobile/logic/forms/formsBeingSent';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import type { Container } from 'framework/ui/Container';
import { busyMask } from 'framework/ui/masks';
import { Root } from 'framework/ui/Root';
import type { TextField } from 'framework/ui/TextField';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import type { Fix } from 'platform/Location';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { expectError } from '../support/setup';

interface Report extends SessionSubject {
  title: string;
}

const reports = new RecordType({
  name: 'Test.Report',
  fields: [
    { name: 'Notes', type: 'string' },
    { name: 'Place', type: 'string' },
  ],
});

let place: Container;
let session: FormSession<DataRecord, Report>;
let isAccepted: boolean;
const sent: string[] = [];
const told: boolean[] = [];

/**
 * Answers the question on screen by the name of a button, while asked only waits until there is a
 * question.
 */
const answer = (name: string) => userEvent.click(page.getByRole('alertdialog').getByRole('button', { name }));
const asked = () => expect.element(page.getByRole('alertdialog')).toBeVisible();

/** A report about something, which the user is asked about whenever it is sent with notes. */
function report(title: string, more: Partial<Report> = {}): Report {
  return {
    title,
    formName: 'Report',
    panelOf: () => ({ xtype: 'formpanel', items: [{ xtype: 'textfield', name: 'Notes' }] }),
    begin: () => ({ record: reports.create(), event: 'Open' }),
    // Notes lead to a warning, and a warning makes submit wait for the user's answer. Reports
    // without notes go without a question.
    check({ warnings }, { data }) {
      if (data.Notes) warnings.push({ field: 'Notes', message: 'Really?' });
    },
    ...more,
  };
}

function write(notes: string): void {
  session.form!.field('Notes')!.value = notes;
}

const submit = () =>
  session.submit(
    () => {},
    ({ data }, { title }) => {
      // The returned value decides whether the form counts as sent, and a refused one leaves no
      // trace in sent. Trimming reduces a report without notes or place to its title.
      if (isAccepted) sent.push([title, data.Notes + data.Place].join(' ').trim());
      return isAccepted;
    },
  );

beforeAll(() => {
  Localization.setLocalizedStrings({ ButtonApply: 'Apply', GpsUnavailable: 'No position' });
  createStores();
  place = new Root().add({ xtype: 'container', layout: 'card' });
});
beforeEach(() => {
  sent.length = told.length = 0;
  isAccepted = true;
  session = new FormSession();
  session.on('ready', (isReady) => told.push(isReady));
  // Vitest runs a function returned from beforeEach after the test, so the session is closed even
  // when the test fails.
  return () => session.close();
});
afterEach(() => vi.restoreAllMocks());

test('of two forms that are asked for the later one comes, though its lists are there first', async () => {
  // Gets its real function inside the promise below, which runs its callback at once; the empty
  // one only satisfies the compiler.
  let arrive = () => {};
  const lists = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  // Holds up the lists of the first opening only; the second one loads its lists as usual.
  vi.spyOn(Picklist, 'loadFormPickLists').mockReturnValueOnce(lists);
  const openings = [session.open(place, report('first')), session.open(place, report('second'))];
  // The subject changes as soon as open is called, but the form is there only after its lists, and
  // the mask covers the place until then.
  expect([session.form, session.subject!.title, !!busyMask(place)]).toEqual([undefined, 'second', true]);
  await openings[1];
  const { form } = session;
  // The lists of the first form arrive when the second one already shows, and must not replace it.
  // It never reports that it is ready either, so told has a single true.
  arrive();
  await openings[0];
  expect([session.form, session.subject!.title, place.activeItem]).toEqual([form, 'second', form]);
  expect([busyMask(place), told]).toEqual([undefined, [true]]);
  session.close();
  expect([session.form, session.subject, place.activeItem, told]).toEqual([
    undefined,
    undefined,
    undefined,
    [true, false],
  ]);
});

test('a form goes once, however often Send is tapped, and again only if it was not accepted', async () => {
  await session.open(place, report('order'));
  isAccepted = false;
  // A refusal gives false but makes the form ready again, so that it can be sent once more.
  expect([await submit(), session.isReady]).toEqual([false, true]);
  isAccepted = true;
  // Both calls are made before either is awaited. The first takes the readiness away at once, and
  // therefore the second gives false.
  const taps = [submit(), submit()];
  expect([session.isReady, !!busyMask('screen')]).toEqual([false, true]);
  expect([await Promise.all(taps), await submit(), sent]).toEqual([[true, false], false, ['order']]);
  // Ready after opening, not while sending, ready again after the refusal, and not ready once it
  // was accepted.
  expect([busyMask('screen'), told]).toEqual([undefined, [true, false, true, false]]);
  await session.open(place, report('next'));
  expect([await submit(), sent]).toEqual([true, ['order', 'next']]);
});

test('an answer is for the form that it was asked about, whatever shows by then', async () => {
  // One record for both openings, so the form that comes back is the same draft that the question
  // is still about.
  const begun = reports.create();
  const first = report('first', { begin: () => ({ record: begun, event: 'Edit' }) });
  await session.open(place, first);
  write('long ago');
  const sending = submit();
  await asked();
  // The screen must be free while the question stands, or it could not be answered.
  expect(busyMask('screen')).toBeUndefined();
  await session.open(place, report('second'));
  expect(session.isReady).toBe(true);
  await session.open(place, first);
  // The first submission is still waiting for its answer, so the reopened form is not ready and
  // can't start a second one.
  expect([session.form!.record, session.isReady, await submit()]).toEqual([begun, false, false]);
  await answer('Yes');
  // The answer completes the first submission with the notes written at that time, and the form is
  // not sent again.
  expect([await sending, await submit(), sent]).toEqual([true, false, ['first long ago']]);
});

test('a form that is no longer wanted is neither shown nor sent', async () => {
  let isWanted = true;
  const gone = report('gone', { isWanted: () => isWanted });
  await session.open(place, gone);
  isWanted = false;
  write('too late');
  // Besides not being sent, the late notes don't even reach the record.
  expect([await submit(), session.form!.record!.data.Notes, sent]).toEqual([false, '', []]);
  await session.open(place, gone);
  expect([session.subject, busyMask(place)]).toEqual([undefined, undefined]);
});

test('a form that fails leaves its place free for the next', async () => {
  expectError("The form Report can't be shown: Error: broken");
  const broken = report('broken', {
    begin() {
      throw new Error('broken');
    },
  });
  // The error from begin is logged and not thrown on, so open resolves, and the mask has to be
  // gone as well.
  await session.open(place, broken);
  expect([session.subject, busyMask(place)]).toEqual([undefined, undefined]);
  await session.open(place, report('next'));
  expect(session.isReady).toBe(true);
});

describe('a form that is sent while its position is being looked for', () => {
  // With an accuracy of 5 the position is taken without a question; the cases with 50 ask the user
  // first.
  const FIX: Fix = { latitude: 54.5, longitude: -2.5, altitude: null, accuracy: 5, altitudeAccuracy: null };
  const edited = vi.fn();
  let find: (fix: Fix | null) => void;
  let sending: Promise<boolean>;

  beforeEach(async () => {
    // The search stays open until a test calls find, which lets it choose what happens meanwhile.
    vi.spyOn(DevicePosition, 'getGeoLocation').mockReturnValue(
      new Promise((resolve) => {
        find = resolve;
      }),
    );
    const record = reports.create();
    const survey = report('pole', {
      panelOf: () => ({ xtype: 'formpanel', items: [{ xtype: 'geofield', name: 'Place' }] }),
      begin: () => ({ record, event: 'Edit' }),
      edited,
    });
    await session.open(place, survey);
    await userEvent.click(page.getByRole('button', { name: 'Take position' }));
    // Forgets the calls made while opening and tapping, so that a test counts only what comes
    // afterwards.
    edited.mockClear();
    sending = submit();
    // The mask covers the form and not the screen: the user can turn to something else while the
    // device searches.
    expect([session.isReady, !!busyMask(session.form!), busyMask('screen')]).toEqual([false, true, undefined]);
    expect([...formsBeingLocated]).toEqual([record]);
  });

  test.for([
    { outcome: 'has found it', fix: FIX, message: 'pole 54.5,-2.5,,' },
    { outcome: 'was told to take it', fix: { ...FIX, accuracy: 50 }, button: 'Apply', message: 'pole 54.5,-2.5,,' },
  ])('goes once the device $outcome', async ({ fix, button, message }) => {
    // A second Send during the search is turned away; the first one is still waiting.
    expect(await submit()).toBe(false);
    find(fix);
    if (button) {
      await asked();
      expect(sent).toEqual([]);
      await answer(button);
    }
    // The form becomes ready for a moment when the position is settled, before it is sent, hence
    // the second true.
    expect([await sending, sent, told]).toEqual([true, [message], [true, false, true, false]]);
  });

  test.for([
    { outcome: 'has given up', fix: null, hint: 'No position' },
    { outcome: 'was told not to take it', fix: { ...FIX, accuracy: 50 }, button: 'Cancel', hint: '' },
  ])('stays where the device $outcome, and goes without it the next time', async ({ fix, button, hint }) => {
    find(fix);
    if (button) await answer(button);
    // No position means that this submission ends, but the form is ready again, and the next one
    // goes without a place.
    expect([await sending, session.isReady, busyMask(session.form!)]).toEqual([false, true, undefined]);
    expect((session.form!.field('Place') as TextField).placeholder).toBe(hint);
    expect([await submit(), sent]).toEqual([true, ['pole']]);
  });

  test('gets it though another one is filled in meanwhile', async () => {
    const { form, subject } = session;
    await session.open(place, report('next', { panelOf: subject!.panelOf }));
    // Leaving the form ends its submission. The next report has the same panelOf but gets a form
    // of its own, since the first one is still searching.
    expect([await sending, session.form === form, session.form!.isLocating]).toEqual([false, false, false]);
    await session.open(place, subject!);
    expect([session.form === form, form!.isLocating]).toEqual([true, true]);
    // The search went on in the background, but the earlier submission has ended, so the form must
    // be sent anew.
    sending = submit();
    find(FIX);
    expect([await sending, sent]).toEqual([true, ['pole 54.5,-2.5,,']]);
    await session.open(place, report('last', { panelOf: subject!.panelOf }));
    // Now that the first form has been sent, a report with the same panelOf uses it again.
    expect(session.form === form).toBe(true);
  });

  test.for([
    { way: 'closes it', leave: () => session.close() },
    { way: 'opens it anew', leave: () => session.open(place, session.subject!) },
    { way: 'turns to another screen', leave: () => place.hide() },
  ])('stays a draft when the user $way before', async ({ leave }) => {
    // Kept from before, because the session may have another form or none after leave.
    const { form } = session;
    await leave();
    // Leaving reports the draft as edited exactly once.
    expect([await sending, busyMask(form!), edited.mock.calls.length]).toEqual([false, undefined, 1]);
    place.show();
    // The position comes too late and must send nothing. By then the session is ready only if it
    // still has a form, which it hasn't after close.
    find(FIX);
    expect([session.isReady, sent]).toEqual([!!session.form, []]);
  });
});
