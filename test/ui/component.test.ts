import { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import type { Container } from 'framework/ui/Container';
import { create } from 'framework/ui/factory';
import { html } from 'framework/ui/markup';
import { Root } from 'framework/ui/Root';
import { find, findAll, findById } from 'framework/ui/registry';
import { wire } from 'framework/ui/wiring';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

let root: Root;
const heard: string[] = [];
const note = (text: string) => () => heard.push(text);
const nextPainting = (component: Component) => new Promise((done) => component.once('painted', done));

beforeAll(() => {
  root = new Root();
});
beforeEach(() => {
  heard.length = 0;
});
afterEach(() => root.removeAll({ destroy: true }));

describe('a component', () => {
  test('is found by id, item id, type, class and place, also while no container holds it', () => {
    const pane = root.add<Container>({
      xtype: 'container',
      id: 'pane',
      items: [
        { xtype: 'button', itemId: 'go', cls: 'm-go' },
        { xtype: 'container', items: [{ xtype: 'button', itemId: 'go', id: 'inner' }] },
      ],
    });
    expect(findAll('#go').length).toBe(2);
    expect(findAll('#pane > #go')).toEqual([pane.items[0]]);
    expect(find('#pane > container > button')).toBe(findById('inner'));
    expect(find('button.m-go')).toBe(pane.items[0]);
    expect(pane.down('#inner')).toBe(findById('inner'));
    root.remove(pane);
    expect(findById('pane')).toBe(pane);
    pane.destroy();
    expect(findById('inner')).toBeUndefined();
  });

  test('tells handlers wired before it existed, and says initialize once, with its tree around it', () => {
    const release = [
      wire('#outer #late', 'initialize', note('initialize')),
      wire('#outer #late', 'hide', note('hide')),
    ];
    const inner: Container = create({ xtype: 'container', items: [{ xtype: 'button', id: 'late' }] });
    expect(heard).toEqual([]);
    const outer = root.add<Container>({ xtype: 'container', id: 'outer' });
    outer.add(inner);
    root.add(inner);
    outer.add(inner);
    findById('late')!.hide();
    expect(heard).toEqual(['initialize', 'hide']);
    for (const stop of release) stop();
  });

  test('is painted each time it becomes visible, and once more for who comes late', async () => {
    const box = root.add({ xtype: 'container', hidden: true, items: [{ xtype: 'label', id: 'word', text: 'a' }] });
    const word = findById('word')!;
    word.on('painted', note('painted'));
    box.show();
    await nextPainting(word);
    box.hide();
    await nextPainting(root);
    box.show();
    await nextPainting(word);
    await nextPainting(word);
    expect(heard).toEqual(['painted', 'painted']);
  });

  test('shows texts as text and template values escaped', () => {
    const label = root.add({ xtype: 'label', text: '<b>5 < 6</b><br>next' });
    expect(label.element.innerHTML).toBe('&lt;b&gt;5 &lt; 6&lt;/b&gt;<br>next');
    const drawn = root.add({
      xtype: 'component',
      template: (d) => html`<i title="${d.a}">${d.a}</i>`,
      data: { a: '"<' },
    });
    expect(drawn.element.querySelector('i')!.title).toBe('"<');
    expect(drawn.element.textContent).toBe('"<');
  });

  test('of an unknown type is logged and keeps its items or shows its field', () => {
    const stranger = root.add<Container>({ xtype: 'stranger', items: [{ xtype: 'button', id: 'kept' }] } as never);
    expect(stranger.down('#kept')).toBeInstanceOf(Button);
    const field = create({ xtype: 'stranger', name: 'JobCode', value: 'R&D' } as never);
    expect(field.element.textContent).toBe('R&D');
  });
});

describe('a tap', () => {
  test('goes from the innermost component outwards until one stops it', async () => {
    const outer = root.add<Container>({
      xtype: 'container',
      items: [
        { xtype: 'button', id: 'first', text: 'First' },
        { xtype: 'button', id: 'second', text: 'Second' },
        { xtype: 'button', id: 'off', text: 'Off', disabled: true },
      ],
    });
    outer.on('tap', note('outer'));
    findById('first')!.on('tap', note('first'));
    findById('second')!.on('tap', (_, tap) => tap.stop());
    findById('off')!.on('tap', note('off'));
    await userEvent.click(findById('first')!.element);
    await userEvent.click(findById('second')!.element);
    await userEvent.click(findById('off')!.element, { force: true });
    findById('first')!.element.focus();
    await userEvent.keyboard('{Enter}');
    expect(heard).toEqual(['first', 'outer', 'first', 'outer']);
  });

  test.each([
    [10, ['tap']],
    [13, []],
  ])('may move, by %i pixels', (distance, expected) => {
    const { element } = root.add({ xtype: 'button', text: 'Move' });
    findAll('button')[0]!.on('tap', note('tap'));
    const at = (clientX: number) => ({ bubbles: true, clientX, clientY: 5, detail: 1 });
    element.dispatchEvent(new PointerEvent('pointerdown', at(5)));
    element.dispatchEvent(new PointerEvent('pointermove', at(5 + distance)));
    element.dispatchEvent(new MouseEvent('click', at(5 + distance)));
    expect(heard).toEqual(expected);
  });
});

describe('a container', () => {
  test('shows one card and says which', () => {
    const cards: Container = create({
      xtype: 'container',
      layout: 'card',
      items: [
        { xtype: 'label', text: 'a' },
        { xtype: 'label', text: 'b' },
      ],
    });
    root.add(cards);
    const [a, b] = cards.items as [Component, Component];
    cards.on('activeitemchange', (_, item, previous) => heard.push(`${previous === a}-${item === b}`));
    b.on('activate', note('activate'));
    cards.activate(b, { type: 'slide' });
    expect([a.isVisible, b.isVisible, heard]).toEqual([false, true, ['activate', 'true-true']]);
    b.hide();
    cards.activeItem = b;
    expect(b.isVisible).toBe(true);
    const box = root.add<Container>({ xtype: 'container' });
    box.add(b);
    expect([cards.activeItem, a.isVisible, b.isVisible]).toEqual([a, true, true]);
  });

  test('takes a living component from another with its element and scroll position', () => {
    const rows = Array.from({ length: 50 }, (_, row) => ({ xtype: 'label' as const, text: `Row ${row}` }));
    const list: Container = create({ xtype: 'container', height: 200, scrollable: 'vertical', items: rows });
    root.add<Container>({ xtype: 'container', id: 'here', items: [list] });
    const there = root.add<Container>({ xtype: 'container', items: [{ xtype: 'label', text: 'top', docked: 'top' }] });
    list.element.scrollTop = 300;
    const { element } = list;
    there.insert(0, list);
    expect([list.parent, list.element, element.scrollTop]).toEqual([there, element, 300]);
    expect(findById('here')!.element.childElementCount).toBe(0);
  });

  test('docks items along its sides and moves them while it runs', () => {
    const box = root.add<Container>({
      xtype: 'container',
      height: 400,
      items: [
        { xtype: 'label', text: 'body', id: 'middle' },
        { xtype: 'button', text: 'bar', id: 'bar', docked: 'bottom' },
      ],
    });
    const top = (id: string) => findById(id)!.element.getBoundingClientRect().top;
    expect(top('bar')).toBeGreaterThan(top('middle'));
    findById('bar')!.docked = 'top';
    expect(top('bar')).toBeLessThan(top('middle'));
    box.remove(findById('bar')!, { destroy: true });
    expect(findById('bar')).toBeUndefined();
  });
});
