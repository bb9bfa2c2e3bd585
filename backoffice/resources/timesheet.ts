/*
 * Keeps the timesheets of a crew member: one resource changes entries and can submit the sheet,
 * the others read. A change checks each entry against the configured layouts and collects the
 * results in a map, which replaces the entries at the end. All the reading resources but the count
 * of rejected sheets give timesheets in the same written form, and answer `done` when there is
 * none to show.
 */
import { randomUUID } from 'node:crypto';
import { done, json, Refusal } from '../answer.ts';
import { anObject, anything, type Check, list, only, optional, text, whole } from '../check.ts';
import type { Configuration } from '../deployment/Configuration.ts';
import type { Timesheet } from '../deployment/Timesheets.ts';
import { message, POSITION } from '../message.ts';
import { resource } from '../resource.ts';
import { readSection } from '../section.ts';

const path = '/ZVWeb/resources/users/:user/timesheet';

const ACTION = { SAVE: 0, SUBMIT: 1 };
/**
 * The check below admits the whole range from 0 to 2. An action of 1 therefore passes too, and
 * replaces an entry that exists.
 */
const ENTRY_ACTION = { ADD: 0, DELETE: 2 };

const entryHead: Check<{ TimeEntryAction: number; TimeEntryId: string }> = (value, name) => {
  const entry = anObject(value, name);
  return {
    TimeEntryAction: whole(ENTRY_ACTION.ADD, ENTRY_ACTION.DELETE)(entry.TimeEntryAction, '"TimeEntryAction"'),
    TimeEntryId: text(entry.TimeEntryId, '"TimeEntryId"'),
  };
};

/** Checks what an entry says against the layout of its record. */
function checkFields(configuration: Configuration, { TimesheetRecord, ...product }: Record<string, unknown>): void {
  // What `readSection` returns isn't used here. The calls serve as checks, and the entry is stored
  // with its fields as they were sent.
  readSection(configuration, 'TimesheetEntryModel', 'TimeEntryData', product);
  readSection(configuration, 'TimesheetEntryModel', 'TimeEntryData.TimesheetRecord', TimesheetRecord);
}

/** Does all that is asked for with the entries, or refuses it as a whole. */
function changeEntries(
  configuration: Configuration,
  timesheet: Timesheet,
  elements: { TimeEntryData: unknown }[],
): void {
  // The changes are made in this map, not in the timesheet, so a refusal at the third entry also
  // leaves the first two undone. A replaced entry keeps its place, and a new one goes to the end.
  const entries = new Map(timesheet.TimeEntries.map((entry) => [entry.TimeEntryId, entry]));
  for (const { TimeEntryData } of elements) {
    const { TimeEntryAction, TimeEntryId } = entryHead(TimeEntryData, '"TimeEntryData"');
    // The action is an instruction and not part of the entry, and the id is put back below, so
    // neither reaches the layout check.
    const { TimeEntryAction: _, TimeEntryId: __, ...fields } = TimeEntryData as Record<string, unknown>;
    checkFields(configuration, fields);
    const isNew = TimeEntryAction === ENTRY_ACTION.ADD;
    if (!isNew && !entries.has(TimeEntryId)) throw new Refusal(500, `There is no time entry "${TimeEntryId}".`);
    // A new entry gets its id here, whatever id the client sent with it.
    const key = isNew ? randomUUID() : TimeEntryId;
    if (TimeEntryAction === ENTRY_ACTION.DELETE) entries.delete(key);
    else entries.set(key, { TimeEntryId: key, ...fields });
  }
  timesheet.TimeEntries = [...entries.values()];
}

/** Saves entries, or hands a timesheet in. */
export const saveTimesheet = resource({
  method: 'PUT',
  path,
  isDoneOnce: true,
  body: message(
    'Timesheet',
    {
      TimesheetAction: whole(ACTION.SAVE, ACTION.SUBMIT),
      TimesheetId: text,
      TimeEntries: optional(list(only({ TimeEntryData: anything }))),
    },
    POSITION.textsOrEmpty,
  ),
  answer({ deployment: { configuration }, member, body: { TimesheetAction, TimesheetId, TimeEntries = [] } }) {
    const timesheet = member.timesheets.find(TimesheetId);
    changeEntries(configuration, timesheet, TimeEntries);
    // Only after the entries have been accepted, so that a refused one doesn't leave the timesheet
    // submitted without it.
    if (TimesheetAction === ACTION.SUBMIT) timesheet.State = 'submitted';
    return done;
  },
});

const written = ({ TimesheetId, CreatedAt, RejectedComment, TimeEntries }: Timesheet) => ({
  Timesheet: {
    TimesheetId,
    CreatedAt,
    RejectedComment,
    TimeEntries: TimeEntries.map((TimeEntryData) => ({ TimeEntryData })),
  },
});

const listOf = (timesheets: Timesheet[]) => (timesheets.length ? json({ Timesheets: timesheets.map(written) }) : done);

export const openTimesheet = resource({
  method: 'GET',
  path,
  answer: ({ member: { timesheets } }) => (timesheets.open ? json(written(timesheets.open)) : done),
});

/** All that the crew member can still change. */
export const timesheets = resource({
  method: 'GET',
  path: `${path}/`,
  answer: ({ member }) => listOf(member.timesheets.changeable),
});

export const rejectedTimesheets = resource({
  method: 'GET',
  path: `${path}/rejected`,
  answer({ member }) {
    const Count = member.timesheets.all.filter(({ State }) => State === 'rejected').length;
    return json({ TimesheetRejected: { Count } });
  },
});

export const timesheet = resource({
  method: 'GET',
  path: `${path}/:timesheet`,
  // A single timesheet comes as a list of its own. An id that isn't among the changeable ones is
  // answered with `done`, not refused.
  answer: ({ member, params }) =>
    listOf(member.timesheets.changeable.filter(({ TimesheetId }) => TimesheetId === params.timesheet)),
});
