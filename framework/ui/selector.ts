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

/** What blanks part, except those in brackets. */
const WORDS = /(\[[^\]]*\]|[^\s[])+/g;
const PARTS = /\[([^=\]]*)=?([^\]]*)\]|([#.]?)([\w-]+)/g;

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
  for (const word of text.match(WORDS)!) {
    if (word === '>') {
      child = true;
      continue;
    }
    const step: Step = { child, classes: [], attributes: [] };
    for (const [, key, value, sign, name] of word.matchAll(PARTS)) {
      if (key) step.attributes.push([key, value!]);
      else if (sign === '#') step.id = name;
      else if (sign === '.') step.classes.push(name!);
      else step.xtype = name;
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

/** Is the component what the selector means, or what its first steps up to the given one mean? */
export function matches(component: Component, selector: Selector, last = selector.length - 1): boolean {
  const step = selector[last]!;
  if (!matchesStep(component, step)) return false;
  if (last === 0) return true;
  for (let around = component.parent; around; around = around.parent) {
    if (matches(around, selector, last - 1)) return true;
    if (step.child) return false;
  }
  return false;
}
