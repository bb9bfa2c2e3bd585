import { registerKinds } from './factory';
import { idOf } from './idOf';
import { List, type ListConfig, type ListRoles } from './List';
import { html, type Markup } from './markup';
import './Grid.css';

export interface GridColumn {
  /** The field of the records that it shows. */
  field: string;
  text?: string;
  /** In pixels, at least. The columns share what is left as they share this. */
  width: number;
  /** Without it, the value shows as text. */
  draw?(value: any): Markup | string;
}

export interface GridConfig extends Omit<ListConfig, 'rowTemplate' | 'grouped'> {
  columns: readonly GridColumn[];
}

declare module 'framework/ui/factory' {
  interface ItemTypes {
    grid: typeof Grid;
  }
}

/** A list whose rows have the same columns, under a header that stays in view. */
export class Grid extends List {
  static override readonly xtype: string = 'grid';

  constructor({ columns, ...config }: GridConfig) {
    const cells = (role: string, content: (column: GridColumn) => unknown) =>
      columns.map((column) => html`<span role="${role}">${content(column)}</span>`);
    super({
      ...config,
      rowTemplate: (data) => html`${cells('gridcell', ({ field, draw }) => (draw ? draw(data[field]) : data[field]))}`,
    });
    const { element } = this;
    const header = document.createElement('div');
    header.className = 'ui-grid-header';
    header.role = 'row';
    header.innerHTML = html`${cells('columnheader', ({ text }) => text)}`.source;
    element.classList.add('ui-grid');
    element.style.setProperty('--columns', columns.map(({ width }) => `minmax(${width}px, ${width}fr)`).join(' '));
    element.style.setProperty('--columns-width', `${columns.reduce((sum, { width }) => sum + width, 0)}px`);
    element.prepend(header);
    element.querySelector('.ui-list-rows')!.setAttribute('aria-owns', idOf(header));
  }

  /** The cells are in there. */
  protected override get roles(): ListRoles {
    return { ...super.roles, cell: 'none' };
  }
}

registerKinds(Grid);
