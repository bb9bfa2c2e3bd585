import type { Component } from './Component';

interface Step {
  /** Also the parent itself must match the step before, not just any ancestor. */
  child: boolean;
  xtype?: string;
  id?: string;
  classes: string[];
  attributes: [name: string, value: string][];
}

/** Which components are meant, from the outermost to the component itself. */
export type Selector = readonly Step[];

const cache = new Map<string, Selector>();

/**
 * Reads a selector such as `#leftpane`, `textfield`, `#tasklist .m-count`, `carousel > [name=JobCode]`. `#`
 * stands for an id or an item id, a bare word for a type name, `[name=…]` for a property of the component.
 */
export function parseSelector(text: string): Selector {
  let selector = cache.get(text);
  if (selector) return selector;
  const steps: Step[] = [];
  let child = false;
  for (const word of text.trim().split(/\s+/)) {
    if (word === '>') {
      child = true;
      continue;
    }
    const step: Step = { child, classes: [], attributes: [] };
    for (const [part, sign, name] of word.matchAll(/([#.]?)([\w-]+)|\[([^\]]*)\]/g)) {
      if (sign === '#') step.id = name;
      else if (sign === '.') step.classes.push(name!);
      else if (part.startsWith('[')) {
        const [key, value = ''] = part.slice(1, -1).split('=');
        step.attributes.push([key!, value]);
      } else step.xtype = name;
    }
    steps.push(step);
    child = false;
  }
  selector = steps;
  cache.set(text, selector);
  return selector;
}

function matchesStep(component: Component, step: Step): boolean {
  return (
    (step.id === undefined || component.id === step.id || component.itemId === step.id) &&
    (step.xtype === undefined || component.isType(step.xtype)) &&
    step.classes.every((name) => component.element.classList.contains(name)) &&
    step.attributes.every(([name, value]) => String(component[name as keyof Component]) === value)
  );
}

export function matches(component: Component, selector: Selector): boolean {
  let index = selector.length - 1;
  if (!matchesStep(component, selector[index]!)) return false;
  let ancestor = component.parent;
  while (index > 0) {
    if (!ancestor) return false;
    const { child } = selector[index]!;
    if (matchesStep(ancestor, selector[index - 1]!)) index--;
    else if (child) return false;
    ancestor = ancestor.parent;
  }
  return true;
}
