/*
 * Checks floating panels in a real browser: where they stand, what they cover, how they follow a
 * component, and when taps and keys get past them. Before each test the shared root gets a main
 * pane with a text field and a button, and the tap counter returns to zero; panels are added to
 * that pane and stay hidden until shown unless configured otherwise. Outcomes are read from the
 * rectangles the browser measures, from the element at a point and from the counter. The expected
 * positions rest on a viewport of 390 by 844 pixels.
 */
import { FloatingPanelBase } from 'Mobile/view/FloatingPanelBase';
import { FieldSelect } from 'Morlan/ux/FieldSelect';
import type { ChoiceField } from 'framework/ui/ChoiceField';
import type { Component } from 'framework/ui/Component';
import type { Container } from 'framework/ui/Container';
import { registerKinds } from 'framework/ui/factory';
import { paintedFrame } from 'framework/ui/frames';
import { showAlert } from 'framework/ui/MessageBox';
import { hideMask, showMask } from 'framework/ui/masks';
import type { Panel, PanelConfig, Point } from 'framework/ui/Panel';
import { Root } from 'framework/ui/Root';
import { findAll, findById } from 'framework/ui/registry';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

let root: Root;
let mainPane: Container;
let field: HTMLInputElement;
/**
 * Counts taps that got through to something behind a panel. Some tests add further listeners that
 * raise it, so that a leak anywhere in the pane shows.
 */
let taps: number;

function addPanel(config: PanelConfig = {}): Panel {
  // The settings come last and so win over the defaults; an explicit undefined removes a default,
  // which leaves the size to the sides and the content.
  return mainPane.add({ xtype: 'panel', modal: true, width: 200, height: 200, ...config });
}

/** What a finger hits in the middle of a component. */
function hit({ element }: Component): Element | null {
  const { left, top, width, height } = element.getBoundingClientRect();
  return document.elementFromPoint(left + width / 2, top + height / 2);
}

/** Touches a place, or the middle of an element. */
function touch(place: Element | DOMRect): void {
  // A rectangle can be passed for a place whose element may have gone. One without a size, such as
  // DOMRect(5, 5), is the point itself.
  const { left, top, width, height } = place instanceof Element ? place.getBoundingClientRect() : place;
  const at = { bubbles: true, clientX: left + width / 2, clientY: top + height / 2 };
  const target = document.elementFromPoint(at.clientX, at.clientY)!;
  // Both events go to the element found beforehand, even if the first one changes what lies there.
  target.dispatchEvent(new PointerEvent('pointerdown', { ...at, pointerType: 'touch' }));
  target.dispatchEvent(new MouseEvent('click', { ...at, detail: 1 }));
}

beforeAll(() => {
  // Needed before any test adds a component with the xtype 'fieldselect'.
  registerKinds(FieldSelect);
  root = new Root();
});
beforeEach(() => {
  taps = 0;
  mainPane = root.add({
    xtype: 'container',
    items: [
      { xtype: 'textfield', id: 'field' },
      { xtype: 'button', id: 'button', text: 'Behind' },
    ],
  });
  field = findById('field')!.element.querySelector('input')!;
  findById('button')!.on('tap', () => taps++);
});
afterEach(() => root.removeAll({ destroy: true }));

