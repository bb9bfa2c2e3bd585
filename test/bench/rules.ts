/*
 * Times rules run by `check`: 2000 reads of one field, and writes to five fields in each of 300
 * items, set against reading them. The rule sets are loaded on the first run and kept in module
 * variables, so later runs time `check` alone.
 */
import { check, loadRules } from '../rules/support';

let name: string | undefined;

async function readFields() {
  name ??= await loadRules({ all: "for (var i = 0; i < 2000; i++) get('Decimal', 'Pole.Height').value();" });
  const start = performance.now();
  check(name, { F1: 12.5 });
  return { ours: performance.now() - start, plain: 1 };
}

/** Goes through five fields in each of 300 items. */
const overItems = (work: string) => `group.startLoop(NAME, 'Parts');
  for (var i = 0; i < 300; i++) {
    ['A', 'B', 'C', 'D', 'E'].forEach(function (name) { get('Integer', 'Parts.' + name).${work}; });
    group.incrementLoop(NAME, 'Parts');
  }`;

let readers: string | undefined;
let writers: string | undefined;

async function writeItems() {
  readers ??= await loadRules({ all: overItems('value()') });
  writers ??= await loadRules({ all: overItems('setValue(i)') });
  const time = (rules: string) => {
    // Made afresh per call, so writing starts from the same values as reading.
    const G7 = Array.from({ length: 300 }, () => ({ A: 1, B: 2, C: 3, D: 4, E: 5 }));
    const start = performance.now();
    const { data } = check(rules, { G7 });
    return [performance.now() - start, data.G7[299].E] as const;
  };
  const [plain] = time(readers);
  const [ours, last] = time(writers);
  // The loop's last pass sets i = 299, so E of the last item goes from 5 to 299.
  if (last !== 299) throw new Error('The rules have not run');
  return { ours, plain };
}

export const ruleBenchmarks = [
  { name: '2000 fields read by rules, in ms', limit: 40, runs: 60, run: readFields },
  { name: 'five fields written by rules in each of 300 items, to reading them', limit: 2, runs: 40, run: writeItems },
];
