/*
 * Measures how the cost of one edit grows with the length of a timesheet, 300 entries against 10.
 * The screens are built once, behind a shared promise, and later runs refill the store and edit
 * the same entry. The pane and the grid must have settled before the clock starts.
 */
import { app } from 'Mobile/app';
import { ENTRY_ACTION } from 'Mobile/model/TimesheetEntryModel';
import { Tablet } from 'Mobile/profile/Tablet';
import { getStore } from 'Mobile/store/getStore';
import type { InputForm } from 'Morlan/ux/InputForm';
import type { Root } from 'framework/ui/Root';
import { find } from 'framework/ui/registry';
import { startWork } from '../updates/filling';

const HOUR = 3_600_000;

let preparation: Promise<void> | undefined;

async function prepare(): Promise<void> {
  await startWork();
  app.start({ profile: new Tablet(), controllers: [] });
  const root = find('#root') as Root;
  root.removeAll({ destroy: true });
  const mainPane = root.add({ xtype: 'mainPane' });
  mainPane.activeItem = mainPane.add({ xtype: 'taskPane' });
  fill(1);
  app.fire('openTimesheet');
  while (!find('#timesheetentrylist')) await nextFrame();
}

const nextFrame = () => new Promise(requestAnimationFrame);

/** Puts a timesheet on the device in which one hour follows the other. */
function fill(count: number): void {
  // Entry n runs from hour n to hour n + 1, so neighbours touch without overlapping.
  const store = getStore('TimesheetEntryStore');
  store.removeAll();
  store.add(
    Array.from({ length: count }, (_, hour) => ({
      TimeEntryType: 'JOB',
      TimeEntryAction: ENTRY_ACTION.ADD,
      RoundedStartDateTime: new Date(hour * HOUR),
      RoundedEndDateTime: new Date((hour + 1) * HOUR),
    })),
  );
}

/** How long it takes from an edit of an entry to the marks of the two that overlap now. */
async function editEntry(count: number): Promise<number> {
  fill(count);
  const grid = find('#timesheetentrylist')!;
  const pane = find('#timesheetrightpane')!;
  const entry = grid.store!.records[4]!;
  grid.selected = entry;
  // Selecting the entry brings up its form in its own time; the edit has to wait until the form is
  // there and no mask is left.
  while (!pane.activeItem?.isType('inputform') || document.querySelector('.ui-mask')) await nextFrame();
  await getStore('TimesheetEntryStore').sync();
  // Reading the box forces the pending layout now, so it isn't counted in the edit. The same call
  // after the edit puts that edit's layout into the time.
  grid.element.getBoundingClientRect();
  const start = performance.now();
  // Entry 4 runs from 4 to 5. Ending at 5.5 it reaches into entry 5, so two entries get a mark.
  (pane.activeItem as InputForm).field('RoundedEndDateTime')!.value = new Date(5.5 * HOUR);
  grid.element.getBoundingClientRect();
  const time = performance.now() - start;
  if (grid.element.querySelectorAll('.tov-ts-grid-val-error').length !== 2) throw new Error('The marks are missing');
  return time;
}

async function growTimesheet() {
  preparation ??= prepare();
  await preparation;
  return { plain: await editEntry(10), ours: await editEntry(300) };
}

export const timesheetBenchmarks = [
  { name: 'an edit in a timesheet of 300 entries, to one of 10', limit: 2, runs: 40, warmUps: 5, run: growTimesheet },
];
