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

/** Two groups of fields side by side. Phones show them as one. */
export const columns = (left: Item[], right: Item[]): Item[] => [
  { xtype: 'fieldset', docked: 'left', width: '50%', items: left },
  { xtype: 'fieldset', docked: 'right', width: '50%', items: right },
];
