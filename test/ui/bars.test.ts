/*
 * Lays out title bars, toolbars, segmented buttons and tab panels in a real browser and measures
 * or taps them as a user would. One root holds whatever a test adds and is emptied after it, while
 * listeners write what they are told into a shared list that is cleared before each test. Widths
 * and positions come from the layout, so the style sheets imported here are part of what is
 * tested. The last test tries the icons of the style sheet itself.
 */
import type { Button } from 'framework/ui/Button';
import type { Component } from 'framework/ui/Component';
import type { Container } from 'framework/ui/Container';
import type { Item } from 'framework/ui/factory';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/icons/icons.css';
import icons from 'resources/icons/icons.css?raw';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

let root: Root;
const heard: string[] = [];

beforeAll(() => {
  root = new Root();
});
beforeEach(() => {
  heard.length = 0;
});
afterEach(() => root.removeAll({ destroy: true }));

const boxOf = (element: Element) => element.getBoundingClientRect();
const middleOf = (element: Element) => boxOf(element).left + boxOf(element).width / 2;
const texts = (container: Container) => container.items.map((item) => item.element.textContent);

describe('a title bar', () => {
  const buttons: Item[] = [
    { xtype: 'button', docked: 'left', text: 'Abbrechen' },
    { xtype: 'button', docked: 'right', iconCls: 'menu' },
  ];

  test.each([
    ['Jobs', true],
    ['Zählerwechsel im Mehrfamilienhaus Lindenstraße', false],
  ])('shows "%s" between its buttons, in the very middle if there is room', (title, isCentred) => {
    const bar = root.add({ xtype: 'titlebar' });
    bar.title = title;
    bar.add(...buttons);
    const heading = bar.element.querySelector('h1')!;
    const [left, right] = bar.items.map(({ element }) => boxOf(element));
    expect(heading.textContent).toBe(title);
    // Less than a pixel counts as centred, since layout may give fractions. The long title can't
    // be centred: the button with text on the left takes more room than the icon on the right, so
    // the free space is off the middle.
    expect(Math.abs(middleOf(heading) - middleOf(bar.element)) < 1).toBe(isCentred);
    expect(boxOf(heading).left).toBeGreaterThanOrEqual(left!.right);
    expect(boxOf(heading).right).toBeLessThanOrEqual(right!.left);
    expect(right!.right).toBeLessThanOrEqual(boxOf(bar.element).right);
  });

  test('gives its title the room of the text beside an icon, which a screen reader still reads', async () => {
    const text = 'Zurück zur Auftragsliste';
    const bar = root.add({
      xtype: 'titlebar',
      title: 'Zählerwechsel im Mehrfamilienhaus Lindenstraße',
      items: [{ xtype: 'button', docked: 'left', iconCls: 'kep-icon-chevron-left', text }],
    });
    const back = bar.items[0]!;
    // At 44 pixels the icon stands alone, yet the button is still found by its text. With a bar of
    // 800 pixels there is room for both, and the text shows again.
    expect(back.width).toBe(44);
    await expect.element(page.getByRole('button', { name: text })).toBe(back.element);
    bar.width = 800;
    expect(back.width).toBeGreaterThan(150);
  });
});

test('a toolbar keeps buttons with long texts whole and apart on a phone', () => {
  const bar = root.add({
    xtype: 'toolbar',
    items: ['Ablehnen', 'Arbeit unterbrechen', 'Fertigstellungszeit', 'Çalışma geçmişi'].map((text) => ({
      xtype: 'button',
      text,
    })),
  });
  let previous: DOMRect | undefined;
  for (const { element } of bar.items) {
    const box = boxOf(element);
    // A text that is cut off would make the scroll width larger than the visible one.
    expect(element.scrollWidth).toBeLessThanOrEqual(element.clientWidth);
    expect(box.right).toBeLessThanOrEqual(boxOf(bar.element).right);
    // Buttons may wrap, so each has to start to the right of the one before or below it. The first
    // has nothing to be compared with.
    expect(!previous || box.left >= previous.right || box.top >= previous.bottom).toBe(true);
    previous = box;
  }
});

