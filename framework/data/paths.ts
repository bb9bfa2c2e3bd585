/** Compiles a path such as `Order.Activities.Activity[0].Name`. A lone object counts as the list that holds it. */
export function pathReader(path: string): (source: unknown) => unknown {
  const steps = [...path.matchAll(/\[(\d+)\]|[^.[]+/g)].map(([name, index]) =>
    index === undefined ? memberReader(name) : elementReader(Number(index)),
  );
  return (source) => {
    let value = source;
    for (const step of steps) {
      if (value === undefined || value === null) return undefined;
      value = step(value);
    }
    return value;
  };
}

const memberReader = (name: string) => (value: unknown) => (value as Record<string, unknown>)[name];

const elementReader = (index: number) => (value: unknown) =>
  Array.isArray(value) ? value[index] : index === 0 ? value : undefined;
