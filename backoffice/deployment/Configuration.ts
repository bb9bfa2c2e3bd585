import { hash } from 'node:crypto';
import { connectionForms } from './configuration/connectionForms.ts';
import type { ConfigElement } from './configuration/element.ts';
import { hostForms } from './configuration/hostForms.ts';
import { jobReport } from './configuration/jobReport.ts';
import { lists } from './configuration/lists.ts';
import { orderDetails } from './configuration/orderDetails.ts';
import { poleCheck } from './configuration/poleCheck.ts';
import { reasonForms } from './configuration/reasonForms.ts';
import { recordLayouts } from './configuration/recordLayouts.ts';
import { settings } from './configuration/settings.ts';
import { signOnForms } from './configuration/signOnForms.ts';
import { siteForms } from './configuration/siteForms.ts';
import { substationCheck } from './configuration/substationCheck.ts';
import { texts } from './configuration/texts.ts';
import { timesheet } from './configuration/timesheet.ts';

const sample: ConfigElement[] = [
  ...settings,
  ...texts,
  ...recordLayouts,
  ...lists,
  ...orderDetails,
  ...reasonForms,
  ...signOnForms,
  ...jobReport,
  ...siteForms,
  ...poleCheck,
  ...substationCheck,
  ...timesheet,
  ...hostForms,
  ...connectionForms,
];

const isObject = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** A value with these changes: an object keeps the members that aren't named, and loses those that are null. */
function changed(value: unknown, changes: unknown): unknown {
  if (!isObject(changes)) return changes;
  const members = new Map<string, unknown>(isObject(value) ? Object.entries(value) : []);
  for (const [name, change] of Object.entries(changes)) {
    if (change === null) members.delete(name);
    else members.set(name, changed(members.get(name), change));
  }
  return Object.fromEntries(members);
}

/** What makes the clients those of this deployment: records, lists, forms, texts, settings. */
export class Configuration {
  #elements = sample;

  /** Without them the objects of the sign-on forms hold none. */
  constructor(hasSignOnForms: boolean) {
    if (!hasSignOnForms) for (const { obj } of signOnForms) this.change(obj, { formPanel: null });
  }

  /** Another one with every change, so that clients fetch the configuration again. */
  get deployId(): string {
    return hash('sha256', JSON.stringify(this.#elements)).slice(0, 8);
  }

  /** All objects as clients get them. */
  get elements(): ConfigElement[] {
    const elements = [{ obj: 'DeployID', value: this.deployId }, ...this.#elements];
    return elements.map(({ obj, op = null, value }: ConfigElement) => ({ obj, op, value }));
  }

  /** The value of an object that the sample deployment has. */
  valueOf(name: string): unknown {
    return this.#elements.find(({ obj }) => obj === name)!.value;
  }

  /** What clients write beside the data of a record, if it has a namespace. */
  namespaceOf(recordName: string): string | undefined {
    return (this.valueOf('recordInfo') as Record<string, { namespace: string }>)[recordName]?.namespace;
  }

  /** Changes the value of an object, found in whatever letter case. False when there is no such object. */
  change(name: string, changes: unknown): boolean {
    const index = this.#elements.findIndex(({ obj }) => obj.toLowerCase() === name.toLowerCase());
    const element = this.#elements[index];
    if (!element) return false;
    this.#elements = this.#elements.with(index, { ...element, value: changed(element.value, changes) });
    return true;
  }
}
