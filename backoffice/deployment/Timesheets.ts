import { randomUUID } from 'node:crypto';
import { Refusal } from '../answer.ts';
import type { Values } from './Order.ts';

export interface Timesheet {
  TimesheetId: string;
  CreatedAt: string;
  State: 'open' | 'rejected' | 'submitted';
  RejectedComment?: string;
  /** As clients get them, each with its `TimeEntryId`. */
  TimeEntries: Values[];
}

/** The timesheets of a crew member. */
export class Timesheets {
  readonly all: Timesheet[] = [];

  get open(): Timesheet | undefined {
    return this.all.find(({ State }) => State === 'open');
  }

  /** Those that the crew member can still change, the open one first. */
  get changeable(): Timesheet[] {
    return this.all
      .filter(({ State }) => State !== 'submitted')
      .toSorted((a, b) => Number(b.State === 'open') - Number(a.State === 'open'));
  }

  /** The one that a message means. One without a key means the open one, which is made when there is none. */
  find(timesheetId: string): Timesheet {
    const found = timesheetId
      ? this.changeable.find(({ TimesheetId }) => TimesheetId === timesheetId)
      : (this.open ?? this.#begin());
    if (!found) throw new Refusal(500, `There is no timesheet "${timesheetId}" that could be changed.`);
    return found;
  }

  #begin(): Timesheet {
    const CreatedAt = `${new Date().toISOString().slice(0, 19)}Z`;
    const timesheet: Timesheet = { TimesheetId: randomUUID(), CreatedAt, State: 'open', TimeEntries: [] };
    this.all.push(timesheet);
    return timesheet;
  }
}
