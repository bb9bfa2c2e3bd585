import type { Page } from 'playwright';
import { expect } from 'vitest';
import { openOrder, signIn, tap, work } from '../../scripts/browser.js';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';
import { kill } from './support/kill.ts';
import { act } from './support/panels.ts';

const REPAIR = 'Check low voltage';
const HOUR = 3_600_000;

test('the server gets each hour once, though the network was away and the client was killed', async ({
  phone,
  server,
}) => {
  let time = Date.now();
  const pass = (page: Page, hours: number) => {
    time += hours * HOUR;
    return page.clock.setSystemTime(time);
  };
  const desk = await begin(phone, server.address);
  await openOrder(phone, REPAIR);
  await work(phone, 'En route');
  await pass(phone, 1);
  await phone.context().setOffline(true);
  await work(phone, 'On site');
  const restarted = await kill(phone);
  await pass(restarted, 2);
  await signIn(restarted, server.address);
  await openOrder(restarted, REPAIR);
  await act(restarted, 'Suspend');
  await choose(restarted, 'Reason', 'Weather');
  await restarted.getByRole('textbox', { name: 'Notes' }).fill('Back tomorrow');
  await tap(restarted, 'Submit');
  await restarted.context().setOffline(false);
  await allSent(restarted);

  const { Timesheets } = await desk.member('crew1');
  const entries = Timesheets[0].TimeEntries.filter(({ TimeEntryId }: any) => !TimeEntryId.startsWith('sample'));
  expect(entries.map((entry: any) => [entry.TimeEntryType, entry.TimeEntryDuration])).toEqual([
    ['TRV', 60],
    ['JOB', 120],
  ]);
  expect(entries[1].RoundedStartDateTime).toBe(entries[0].RoundedEndDateTime);
});
