/*
 * Checks in a real browser how masks over a pane or the whole screen block taps, keys and focus,
 * and how they come off again. The tests share one root; a fresh pane with a scrolling form and a
 * button beside it is built before each test and destroyed after it. A test puts masks on, acts as
 * a user or as code would, and then judges by what the browser reports: the element at a point,
 * the focused element, computed styles and the text of the mask elements. Masks are kept per
 * target and work name, so they must be lifted under the name they were shown with.
 */
import { RecordType } from 'framework/data/RecordType';
import { Store } from 'framework/data/Store';
import type { Component } from 'framework/ui/Component';
import type { Container } from 'framework/ui/Container';
import { showAlert } from 'framework/ui/MessageBox';
import { html } from 'framework/ui/markup';
import { busyMask, hideAllBusyMask, hideMask, type Masked, showMask } from 'framework/ui/masks';
import { Root } from 'framework/ui/Root';
import { findById } from 'framework/ui/registry';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

let root: Root;
let pane: Container;
let form: Container;
let field: HTMLInputElement;

/** Whether a finger reaches the middle of a component. */
function isReached({ element }: Component): boolean {
  // A point outside the viewport yields null, and contains(null) is false, so a component that is
  // off the screen counts as not reached. A hit on a child counts as reached.
  const { left, top, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}

/**
 * The order is that of the document, not the order in which the masks were shown.
 */
const textsShown = () => [...document.querySelectorAll<HTMLElement>('.ui-mask')].map((mask) => mask.textContent);

beforeAll(() => {
  root = new Root();
});
beforeEach(() => {
  pane = root.add({
    xtype: 'container',
    items: [
      {
        xtype: 'container',
        id: 'form',
        height: 200,
        scrollable: 'vertical',
        items: [
          { xtype: 'textfield', id: 'field' },
          { xtype: 'component', height: 900 },
        ],
      },
      { xtype: 'button', id: 'beside', text: 'Beside' },
    ],
  });
  // Looked up before each test, because the components of the previous one are destroyed.
  form = findById('form') as Container;
  field = findById('field')!.element.querySelector('input')!;
});
afterEach(() => {
  // Without a name this lifts the nameless mask, so a test that masks the screen under a work name
  // has to lift that one itself.
  hideMask('screen');
  root.removeAll({ destroy: true });
});

test('works mask the same pane without lifting each other, and anybody lifts a mask by its name', () => {
  // The second call reuses the name and so replaces the text. The nameless mask comes later and
  // its text shows in front, but still as a single mask element.
  showMask(form, { work: 'order download', text: 'Loading order 1 of 3' });
  showMask(form, { work: 'order download', text: 'Loading order 2 of 3' });
  showMask(form);
  expect(textsShown()).toEqual(['Loading...']);
  showMask(form, { text: 'Saving' });
  // This lifts the nameless mask, whose text had become 'Saving'. The second call and the unknown
  // name 'map' find nothing and must leave 'order download' alone.
  hideMask(form);
  hideMask(form);
  hideMask(form, 'map');
  expect(textsShown()).toEqual(['Loading order 2 of 3']);
  hideMask(form, 'order download');
  expect(textsShown()).toEqual([]);
});

test('a masked pane takes no taps and no keys, however it scrolls, and then has the focus again', async () => {
  await userEvent.type(field, 'a');
  showMask(form);
  form.element.scrollTop = 500;
  // A field added after the mask went up has to be blocked as well, even when code focuses it
  // directly.
  form.add({ xtype: 'textfield', id: 'late' });
  await userEvent.keyboard('b');
  findById('late')!.element.querySelector('input')!.focus();
  expect(form.element.contains(document.activeElement)).toBe(false);
  expect(isReached(findById('beside')!)).toBe(true);
  const { left, top, right, bottom } = form.element.getBoundingClientRect();
  // One pixel inside two opposite corners: a mask that scrolled away with the content would leave
  // one of them open.
  for (const [x, y] of [
    [left + 1, top + 1],
    [right - 1, bottom - 1],
  ] as const) {
    expect(document.elementFromPoint(x, y)!.className).toContain('ui-mask');
  }
  hideMask(form);
  // No click comes before this key, so it reaches the field only if lifting the mask gave the
  // focus back. The missing 'b' in 'ad' shows that the earlier key was swallowed.
  await userEvent.keyboard('d');
  expect(field.value).toBe('ad');
});

test('a mask covers a plain component, and a scrolled list that is emptied, and nothing else', async () => {
  const summary = pane.add({ xtype: 'component', height: 60, padding: 10 });
  const store = new Store({ type: new RecordType({ name: 'Row', idField: 'id' }) });
  store.add(Array.from({ length: 200 }, (_, id) => ({ id })));
  const list = pane.add({ xtype: 'list', height: 200, store, rowTemplate: ({ id }) => html`${id}` });
  // Scrolled to the last of 200 rows, so that emptying the list changes the scroll position under
  // the mask.
  list.bringIntoView(store.getAt(199)!);
  const boxes = [summary, list].map(({ element }) => element);
  const isCovered = (box: HTMLElement) => {
    const [outer, mask] = [box, box.querySelector('.ui-mask')!].map((one) => one.getBoundingClientRect());
    return outer!.top === mask!.top && outer!.width === mask!.width && outer!.height === mask!.height;
  };
  for (const masked of [summary, list]) showMask(masked);
  expect(boxes.map(isCovered)).toEqual([true, true]);
  store.removeAll();
  // The list drops its rows later, so this waits until its content is no taller than its own 200
  // pixels.
  await expect.poll(() => list.element.scrollHeight).toBe(200);
  expect(boxes.map(isCovered)).toEqual([true, true]);
  expect(isReached(findById('beside')!)).toBe(true);
});

test('what turns, is pulled or tapped by itself does nothing under a mask', async () => {
  const heard: string[] = [];
  const carousel = pane.add({
    xtype: 'carousel',
    height: 200,
    items: [{ xtype: 'list', pullRefresh: true }, { xtype: 'label' }],
  });
  carousel.items[0]!.on('latestfetched' as never, () => heard.push('latest'));
  // The pane lies outside the masks, so its listener also catches a tap that bubbles up from the
  // carousel.
  for (const one of [pane, carousel]) one.on('tap', () => heard.push('tap'));
  showMask(carousel);
  // The list gets its own mask so that the touches sent to it below bubble through the list, where
  // a pull would be noticed.
  showMask(carousel.items[0]!);
  const mask = carousel.items[0]!.element.querySelector('.ui-mask')!;
  await userEvent.click(carousel.element);
  // A drag of 290 pixels to the left would otherwise turn to the second card.
  await userEvent.dragAndDrop(carousel.element, carousel.element, {
    sourcePosition: { x: 300, y: 50 },
    targetPosition: { x: 10, y: 50 },
  });
  for (const [type, clientY] of [
    ['touchstart', 10],
    ['touchmove', 300],
    ['touchend', 300],
  ] as const) {
    const touches = [new Touch({ identifier: 1, target: mask, clientY })];
    mask.dispatchEvent(new TouchEvent(type, { bubbles: true, touches }));
  }
  carousel.element.focus();
  await userEvent.keyboard('{ArrowRight}');
  expect([heard, carousel.activeIndex]).toEqual([[], 0]);
});

test('a mask stays over a template that draws anew', async () => {
  const summary = pane.add({ xtype: 'component', template: (text) => html`${text}`, data: 'Order 1' });
  showMask(summary);
  summary.data = 'Order 2';
  await expect.poll(textsShown).toEqual(['Loading...']);
  // The exact markup shows both that the new data was drawn and that the mask left no element
  // behind.
  hideMask(summary);
  expect(summary.element.innerHTML).toBe('Order 2');
});

test('the focus comes back through masks and messages that overlap, but is not taken from anybody', async () => {
  field.focus();
  showMask(form);
  showMask('screen');
  // The form is free again while the screen mask still covers it, and then the message outlasts
  // that mask. The field gets the focus back once the last of the three has gone.
  hideMask(form);
  const answer = showAlert('Error', 'Not valid');
  hideMask('screen');
  await userEvent.click(page.getByRole('button', { name: 'OK' }));
  await answer;
  expect(document.activeElement).toBe(field);
  showMask(form);
  // Tab moves the focus on to the button beside the form, and lifting the mask must then leave it
  // there.
  await userEvent.keyboard('{Tab}');
  hideMask(form);
  expect(document.activeElement).toBe(findById('beside')!.element);
});

test.each([false, true])('the card that shows has the focus of the one that went (behind a mask: %s)', (isMasked) => {
  const cards = pane.add({ xtype: 'container', layout: 'card' }) as Container;
  const [first, second] = [1, 2].map(() => cards.add({ xtype: 'container', items: [{ xtype: 'textfield' }] }));
  first!.element.querySelector('input')!.focus();
  if (isMasked) showMask(pane);
  cards.activeItem = second;
  hideMask(pane);
  // The focus goes to the card itself, not to the text field in it. In the unmasked run the lift
  // before this has nothing to do.
  expect(document.activeElement).toBe(second!.element);
});

test('what covers the main pane or the whole screen covers the panels over it', () => {
  const panel = pane.add({ xtype: 'panel', modal: true, width: 200, height: 200 });
  panel.show();
  for (const masked of [pane, 'screen'] satisfies Masked[]) {
    showMask(masked, { spinner: false, dim: false });
    expect(isReached(panel)).toBe(false);
    hideMask(masked);
    expect(isReached(panel)).toBe(true);
  }
});

test('a mask shows a spinner, a text, dims or only blocks', () => {
  const look = () => {
    const mask = document.querySelector<HTMLElement>('.ui-mask')!;
    const isDim = getComputedStyle(mask).backgroundColor !== 'rgba(0, 0, 0, 0)';
    return [
      mask.querySelector('progress')!.checkVisibility(),
      mask.querySelector('span')!.checkVisibility() ? mask.textContent : '',
      isDim,
    ];
  };
  // The default text comes with the spinner: without a spinner and a text, nothing is written.
  for (const [mask, expected] of [
    [{}, [true, 'Loading...', true]],
    [{ text: '' }, [true, '', true]],
    [{ text: 'Map', dim: false }, [true, 'Map', false]],
    [{ spinner: false }, [false, '', true]],
    [{ spinner: false, dim: false }, [false, '', false]],
  ] as const) {
    // The same mask is shown again without being lifted, so each call has to reset what the one
    // before set. After 'Map' without dimming, the next entry is dim again.
    showMask(form, mask);
    expect(look()).toEqual(expected);
  }
});

test('a failure lifts all busy masks at once, not those that only block, and one that was lifted comes back', () => {
  showMask('screen', { work: 'sign-in', text: 'Signing in...' });
  showMask(form, { work: 'download', spinner: false });
  showMask(form);
  // Noted before the lift, since busyMask gives undefined afterwards; handing it back to showMask
  // restores the text.
  const noted = busyMask('screen')!;
  hideAllBusyMask();
  // The field is still not reached, because the 'download' mask has no spinner and so isn't lifted
  // with the busy ones.
  expect([busyMask('screen'), busyMask(form), isReached(findById('field')!)]).toEqual([undefined, undefined, false]);
  showMask('screen', noted);
  expect(textsShown()).toContain('Signing in...');
  hideMask('screen', 'sign-in');
});

test('a destroyed pane takes its masks along', () => {
  showMask(form);
  showMask(pane);
  pane.destroy();
  // Lifting a mask from a component that was destroyed along with its parent must do no harm.
  hideMask(form);
  expect(textsShown()).toEqual([]);
  const next = root.add({ xtype: 'button', text: 'Next' });
  expect(isReached(next)).toBe(true);
});