describe('a modal panel', () => {
  test('waits until it is shown, then keeps taps and keys from what lies behind, and gives the focus back', async () => {
    const panel = addPanel({ items: [{ xtype: 'button', text: 'Inside' }] });
    expect(panel.isVisible).toBe(false);
    await userEvent.click(field);
    panel.show();
    expect(panel.element.contains(document.activeElement)).toBe(true);
    // Forced, because the click is meant to land on whatever covers the button.
    await userEvent.click(findById('button')!.element, { force: true });
    // The tabs must stay within the panel; if they got out, 'b' could end up in the field, whose
    // value is 'c' at the end.
    await userEvent.keyboard('a{Tab}{Tab}{Tab}b');
    // From here the pane counts as well: a tap inside the panel must not bubble to the container
    // it belongs to.
    mainPane.on('tap', () => taps++);
    await userEvent.click(panel.items[0]!.element);
    panel.hide();
    expect(document.activeElement).toBe(field);
    await userEvent.keyboard('c');
    expect([taps, field.value]).toEqual([0, 'c']);
  });

  test.each([
    [true, false],
    [false, true],
  ])('with hideOnMaskTap %s: a tap beside it and Escape leave it shown: %s', async (hideOnMaskTap, stays) => {
    const panel = addPanel({ hideOnMaskTap });
    const leave = [
      () => userEvent.click(findById('button')!.element, { force: true }),
      () => userEvent.keyboard('{Escape}'),
    ];
    for (const step of leave) {
      // Shown again for each way of leaving, since the first may have hidden it.
      panel.show();
      await userEvent.click(panel.element);
      expect(panel.isVisible).toBe(true);
      await step();
      expect(panel.isVisible).toBe(stays);
    }
    // The tap that closes a panel is used up by it and doesn't also press the button beneath.
    expect(taps).toBe(0);
  });

  test('lies over those shown before it', () => {
    // Both stand in the same place. The first one added is shown last, so the order of showing
    // decides and not the order of adding.
    const [first, second] = [addPanel(), addPanel()];
    second.show();
    first.show();
    expect(hit(first)).toBe(first.element);
  });
});

test('a panel stands beside a component, and moves rather than leave the screen', () => {
  const target = mainPane.add({ xtype: 'component', width: 100, height: 40 });
  const panel = addPanel({ width: 200, height: 300 });
  // With a fixed position, left and top are pixels of the viewport.
  target.element.style.position = 'fixed';
  // The panel's own point is laid on the other point of the 100 by 40 target. At 250, 500 the
  // target's top right is 350, 500; the bottom right of a 200 by 300 panel put there gives 150,
  // 200. At 250, 700 the panel would start at 350, 700 and is moved back to 190, 544, where it
  // just fits.
  const cases: [at: [left: number, top: number], own: Point, other: Point, expected: [left: number, top: number]][] = [
    [[20, 30], 'top left', 'top right', [120, 30]],
    [[250, 500], 'bottom right', 'top right', [150, 200]],
    [[250, 500], 'bottom right', 'top center', [100, 200]],
    [[20, 400], 'center left', 'center right', [120, 270]],
    [[250, 700], 'top left', 'top right', [190, 544]],
    [[20, 30], 'bottom right', 'top right', [0, 0]],
  ];
  for (const [[left, top], own, other, expected] of cases) {
    Object.assign(target.element.style, { left: `${left}px`, top: `${top}px` });
    panel.showBeside(target, own, other);
    const box = panel.element.getBoundingClientRect();
    expect([box.left, box.top, box.width, box.height]).toEqual([...expected, 200, 300]);
  }
  // Rows that are measured only now don't push it over the button.
  Object.assign(target.element.style, { left: '250px', top: '500px' });
  panel.showBeside(target, 'bottom right', 'top right');
  // Being 40 taller, the panel must grow upwards, from a top of 200 to 160, because its bottom
  // edge is what touches the target.
  panel.height = 340;
  expect(panel.element.getBoundingClientRect().bottom).toBe(500);
});

test('a panel follows what it stands beside, and hides when that leaves the screen or is scrolled out of its form', async () => {
  const form = mainPane.add({ xtype: 'container', height: 300, scrollable: 'vertical' });
  const above = form.add({ xtype: 'component', height: 20 });
  const target = form.add({ xtype: 'component', width: 100, height: 40 });
  form.add({ xtype: 'component', height: 900 });
  const panel = addPanel();
  const distance = () => panel.element.getBoundingClientRect().top - target.element.getBoundingClientRect().bottom;
  // Two ways to lose the target: scrolled out of the form, and moved off the screen. The second is
  // not undone and therefore comes last.
  const steps = [
    () => form.element.scrollTo(0, 500),
    () => Object.assign(target.element.style, { translate: '0 2000px' }),
  ];
  for (const leave of steps) {
    form.element.scrollTo(0, 0);
    panel.showBeside(target, 'top left', 'bottom left');
    // Waits for the first painting, so that the changes below meet a panel that already stands in
    // its place.
    await new Promise((done) => panel.once('painted', done));
    for (const height of [120, 50]) {
      // Changing the height of what lies above moves the target without touching the target
      // itself.
      above.height = height;
      await expect.poll(distance).toBe(0);
    }
    expect(panel.isVisible).toBe(true);
    leave();
    await expect.poll(() => panel.isVisible).toBe(false);
  }
});

