/*
 * Builds frames under one root and checks that content items are replaced while navigation items
 * add up, and that a frame on the lock layer fills the window.
 */
import { TovFrame } from 'Morlan/ux/TovFrame';
import { Root } from 'framework/ui/Root';
import { findById } from 'framework/ui/registry';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { expect, test } from 'vitest';

const root = new Root();

test('a frame replaces its content, and adds to its rail', () => {
  const frame = root.add(
    new TovFrame({ contentCls: 'kep-lock-container', contentItems: [{ xtype: 'label', id: 'old' }] }),
  );
  const content = frame.down('container.kep-frame-content')!;
  const rail = frame.down('toolbar.kep-frame-navigation-toolbar')!;
  expect(content.hasCls('kep-lock-container')).toBe(true);
  // A rail without items takes no room on the screen.
  expect(rail.element.checkVisibility()).toBe(false);

  frame.contentCls = '';
  frame.contentItems = [{ xtype: 'label', id: 'new' }];
  frame.navigationItems = [{ xtype: 'button', id: 'btnmainmenu' }];
  // Setting undefined here keeps the button already in the rail, and the next assignment adds to
  // it. For the content, undefined removes what is there, as the end of this test shows.
  frame.navigationItems = undefined;
  frame.navigationItems = [{ xtype: 'button', id: 'btnusermenu' }];
  expect(findById('old')).toBeUndefined();
  expect(content.items).toEqual([findById('new')]);
  expect(rail.items).toEqual([findById('btnmainmenu'), findById('btnusermenu')]);
  expect(rail.element.getBoundingClientRect().right).toBeLessThanOrEqual(content.element.getBoundingClientRect().left);

  frame.contentItems = undefined;
  expect(content.items).toEqual([]);
});

test('a frame as a lock screen covers all of the screen', () => {
  const { element } = root.add(new TovFrame({ layer: 'lock' }));
  const { left, top, width, height } = element.getBoundingClientRect();
  // Measured against the window, so the frame must not depend on the size of its parent.
  expect([left, top, width, height]).toEqual([0, 0, innerWidth, innerHeight]);
});
