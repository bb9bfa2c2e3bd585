import { check, loadRules } from '../rules/support';

let name: string | undefined;

async function readFields() {
  name ??= await loadRules({ all: "for (var i = 0; i < 2000; i++) get('Decimal', 'Pole.Height').value();" });
  const start = performance.now();
  check(name, { F1: 12.5 });
  return { ours: performance.now() - start, plain: 1 };
}

export const ruleBenchmarks = [{ name: '2000 fields read by rules, in ms', limit: 40, runs: 60, run: readFields }];