test('a panel looks after its place only while something may move, and then misses no frame', async () => {
  const form = mainPane.add({ xtype: 'container', height: 300, scrollable: 'vertical' });
  const above = form.add({ xtype: 'component', width: 100 });
  const notes = document.createElement('textarea');
  // Makes the text area grow with its text, which is needed for the last part of this test.
  notes.style.setProperty('field-sizing', 'content');
  form.add({ xtype: 'component' }).element.append(notes);
  const target = form.add({ xtype: 'component', width: 100, height: 40 });
  form.add({ xtype: 'component', height: 900 });
  const panel = addPanel({ width: 200, height: 300 });
  panel.showBeside(target, 'top left', 'bottom left');
  const distance = () => panel.element.getBoundingClientRect().top - target.element.getBoundingClientRect().bottom;
  // The spy still calls the real function and merely counts how often a frame is asked for.
  const frames = vi.spyOn(window, 'requestAnimationFrame');
  // Resolves once 300 ms have passed without a request for a frame. Each retry clears the count
  // first, so earlier requests don't matter.
  const rest = () =>
    vi.waitFor(async () => {
      frames.mockClear();
      await new Promise((done) => setTimeout(done, 300));
      expect(frames).not.toHaveBeenCalled();
    });
  const moves = [
    () => above.setContent('A text that has loaded'),
    () => form.insert(0, { xtype: 'component', height: 30 }),
    () => form.element.scrollTo(0, 40),
    () => Object.assign(form.element.style, { transition: 'translate 200ms', translate: '0 100px' }),
  ];
  for (const move of moves) {
    // Each move starts from rest, so the panel has to notice it and begin to follow by itself.
    await rest();
    const before = target.element.getBoundingClientRect().top;
    move();
    // At 60 frames a second, 20 frames take about 333 ms, which outlasts the transition of 200 ms.
    for (let frame = 0; frame < 20; frame++) {
      await paintedFrame();
      // Within half a pixel, as positions during a transition are fractions.
      expect(distance()).toBeCloseTo(0, 0);
    }
    // Had the target not moved, a distance of zero would prove nothing.
    expect(target.element.getBoundingClientRect().top).not.toBe(before);
  }
  // The crew's place on the map changes each second.
  await rest();
  above.element.title = 'moves nothing';
  await new Promise((done) => setTimeout(done, 300));
  // A change to an attribute may wake the panel briefly. Looking in every frame for 300 ms would
  // take about 18 requests at 60 frames a second.
  expect(frames.mock.calls.length).toBeLessThan(10);
  // A field that grows, or a picture that has loaded, tells nobody.
  await rest();
  notes.value = 'one\ntwo\nthree\nfour';
  // Directly after the change the panel is still in its old place; it catches up without having
  // been told.
  expect(distance()).not.toBeCloseTo(0, 0);
  await expect.poll(distance).toBeCloseTo(0, 0);
  frames.mockRestore();
});

test('the options of a field are as wide as it, and stand above it where there is no room below', () => {
  const options = Array.from({ length: 20 }, (_, value) => ({ text: `Pole ${value}`, value }));
  const select = mainPane.add({ xtype: 'fieldselect', width: 300, options }) as ChoiceField;
  select.element.style.position = 'fixed';
  // At 700 there are at most 144 pixels left below on a screen 844 high, too few for a list of
  // 225.
  for (const [top, side] of [
    [100, 'below'],
    [700, 'above'],
  ] as const) {
    select.element.style.top = `${top}px`;
    select.showPicker();
    const field = select.element.querySelector('.ui-input')!.getBoundingClientRect();
    const list = document.querySelector('.ui-shown > .tov-tw-field-select-overlay')!.getBoundingClientRect();
    expect([list.left, list.width, list.height]).toEqual([field.left, field.width, 225]);
    expect(side === 'below' ? list.top - field.bottom : field.top - list.bottom).toBe(0);
  }
});

