interface Benchmark {
  name: string;
  /** The highest ratio of `ours` to `plain` that is good enough. */
  limit: number;
  /** How many runs count. */
  runs?: number;
  /** How many runs come first and don't count. */
  warmUps?: number;
  /** How many times slower than this machine the device is. */
  slowdown?: number;
  run(): Promise<{ ours: number; plain: number }>;
}

const modules = import.meta.glob<Record<string, Benchmark[]>>(['./*.ts', '!./page.ts'], { eager: true });

export const benchmarks = Object.values(modules).flatMap((module) => Object.values(module).flat());

/** The ratio of one run. */
export async function measure(index: number): Promise<number> {
  const { ours, plain } = await benchmarks[index]!.run();
  return ours / plain;
}
