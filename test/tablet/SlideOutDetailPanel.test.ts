/*
 * Checks a panel that slides open beside the rest of a screen: its width and bar when shrunk or
 * expanded, the side its bar takes, and what a tap on the bar sets off. Each test gets a new
 * horizontal container, 600 wide, to put panels in.
 */
import { SlideOutDetailPanel } from 'Mobile/view/SlideOutDetailPanel';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { beforeEach, expect, test } from 'vitest';

let around: ReturnType<typeof addScreen>;
const addScreen = () => new Root().add({ xtype: 'container', layout: 'hbox', width: 600, height: 300 });

beforeEach(() => {
  around = addScreen();
});

const arrows = { expandedIconCls: 'closes', shrunkIconCls: 'opens' };

test('a bar stays of it unless that is to go too', () => {
  around.add({ xtype: 'list', flex: 1 });
  const [bar, hidden] = [
    around.add(new SlideOutDetailPanel(arrows)),
    around.add(new SlideOutDetailPanel({ ...arrows, hideExpandableToolbarOnShrink: true })),
  ];
  // Gives the icon of a visible bar, or false for a hidden one, along with the panel's width.
  const looks = () => [bar, hidden].map((panel) => [panel.bar.isVisible && panel.bar.iconCls, panel.width]);
  const shrunk = [
    ['opens', 44],
    [false, 0],
  ];
  expect(looks()).toEqual(shrunk);
  for (const panel of [bar, hidden]) panel.expand();
  expect(looks()).toEqual([
    ['closes', 240],
    ['closes', 240],
  ]);
  for (const panel of [bar, hidden]) panel.shrink();
  expect(looks()).toEqual(shrunk);
});

test('the bar faces the rest of the screen, and leaves it to others what a tap does', () => {
  const panel = around.add(new SlideOutDetailPanel({ ...arrows, docked: 'left', title: 'Details' }));
  panel.expand();
  const sides = (['left', 'right', undefined] as const).map((side) => {
    panel.docked = side;
    return panel.bar.docked;
  });
  // The bar is on the side opposite to the panel's own; without a side it is on the left.
  expect(sides).toEqual(['right', 'left', 'left']);
  const heard: string[] = [];
  panel.on('slideoutdetailbarpressed', () => heard.push('panel'));
  around.on('tap', () => heard.push('screen'));
  panel.bar.element.querySelector<HTMLElement>('.ui-button-text')!.click();
  // The tap reaches the panel's listeners but not the container's, and the panel stays expanded
  // until someone calls `shrink`.
  expect([heard, panel.isExpanded]).toEqual([['panel'], true]);
});
