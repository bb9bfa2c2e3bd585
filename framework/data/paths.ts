/** A member, or an element of the list that the member holds. */
export interface Step {
  name: string;
  index: number | undefined;
}

/** The steps of a path such as `Order.Activities.Activity[0].Name`. */
export function stepsOf(path: string): Step[] {
  return path.split('.').map((text) => {
    const [, name = text, index] = /^([^[]+)\[(\d+)\]$/.exec(text) ?? [];
    return { name, index: index === undefined ? undefined : Number(index) };
  });
}

/** A value that is no list counts as the only element of one. */
export function elementOf(value: unknown, index: number): unknown {
  if (Array.isArray(value)) return value[index];
  return index === 0 ? value : undefined;
}

/** Compiles a path. */
export function pathReader(path: string): (source: unknown) => unknown {
  const steps = stepsOf(path);
  return (source) => {
    let value = source;
    for (const { name, index } of steps) {
      if (value === undefined || value === null) return undefined;
      value = (value as Record<string, unknown>)[name];
      if (index !== undefined) value = elementOf(value ?? undefined, index);
    }
    return value;
  };
}
