import { createStores } from 'Mobile/store/stores';
import { FormSession, type SessionSubject } from 'Morlan/mobile/logic/FormSession';
import { Picklist } from 'Morlan/mobile/logic/Picklist';
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';
import type { Container } from 'framework/ui/Container';
import { busyMask } from 'framework/ui/masks';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'Morlan/ux/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { expectError } from '../support/setup';

interface Report extends SessionSubject {
  title: string;
}

const reports = new RecordType({ name: 'Test.Report', fields: [{ name: 'Notes', type: 'string' }] });

let place: Container;
let session: FormSession<DataRecord, Report>;
let isAccepted: boolean;
const sent: string[] = [];
const told: boolean[] = [];

const answer = (name: string) => userEvent.click(page.getByRole('alertdialog').getByRole('button', { name }));
const asked = () => expect.element(page.getByRole('alertdialog')).toBeVisible();

/** A report about something, which the user is asked about whenever it is sent with notes. */
function report(title: string, more: Partial<Report> = {}): Report {
  return {
    title,
    formName: 'Report',
    panelOf: () => ({ xtype: 'formpanel', items: [{ xtype: 'textfield', name: 'Notes' }] }),
    begin: () => ({ record: reports.create(), event: 'Open' }),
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
      if (isAccepted) sent.push([title, data.Notes].join(' ').trim());
      return isAccepted;
    },
  );

beforeAll(() => {
  createStores();
  place = new Root().add({ xtype: 'container', layout: 'card' });
});
beforeEach(() => {
  sent.length = told.length = 0;
  isAccepted = true;
  session = new FormSession();
  session.on('ready', (isReady) => told.push(isReady));
  return () => session.close();
});
afterEach(() => vi.restoreAllMocks());

test('of two forms that are asked for the later one comes, though its lists are there first', async () => {
  let arrive = () => {};
  const lists = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  vi.spyOn(Picklist, 'loadFormPickLists').mockReturnValueOnce(lists);
  const openings = [session.open(place, report('first')), session.open(place, report('second'))];
  expect([session.form, session.subject!.title, !!busyMask(place)]).toEqual([undefined, 'second', true]);
  await openings[1];
  const { form } = session;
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
  expect([await submit(), session.isReady]).toEqual([false, true]);
  isAccepted = true;
  const taps = [submit(), submit()];
  expect([session.isReady, !!busyMask('screen')]).toEqual([false, true]);
  expect([await Promise.all(taps), await submit(), sent]).toEqual([[true, false], false, ['order']]);
  expect([busyMask('screen'), told]).toEqual([undefined, [true, false, true, false]]);
  await session.open(place, report('next'));
  expect([await submit(), sent]).toEqual([true, ['order', 'next']]);
});

test('an answer is for the form that it was asked about, whatever shows by then', async () => {
  const begun = reports.create();
  const first = report('first', { begin: () => ({ record: begun, event: 'Edit' }) });
  await session.open(place, first);
  write('long ago');
  const sending = submit();
  await asked();
  expect(busyMask('screen')).toBeUndefined();
  await session.open(place, report('second'));
  expect(session.isReady).toBe(true);
  await session.open(place, first);
  expect([session.form!.record, session.isReady, await submit()]).toEqual([begun, false, false]);
  await answer('Yes');
  expect([await sending, await submit(), sent]).toEqual([true, false, ['first long ago']]);
});

test('a form that is no longer wanted is neither shown nor sent', async () => {
  let isWanted = true;
  const gone = report('gone', { isWanted: () => isWanted });
  await session.open(place, gone);
  isWanted = false;
  write('too late');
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
  await session.open(place, broken);
  expect([session.subject, busyMask(place)]).toEqual([undefined, undefined]);
  await session.open(place, report('next'));
  expect(session.isReady).toBe(true);
});
