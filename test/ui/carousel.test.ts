/*
 * Turns the pages of a carousel by touch, mouse, keyboard, dots and code, and compares the turns
 * it reports with those expected. Each test gets a new carousel with three pages, where the second
 * holds things that scroll by themselves and the third a text field. Its listener writes each turn
 * as "from-to" into a shared list. Touches are sent through the browser's debugging protocol,
 * because they have to act like a real finger, with native scrolling. A last test covers the
 * events of an image.
 */
import type { Carousel } from 'framework/ui/Carousel';
import { Root } from 'framework/ui/Root';
import 'framework/ui/kinds';
import 'resources/styles/theme.css';
import type {} from '@vitest/browser-playwright';
import { afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';

let root: Root;
let carousel: Carousel;
const turns: string[] = [];

beforeAll(() => {
  // Pages change without an animation, so a test can go on to the next step without waiting for a
  // slide to end.
  document.documentElement.style.setProperty('--slide', '0ms');
  root = new Root();
});

beforeEach(() => {
  turns.length = 0;
  carousel = root.add({
    xtype: 'carousel',
    activeItem: 0,
    items: [
      { xtype: 'container', itemId: 'a', items: [{ xtype: 'label', text: 'First', height: 300 }] },
      {
        xtype: 'container',
        itemId: 'b',
        items: [
          { xtype: 'textareafield', itemId: 'note', height: 150, value: 'The gate is locked.\n'.repeat(30) },
          {
            xtype: 'container',
            itemId: 'wide',
            scrollable: 'horizontal',
            items: [{ xtype: 'label', text: 'Wide', width: 900, height: 100 }],
          },
          { xtype: 'label', itemId: 'free', text: 'Second', height: 100 },
        ],
      },
      { xtype: 'container', itemId: 'c', items: [{ xtype: 'textfield', itemId: 'field' }] },
    ],
  });
  // Attached after the carousel is built, so showing the first page does not count as a turn.
  carousel.on('activeitemchange', (_, page, previous) => turns.push(`${previous?.itemId}-${page?.itemId}`));
});

afterEach(() => root.removeAll({ destroy: true }));

/** Draws a real finger by so many pixels over the middle of an element. */
async function swipe(element: Element, x: number, y = 0): Promise<void> {
  // The tests run in a frame that may be scaled, while the protocol counts from the corner of the
  // outer page. So each point is multiplied by the scale and moved by the place of the frame.
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / innerWidth;
  const box = element.getBoundingClientRect();
  const session = cdp();
  // The path is centred on the element: with x at -300 the finger starts 150 pixels right of the
  // middle and ends 150 left of it.
  const at = (share: number) => ({
    x: frame.left + scale * (box.left + box.width / 2 + (share - 0.5) * x),
    y: frame.top + scale * (box.top + box.height / 2 + (share - 0.5) * y),
  });
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [at(0)] });
  // The way is covered in five steps, so that the movement can be recognised as a swipe before the
  // finger lifts.
  for (const share of [0.2, 0.4, 0.6, 0.8, 1]) {
    await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [at(share)] });
  }
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

const dots = () => [...carousel.element.querySelectorAll<HTMLElement>('.ui-dots > button')];
const currentDot = () => dots().findIndex((dot) => dot.ariaCurrent === 'true');
const inside = (selector: string) => carousel.down(selector)!;

