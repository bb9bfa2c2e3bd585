/*
 * Shows 60 records in a grid that is too small for them in both directions and checks what can be
 * seen of cells, rows and header. The store and the grid are made once and shared by the tests,
 * which run in order and leave the grid scrolled.
 */
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import { Grid } from 'framework/ui/Grid';
import { html } from 'framework/ui/markup';
import { Root } from 'framework/ui/Root';
import { expect, test } from 'vitest';

const store = new Store({ type: new RecordType({ name: 'Test.Meter', fields: [{ name: 'id' }, { name: 'place' }] }) });
// Id 0 is falsy, so just the first record gets markup as its place. It has to appear as escaped
// text.
store.add(Array.from({ length: 60 }, (_, id) => ({ id, place: id ? `${id} Mill Lane` : '<i>Yard</i>' })));

/**
 * Two columns of 200 pixels in a width of 300 force the grid to scroll sideways.
 */
const grid = new Root().add(
  new Grid({
    store,
    height: 400,
    width: 300,
    columns: [
      { field: 'id', text: 'Number', width: 200, draw: (id) => html`<b>${id}</b>` },
      { field: 'place', text: 'Place', width: 200 },
    ],
  }),
);
const header = grid.element.querySelector('.ui-grid-header')!;

test('cells show text, unless their column draws them', () => {
  const cells = [...grid.rowOf(store.first!)!.querySelectorAll('[role=gridcell]')];
  expect(cells.map(({ innerHTML }) => innerHTML)).toEqual(['<b>0</b>', '&lt;i&gt;Yard&lt;/i&gt;']);
});

// The last row comes first, so that the first one has to be scrolled back from under the header.
test.each([
  { which: 'last', record: store.last! },
  { which: 'first', record: store.first! },
])('the $which row can be seen whole, under the header', ({ record }) => {
  grid.bringIntoView(record);
  const row = grid.rowOf(record)!.getBoundingClientRect();
  const room = [header.getBoundingClientRect().bottom, grid.element.getBoundingClientRect().bottom];
  // One pixel of tolerance allows for fractions in the layout.
  expect([row.top >= room[0]! - 1, row.bottom <= room[1]! + 1]).toEqual([true, true]);
});

test('columns that have no room keep their width, and the header scrolls along', () => {
  grid.element.scrollLeft = 1000;
  const [places, cells] = [header, grid.rowOf(store.first!)!].map((row) => row.querySelector('span:last-child')!);
  const { left, width } = places!.getBoundingClientRect();
  expect([width >= 200, left]).toEqual([true, cells!.getBoundingClientRect().left]);
});