describe('for a moment, a finger does nothing', () => {
  const ok = () => document.querySelector('dialog button');
  // Meant for polling: it touches again and again until the pause is over and the touch takes
  // effect.
  const touchUntil = (place: DOMRect, isDone: () => boolean) => {
    touch(place);
    return isDone();
  };

  test('to what has just appeared, nor to what it uncovered with its last tap', async () => {
    const panel = addPanel({ hideOnMaskTap: true, items: [{ xtype: 'button', text: 'Close' }] });
    const close = panel.items[0]!;
    close.on('tap', () => panel.hide());
    // Each entry tells how to open something, which button closes it and whether it is open, so
    // that a panel and a message box go through the same steps.
    const steps: [open: () => void, button: () => Element | null, isOpen: () => boolean][] = [
      [() => panel.show(), () => close.element, () => panel.isVisible],
      [() => void showAlert('Error', 'Not valid'), ok, () => !!ok()],
    ];
    // Fills the screen behind both, so any touch that gets through is counted.
    const behind = mainPane.add({ xtype: 'component' });
    Object.assign(behind.element.style, { position: 'fixed', inset: 0 });
    behind.on('tap', () => taps++);
    for (const [open, button, isOpen] of steps) {
      open();
      touch(button()!);
      // A touch beside the panel would hide it as well, so this too must be ignored at first.
      touch(new DOMRect(5, 5));
      expect(isOpen()).toBe(true);
      // Measured while the button exists; after closing, the same spot belongs to what lies
      // behind.
      const spot = button()!.getBoundingClientRect();
      await expect.poll(() => touchUntil(spot, () => !isOpen())).toBe(true);
      touch(spot);
      expect(taps).toBe(0);
      // The pause after closing applies around the last tap: 40 pixels below the button a touch
      // counts at once, while the spot itself has to wait.
      touch(new DOMRect(spot.left, spot.bottom + 40));
      expect(taps).toBe(1);
      await expect.poll(() => touchUntil(spot, () => taps > 1)).toBe(true);
      taps = 0;
    }
  });

  test('where something stood that went by itself, and everything elsewhere', async () => {
    const button = findById('button')!;
    const bubble = addPanel({ modal: false, layer: 'panel', slide: 'left', height: 40, top: 0 });
    bubble.show();
    touch(button.element);
    expect(taps).toBe(1);
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done, 20)));
    bubble.hide();
    touch(button.element);
    expect(taps).toBe(2);
    // Added now so that a touch on the pane itself is counted too, not just one on the button.
    mainPane.on('tap', () => taps++);
    // The middle of where the bubble stood: 200 wide and centred on 390, it reached from 95 to
    // 295, with a height of 40 from the top.
    touch(new DOMRect(195, 20));
    expect(taps).toBe(2);
  });
});

test('panels stand where their sides say, otherwise in the middle', () => {
  const box = (config: PanelConfig) => {
    // Each call adds one more panel and leaves the earlier ones open, which doesn't matter because
    // rectangles are measured and not hits.
    const panel = addPanel(config);
    panel.show();
    const { left, top, width, height } = panel.element.getBoundingClientRect();
    return [left, top, width, height].map(Math.round);
  };
  // Centred in both directions: (390 - 200) / 2 is 95 and (844 - 200) / 2 is 322.
  expect(box({})).toEqual([95, 322, 200, 200]);
  expect(box({ top: '25%' })).toEqual([95, 211, 200, 200]);
  const long = { xtype: 'component', height: 2000 } as const;
  // Without a height the panel takes that of its content, but ends at the edge of the screen: 844
  // - 211 leaves 633 of the 2000.
  expect(box({ top: '25%', height: undefined, items: [long] })).toEqual([95, 211, 200, 633]);
  expect(box({ left: 300, top: 0, width: undefined, items: [{ xtype: 'component', width: 500 }] })).toEqual([
    300, 0, 90, 200,
  ]);
  // Opposite sides together give the size: 10% of 390 is 39 on either side, which leaves 312.
  expect(box({ width: undefined, height: undefined, left: '10%', right: '10%', top: 0, bottom: 0 })).toEqual([
    39, 0, 312, 844,
  ]);
  expect(box({ right: 0, bottom: 0, width: '50%' })).toEqual([195, 644, 195, 200]);
});

