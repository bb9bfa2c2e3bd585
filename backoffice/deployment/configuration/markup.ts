/** A value with its label, as the product's style sheets draw it. */
export const row = (label: string, value: string): string =>
  `<div class="md-tbl"><div class="md-row"><div class="md-lbl">${label}</div><div class="md-fld">${value}</div></div></div>`;
