import type { Item } from './element.ts';

/** A value with its label, as the product's style sheets draw it. */
export const row = (label: string, value: string): string =>
  `<div class="md-tbl"><div class="md-row"><div class="md-lbl">${label}</div><div class="md-fld">${value}</div></div></div>`;

/** A page of values with their labels, in two columns where there is room. Rows without a value don't show. */
export const page = (title: string, values: Record<string, string>, more = ''): Item => ({
  xtype: 'container',
  cls: 'm-detail',
  scrollable: 'vertical',
  template: `<h2>${title}</h2><div class="m-detail-values">${Object.entries(values)
    .map(([label, value]) => row(label, value))
    .join('')}</div>${more}`,
});

/** The text of a code from a pick list. */
export const code = (picklist: string, field: string): string =>
  `{[Morlan.common.PickListUtil.getPickListRecord('${picklist}', values.${field}, 'CodeAndDescription')]}`;

/** Whether something is so. */
export const check = (field: string): string =>
  `{[Morlan.mobile.common.Utilities.updateCheckboxIcon(values.${field})]}`;

/** An item in the list of its group. Where items can be deleted, its button goes into the second element. */
export const groupRow = (text: string): string => `<div class="m-rg-item">${text}</div><div class="m-rg-delbtn"></div>`;