describe('a carousel', () => {
  test('turns by finger, mouse, key, dot and program, one page at a time, and says so', async () => {
    await swipe(carousel.element, -300);
    // The mouse pulls to the right, which leads back from the second page to the first.
    await userEvent.dragAndDrop(inside('#free').element, inside('#free').element, {
      sourcePosition: { x: 10, y: 50 },
      targetPosition: { x: 300, y: 50 },
    });
    expect(turns).toEqual(['a-b', 'b-a']);
    carousel.element.focus();
    // The third arrow meets the last page and turns nothing, so the fourth goes from c to b.
    // Likewise the index 3 below has no page, and the carousel stays at 2.
    await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowRight}{ArrowLeft}');
    await userEvent.click(dots()[0]!);
    carousel.activeIndex = 2;
    carousel.activeIndex = 3;
    expect(turns.slice(2)).toEqual(['a-b', 'b-c', 'c-b', 'b-a', 'a-c']);
    expect([carousel.activeIndex, currentDot()]).toEqual([2, 2]);
  });

  test('leaves alone what scrolls by itself in a page, and the cursor in a field', async () => {
    carousel.activeIndex = 1;
    const note = inside('#note').element.querySelector('textarea')!;
    const wide = inside('#wide').element;
    // The text area takes both the upward and the sideways swipe, and the wide row scrolls by
    // itself. The two turns expected at the end come from setting the index, and the arrow key
    // moves the cursor in the field.
    await swipe(note, 0, -60);
    await swipe(note, -150);
    await swipe(wide, -150);
    await expect.poll(() => note.scrollTop > 0 && wide.scrollLeft > 0).toBe(true);
    carousel.activeIndex = 2;
    await userEvent.click(inside('#field').element.querySelector('input')!);
    await userEvent.keyboard('{ArrowLeft}');
    expect(turns).toEqual(['a-b', 'b-c']);
  });

  test('follows no finger while it is locked', async () => {
    carousel.locked = true;
    await swipe(carousel.element, -300);
    expect(turns).toEqual([]);
    carousel.locked = false;
    await swipe(carousel.element, -300);
    expect(turns).toEqual(['a-b']);
  });

  test('keeps the keyboard on the page that shows', async () => {
    carousel.element.focus();
    await userEvent.keyboard('{ArrowRight}');
    const reached: (string | undefined)[] = [];
    for (let step = 0; step < 4; step++) {
      await userEvent.keyboard('{Tab}');
      reached.push(carousel.items.find((page) => page.element.contains(document.activeElement))?.itemId);
    }
    // Undefined stands for a focus outside the pages, as on a dot. Neither a nor c may turn up,
    // and b has to be reached at least once.
    expect(new Set(reached)).toEqual(new Set(['b', undefined]));
  });

  test('leads the keyboard by its dots into the page that they turn to', async () => {
    carousel.element.focus();
    // The first page has nothing to focus, so three tabs lead to the third dot. After Enter the
    // next tab has to land in the field of the page that has just come.
    await userEvent.keyboard('{Tab}{Tab}{Tab}{Enter}{Tab}');
    expect(turns).toEqual(['a-c']);
    expect(document.activeElement).toBe(inside('#field').element.querySelector('input'));
  });

  test('takes and loses pages while it shows, their coloured dots with them', () => {
    // The colour belongs to the page, not to the position. Inserting a page in front moves the red
    // dot from 2 to 3, and removing a moves it back to 2. The page after the removed one comes
    // forward; when the last one goes, it is the page before.
    carousel.colorDot(2, 'red');
    carousel.insert(0, { xtype: 'container', itemId: 'new' });
    expect([carousel.activeItem!.itemId, currentDot(), dots()[3]!.style.color]).toEqual(['a', 1, 'red']);
    carousel.remove(carousel.items[1]!, { destroy: true });
    expect([carousel.activeItem!.itemId, currentDot(), dots()[2]!.style.color]).toEqual(['b', 1, 'red']);
    carousel.activeIndex = 2;
    carousel.remove(carousel.items[2]!, { destroy: true });
    expect([carousel.activeItem!.itemId, dots().length]).toEqual(['b', 2]);
  });

  test('counts as pages neither what is docked to it nor what floats over it', () => {
    // Both are inserted in front of the pages, yet index 2 still means c and there are still three
    // dots.
    carousel.insert(0, { xtype: 'titlebar', docked: 'top', title: 'Order' });
    carousel.insert(0, { xtype: 'panel', modal: true });
    carousel.activeIndex = 2;
    expect([carousel.activeItem!.itemId, dots().length, currentDot()]).toEqual(['c', 3, 2]);
  });
});

test('an image says whether its picture came', async () => {
  const heard: string[] = [];
  const image = root.add({ xtype: 'image' });
  image.on('load', () => heard.push('load'));
  image.on('error', () => heard.push('error'));
  image.src = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';
  await expect.poll(() => heard).toEqual(['load']);
  image.src = 'data:image/png;base64,AAAA';
  // The list is not cleared in between, so this also shows that the failed picture did not report
  // a second load.
  await expect.poll(() => heard).toEqual(['load', 'error']);
});
