/*
 * Tests the timesheet of crew2 from its first entry to its submission. `entry` builds one time
 * entry and `send` wraps entries in a timesheet message, giving back only the status. The ids that
 * the server makes up are read back with `get` and used in the later messages.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { CrewClient } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, stop } = await startBackOffice();
const crew2 = new CrewClient(origin, 'crew2');
afterAll(stop);
beforeEach(() => desk.reset());

const path = 'users/crew2/timesheet';
const namespace = { '@xmlns': 'http://tarnbridge.example/records/TimesheetRecord' };
/**
 * The action 0 adds an entry, 1 changes and 2 removes the one with the given id. Passing `others`
 * replaces the record as a whole.
 */
const entry = (TimeEntryAction: number, TimeEntryId = '', others: object = { TimesheetRecord: namespace }) => ({
  TimeEntryData: { TimeEntryAction, TimeEntryId, ...others },
});

async function send(TimesheetAction: number, TimesheetId: string, ...TimeEntries: object[]): Promise<number> {
  const members = { TimesheetAction, TimesheetId, Latitude: '', Longitude: '' };
  // Entries go along only with action 0; action 1 submits the timesheet and has none.
  return (await crew2.send(path, 'Timesheet', { ...members, ...(TimesheetAction ? {} : { TimeEntries }) })).status;
}

test('entries come into the open timesheet, which is made with the first one, until it is submitted', async () => {
  expect((await crew2.request('GET', path)).status).toBe(204);
  // The empty id stands for a timesheet not made yet. Both entries land in the same one.
  expect(await send(0, '', entry(0), entry(0))).toBe(204);
  const { Timesheet } = await crew2.get(path);
  const { TimesheetId, TimeEntries } = Timesheet;
  const [first, second] = TimeEntries.map(({ TimeEntryData }: any) => TimeEntryData.TimeEntryId);
  expect(await send(0, TimesheetId, entry(1, first, { TimeEntryType: 'JOB' }), entry(2, second, {}))).toBe(204);
  expect(await crew2.get(`${path}/${TimesheetId}`)).toMatchObject({
    Timesheets: [{ Timesheet: { TimeEntries: [{ TimeEntryData: { TimeEntryId: first, TimeEntryType: 'JOB' } }] } }],
  });
  // The second entry was removed above and no timesheet is called "none", so both are refused.
  expect([await send(0, TimesheetId, entry(1, second)), await send(0, 'none', entry(0))]).toEqual([500, 500]);
  expect(await send(1, TimesheetId)).toBe(204);
  expect((await crew2.request('GET', `${path}/`)).status).toBe(204);
  // `{}` matches whatever entry is left, so this checks that there is exactly one.
  expect((await desk.member('crew2')).Timesheets).toMatchObject([{ State: 'submitted', TimeEntries: [{}] }]);
});

test('entries that say what their record does not have are refused', async () => {
  // Refused for a member that is not known, and below for a record without its namespace.
  expect(await send(0, '', entry(0, '', { Pay: 12 }))).toBe(400);
  expect(await send(0, '', entry(0, '', { TimesheetRecord: {} }))).toBe(400);
});
