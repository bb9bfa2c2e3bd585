import type { Item } from './element.ts';

/** A code from a pick list, chosen by its description. */
export const choice = (name: string, label: string, picklist: string): Item => ({
  xtype: 'nestedselectlist',
  name,
  label,
  picklist,
  displayField: 'Description',
});

export const notes = (name: string, label = 'Notes'): Item => ({ xtype: 'textareafield', name, label });

export const toggle = (name: string, label: string): Item => ({ xtype: 'togglefield', name, label });

export const number = (
  name: string,
  label: string,
  limits: { min?: number; max?: number; precision?: number } = {},
): Item => ({
  xtype: 'numberfield',
  name,
  label,
  ...limits,
});

/** Opens the items of a repeating group. */
export const groupButton = (name: string, text: string): Item => ({ xtype: 'button', cls: 'md-rg', name, text });

/** Has the other app find out something for the form. */
export const appButton = (text: string): Item => ({
  xtype: 'button',
  cls: 'tov-mei',
  text,
  urlScheme: '/backoffice/app',
});

export const fieldset = (...items: Item[]): Item => ({ xtype: 'fieldset', items });

/** Pages that the crew turns, each with these items. */
export const carousel = (...pages: Item[][]): Item => ({
  xtype: 'carousel',
  items: pages.map((items) => ({ xtype: 'container', scrollable: 'vertical', items })),
});

/** Two groups of fields side by side. Phones show them as one. */
export const columns = (left: Item[], right: Item[]): Item[] => [
  { ...fieldset(...left), docked: 'left', width: '50%' },
  { ...fieldset(...right), docked: 'right', width: '50%' },
];