describe('a segmented button', () => {
  const add = () => {
    const group = root.add({
      xtype: 'segmentedbutton',
      items: [
        { xtype: 'button', text: 'Details' },
        { xtype: 'button', text: 'Map', pressed: true },
        { xtype: 'button', text: 'Forms' },
      ],
    });
    // The listener comes after the group is built, so the button pressed from the start is not
    // reported. Changes are told in the order of the buttons, not first off and then on.
    group.on('toggle', (_, { text }, pressed) => heard.push(`${text} ${pressed ? 'on' : 'off'}`));
    return { group, buttons: group.items as Button[] };
  };

  test('has one button pressed, by a tap, from code or by key, and tells what has changed', async () => {
    const { group, buttons } = add();
    await userEvent.click(buttons[0]!.element);
    // A second tap on the pressed button neither releases it nor says anything. Splice reads the
    // list and empties it for the next step.
    await userEvent.click(buttons[0]!.element);
    expect(heard.splice(0)).toEqual(['Details on', 'Map off']);
    group.press(1);
    expect(heard.splice(0)).toEqual(['Details off', 'Map on']);
    // The focus is still on the first button, which was tapped, although code has pressed the
    // second. Left from the first wraps around to the last, so Enter presses Forms.
    await userEvent.keyboard('{ArrowLeft}{Enter}');
    expect(buttons.map(({ pressed }) => pressed)).toEqual([false, false, true]);
    expect(heard).toEqual(['Map off', 'Forms on']);
  });

  test('too wide for its place shows what is pressed whole, and the page around it stays where it is', async () => {
    // The group lies below a block of 400 pixels in a window of 200, so it is out of sight.
    // Bringing its pressed button into view must scroll the row alone; if it moved the outer
    // container, scrollTop would no longer be 0.
    const screen = root.add({ xtype: 'container', scrollable: true, height: 200 });
    screen.add({ xtype: 'component', height: 400 });
    const group = screen.add({
      xtype: 'segmentedbutton',
      width: 200,
      items: ['Details', 'Map', 'Forms', 'Attachments'].map((text) => ({
        xtype: 'button',
        text,
        pressed: text === 'Attachments',
      })),
    });
    const isWhole = (index: number) => {
      const [row, button] = [boxOf(group.element), boxOf(group.items[index]!.element)];
      return button.left >= row.left && button.right <= row.right;
    };
    await expect.poll(() => isWhole(3)).toBe(true);
    group.press(0);
    expect([isWhole(0), isWhole(3), screen.element.scrollTop]).toEqual([true, false, 0]);
    // Pushes the first button partly out of the row. It is pressed already, so the tap changes
    // nothing but still has to bring it back whole.
    group.element.scrollLeft = 40;
    group.items[0]!.element.click();
    expect(isWhole(0)).toBe(true);
  });

  test('gives its buttons away and takes them back alive, in any order', async () => {
    const { group, buttons } = add();
    // Copied first, because the list of items changes when the group is emptied. Without destroy
    // the buttons live on, and Map is still pressed when it returns, as its "off" shows.
    const [details, map] = [...buttons];
    group.removeAll();
    group.add(map!, details!);
    await userEvent.click(details!.element);
    expect([texts(group), heard]).toEqual([
      ['Map', 'Details'],
      ['Map off', 'Details on'],
    ]);
  });
});

test('a tab panel brings the card of the tapped tab to the front, and tabs go with their cards', async () => {
  const panel = root.add({
    xtype: 'tabpanel',
    activeItem: 1,
    items: [
      { xtype: 'label', itemId: 'emergency', tab: { text: 'Emergency' } },
      { xtype: 'label', itemId: 'regular', tab: { text: 'Regular' } },
    ],
  });
  const [emergency, regular] = panel.items as [Component, Component];
  const tabs = () =>
    [...panel.element.querySelectorAll('[role=tab]')].map((tab) => [tab.textContent, tab.ariaSelected]);
  panel.on('activeitemchange', (_, card, previous) => heard.push(`${previous?.itemId}-${card?.itemId}`));
  // The badge is part of the text of the tab, which is why it reads "Emergency2" below.
  panel.tabOf(emergency)!.badgeText = 2;
  await userEvent.click(panel.tabOf(emergency)!.element);
  expect(heard).toEqual(['regular-emergency']);
  panel.insert(1, { xtype: 'label', tab: { text: 'New' } });
  expect(tabs()).toEqual([
    ['Emergency2', 'true'],
    ['New', 'false'],
    ['Regular', 'false'],
  ]);
  // Adding the card elsewhere takes it out of the panel, and its tab goes too. Removing the card
  // in front then leaves the new one, which has to be selected.
  root.add(regular);
  panel.remove(emergency);
  expect(tabs()).toEqual([['New', 'true']]);
});

test('buttons in an equal row are all as wide as the widest', () => {
  const row = root.add({
    xtype: 'container',
    cls: 'ui-equal',
    items: [
      { xtype: 'button', text: 'OK' },
      { xtype: 'button', text: 'Remind me later' },
    ],
  });
  expect(row.items[0]!.width).toBe(row.items[1]!.width);
});

test('every icon class has its drawing', async () => {
  // Takes each class name that begins a line in the raw style sheet, so a rule that is indented
  // would not be tried.
  const names = [...icons.matchAll(/^\.([\w-]+)/gm)].map(([, name]) => name!);
  const icon = root.add({ xtype: 'component' }).element;
  const drawings = names.map((name) => {
    icon.className = name;
    // The value has the form url("…"), so five characters are cut off in front and two at the end.
    return getComputedStyle(icon).getPropertyValue('--icon').slice(5, -2);
  });
  // Classes that share a drawing are tried once. The source is passed along as the message, so a
  // failure shows which drawing is broken.
  for (const source of new Set(drawings)) {
    const picture = document.createElement('img');
    picture.src = source;
    await expect(picture.decode(), source).resolves.toBeUndefined();
  }
});
