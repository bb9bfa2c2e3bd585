/*
 * Draws the same three counts as a pie and as bars, both from one store that is filled once, when
 * the module loads.
 */
import 'Morlan/ux/kinds';
// Pictures of the gallery don't wait until it is loaded.
import 'Morlan/ux/chart/drawChart';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import type { Section } from './section';

/**
 * Colours go with rows by position, so the second, #FF6700, belongs to Damaged. A fourth row would
 * need a fourth colour.
 */
const COLORS = ['#69BD7B', '#FF6700', '#ECC040'];

const supplies = new Store<{ name: string; count: number }>({
  type: new RecordType({ name: 'Supply', fields: [{ name: 'name' }, { name: 'count' }] }),
});
supplies.add([
  { name: 'Restored', count: 412 },
  { name: 'Damaged', count: 35 },
  { name: 'Not checked yet', count: 120 },
]);

type Row = { name: string; count: number };
const counts = (rows: readonly Row[]) => rows.map(({ count }) => count);
const textOf = ({ name, count }: Row) => `${name}: ${count}`;

/**
 * Both charts share the store, so a change to its rows concerns both. Only the bars get labels in
 * their settings; the names reach the pie through textOf, as in "Damaged: 35".
 */
export const charts: Section = {
  name: 'charts',
  title: 'Charts',
  items: () => [
    {
      xtype: 'chart',
      height: 300,
      store: supplies,
      colors: COLORS,
      textOf,
      settingsOf: (rows) => ({ type: 'pie', data: { datasets: [{ data: counts(rows), backgroundColor: COLORS }] } }),
    },
    {
      xtype: 'chart',
      height: 300,
      store: supplies,
      textOf,
      settingsOf: (rows) => ({
        type: 'bar',
        data: { labels: rows.map(({ name }) => name), datasets: [{ data: counts(rows), backgroundColor: COLORS }] },
      }),
    },
  ],
};