test('a panel belongs to its container, wherever that stands', async () => {
  const panel = addPanel({ slide: 'bottom' });
  // Adding the panel here moves it out of the main pane and into a container that is still hidden.
  const box = root.add({ xtype: 'container', hidden: true, items: [panel] });
  panel.show();
  // Though shown, the panel is not visible while its container is hidden, and must not block the
  // main pane either.
  expect([panel.isVisible, hit(mainPane)]).toEqual([false, mainPane.element]);
  let painted = 0;
  panel.on('painted', () => painted++);
  for (const times of [1, 2]) {
    box.show();
    // The panel itself is not shown again; the return of its container is enough for it to report
    // that it was painted.
    await expect.poll(() => painted).toBe(times);
    box.hide();
    await new Promise((done) => root.once('painted', done));
  }
  box.show();
  // Taken off while the panel is open, the container must leave nothing lying over the main pane.
  root.remove(box);
  expect(hit(mainPane)).toBe(mainPane.element);
  box.destroy();
  expect(document.querySelectorAll('.ui-panel').length).toBe(0);
});

test.each(['destroyed', 'taken off'])(
  'a screen that is %s with its panel open leaves the rest to taps',
  async (end) => {
    const screen = root.add({
      xtype: 'container',
      items: [
        { xtype: 'panel', modal: true, width: 100, height: 100, hidden: false },
        { xtype: 'fieldselect', options: [{ text: 'Elm', value: 1 }] },
      ],
    });
    // Now two things lie over the screen, the modal panel and the open options, and both have to
    // go with it.
    (screen.items[1] as ChoiceField).showPicker();
    if (end === 'destroyed') screen.destroy();
    else root.remove(screen);
    // Not forced, so the click has to find the button uncovered.
    await userEvent.click(findById('button')!.element);
    expect(taps).toBe(1);
  },
);

test('a lock screen lies over panels and masks, and hiding all else of the screen leaves it', () => {
  const panel = addPanel();
  const lock = mainPane.add({ xtype: 'panel', layer: 'lock', hidden: false, left: 0, right: 0, top: 0, bottom: 0 });
  panel.show();
  showMask('screen');
  expect(hit(panel)).toBe(lock.element);
  // The lock screen belongs to the main pane, so hiding the other items of the root must not hide
  // it.
  for (const item of root.items) item.hidden = item !== mainPane;
  expect(hit(panel)).toBe(lock.element);
  mainPane.remove(lock);
  // With the lock gone the mask still lies over the panel, so it has to be lifted before the panel
  // can be hit.
  hideMask('screen');
  expect(hit(panel)).toBe(panel.element);
});

test('all panels of the screens are found by their base, and a panel without settings is a plain container', () => {
  // A subclass with nothing of its own: its size comes from the base, and it must still be found
  // under the name of the base.
  class NotesPanel extends FloatingPanelBase {}
  const notes = mainPane.add(new NotesPanel());
  notes.show();
  // Given no settings for its place or size, it is visible without being shown and sits directly
  // in the pane's element. The search by the base doesn't find it, so it stays visible.
  const plain = mainPane.add({ xtype: 'panel', items: [{ xtype: 'label', text: 'Meter' }] });
  expect([notes.width, notes.height]).toEqual([273, 591]);
  for (const panel of findAll('floatingPanelBase')) panel.hide();
  expect([notes.isVisible, plain.isVisible, plain.element.parentElement]).toEqual([false, true, mainPane.element]);
});
