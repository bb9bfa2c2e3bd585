/*
 * Drives a navigation view in a real browser through pushes, taps on its back button and pops, and
 * checks what it shows, destroys and reports. One root serves all tests; a fresh view is added to
 * it before each and destroyed after. The view's push and pop events go into `heard` as event,
 * item and number of views, so their order can be compared as a whole.
 */
import type { NavigationView } from 'framework/ui/NavigationView';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

let root: Root;
let navigation: NavigationView;
let heard: unknown[];

const back = () => page.getByRole('button', { name: 'Back' });
const title = () => page.getByRole('heading').element().textContent;
/**
 * A tap that follows too soon on another counts for nothing, as the double tap below shows, so the
 * tests wait this half second before the next one.
 */
const still = () => new Promise((done) => setTimeout(done, 500));

const push = (name: string) => navigation.push({ xtype: 'container', itemId: name }, name);

beforeAll(() => {
  root = new Root();
});
beforeEach(() => {
  heard = [];
  navigation = root.add({ xtype: 'navigationview', backButton: { label: 'Back' } });
  for (const event of ['push', 'pop'] as const) {
    navigation.on(event, ({ views }, { itemId }) => heard.push([event, itemId, views.length]));
  }
});
afterEach(() => root.removeAll({ destroy: true }));

test('leads from view to view and back, and ends those that it leaves', async () => {
  push('Poles');
  expect(back().elements()).toEqual([]);
  const pole = push('Pole');
  push('Bolts');
  await still();
  expect(title()).toBe('Bolts');
  await userEvent.click(back());
  expect([title(), navigation.activeItem]).toEqual(['Pole', pole]);
  await still();
  await userEvent.click(back());
  // Only `Poles` is left here, so this pop does nothing: `heard` gets no third pop.
  navigation.pop();
  expect([title(), pole.isDestroyed, back().elements()]).toEqual(['Poles', true, []]);
  expect(heard).toEqual([
    ['push', 'Poles', 1],
    ['push', 'Pole', 2],
    ['push', 'Bolts', 3],
    ['pop', 'Bolts', 2],
    ['pop', 'Pole', 1],
  ]);
});

test('goes back one view at a double tap', async () => {
  for (const name of ['Poles', 'Pole', 'Bolts']) push(name);
  await still();
  await userEvent.dblClick(back());
  expect(title()).toBe('Pole');
});

test('reports what was typed last while its view still stands', async () => {
  push('Poles');
  const form = navigation.push(
    { xtype: 'formpanel', itemId: 'Pole', items: [{ xtype: 'textfield', label: 'Height' }] },
    'Pole',
  );
  form.on('edit', () => heard.push([navigation.activeItem === form]));
  await userEvent.type(page.getByLabelText('Height'), '9');
  navigation.pop();
  // The two pushes are skipped. The edit has to come before the pop, while the form is still the
  // active item.
  expect(heard.slice(2)).toEqual([[true], ['pop', 'Pole', 1]]);
});
