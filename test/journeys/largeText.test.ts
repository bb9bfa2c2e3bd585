/*
 * Walks a small phone with doubled text through the client's screens and gathers, for each, the
 * controls and titles that can't be read or pressed whole. The function look runs findCutOff
 * inside the page and files its result under the screen's name. Nothing fails along the way: the
 * single check at the end compares all screens at once, so one run reports every finding. The
 * screens build on each other, so each step needs the one before it.
 */
import type { Locator } from 'playwright';
import { expect } from 'vitest';
import {
  chooseRow,
  DEVICES,
  doubleText,
  openForm,
  openOrder,
  SURPRISE,
  takePhoto,
  tap,
  turnTo,
  unmasked,
  work,
} from '../../scripts/browser.js';
import { begin } from './support/begin.ts';
import { test } from './support/client.ts';

/**
 * What has to be read or pressed, but doesn't show whole once it has been scrolled to, upwards or downwards alone, or has
 * its number over its icon.
 */
function findCutOff(): string[] {
  const needed = 'h1, a, button, input, textarea, [role="combobox"], [role="spinbutton"], .ui-list-row';
  const isCutOff = (one: HTMLElement) => {
    // Besides the page itself, an ancestor can cut something off only if its overflow isn't
    // visible.
    const frames = [document.documentElement];
    one.scrollIntoView({ block: 'center' });
    for (let around = one.parentElement; around; around = around.parentElement) {
      // Scrolling into view also moves sideways. Undoing that makes whatever lies beyond the right
      // edge count as cut off.
      around.scrollLeft = 0;
      if (getComputedStyle(around).overflow !== 'visible') frames.push(around);
    }
    const { left, right, top, bottom, height } = one.getBoundingClientRect();
    const sticksOut = frames.some((frame) => {
      const room = frame.getBoundingClientRect();
      // Height counts only for what could fit. A row 900 pixels high in a frame of 740 may stick
      // out above or below, one of 60 may not. One pixel is allowed for rounding.
      const isTooHigh = height < room.height && (top < room.top - 1 || bottom > room.bottom + 1);
      return isTooHigh || left < room.left - 1 || right > room.right + 1;
    });
    // Text in a field scrolls inside it, so a field is not searched for hidden text. The width
    // test below also passes over inline elements, whose clientWidth is 0.
    const parts = one.matches('input, textarea') ? [] : [one, ...one.querySelectorAll('*')];
    const hidesText = parts.some((part) => part.clientWidth > 1 && part.scrollWidth > part.clientWidth + 1);
    // The point lies in the middle of the part within the window: from top -100 to bottom 300 it
    // is at height 150. If something else is found there, the element is covered.
    const seen = document.elementFromPoint((left + right) / 2, (Math.max(top, 0) + Math.min(bottom, innerHeight)) / 2);
    const icon = one.querySelector('.ui-icon')?.getBoundingClientRect();
    const overIcon = icon && document.elementFromPoint((icon.left + icon.right) / 2, (icon.top + icon.bottom) / 2);
    return sticksOut || hidesText || !one.contains(seen) || !!overIcon?.matches('.ui-badge');
  };
  return [...document.querySelectorAll<HTMLElement>(needed)]
    .filter((one) => one.checkVisibility({ visibilityProperty: true }) && !one.closest('[inert], .m-map-canvas'))
    .filter(isCutOff)
    .map((one) => one.ariaLabel || one.textContent || one.id);
}

test('with doubled text, a small phone shows all titles and all that can be pressed', async ({ open, server }) => {
  const phone = await open({ ...DEVICES.phone, viewport: { width: 360, height: 740 } });
  const cutOff: Record<string, string[]> = {};
  const look = async (screen: string) => {
    cutOff[screen] = await phone.evaluate(findCutOff);
  };
  // Waits after the tap, so that look measures a screen that has come to rest.
  const press = async (what: Locator) => {
    await what.tap();
    await phone.waitForTimeout(SURPRISE);
    await unmasked(phone);
  };

  await phone.goto('/');
  await doubleText(phone);
  await phone.getByPlaceholder('Username').waitFor();
  await look('sign-in');
  await begin(phone, server.address);
  // Proves that the doubling still holds after the sign-in; without it, the looks that follow
  // would say little.
  expect(await phone.evaluate(() => getComputedStyle(document.body).fontSize)).toBe('32px');
  await look('list');
  await tap(phone, 'Map');
  await look('orders map');
  await tap(phone, 'Jobs');

  await openOrder(phone, 'Replace service fuse');
  await look('order');
  await tap(phone, 'Actions');
  await look('actions');
  await press(phone.getByText('Work History'));
  await look('work history');
  await tap(phone, 'Back');
  await press(phone.locator('#taskSummary'));

  await openOrder(phone, 'Clear tree from line');
  await work(phone, 'En route', 'On site');
  await look('forms');
  await openForm(phone, 'Pole check');
  await look('form');
  await press(phone.getByRole('combobox', { name: 'Checked at' }));
  await look('wheels');
  await tap(phone, 'Cancel');
  await takePhoto(phone);
  await look('form with a photo');
  await phone.setViewportSize({ width: 740, height: 360 });
  await look('form on a phone that lies on its side');
  // Back upright, since the remaining screens are meant to be measured at the narrow width.
  await phone.setViewportSize({ width: 360, height: 740 });
  await tap(phone, 'Photos');
  await look('photos');
  await press(phone.getByRole('button', { name: 'Back' }).last());
  await turnTo(phone, '3');
  await press(phone.getByRole('button', { name: 'Crossarms' }));
  await tap(phone, 'Add');
  await look('group');
  await tap(phone, 'Done');
  await tap(phone, 'Back');

  await tap(phone, 'Menu');
  await look('menu');
  await tap(phone, 'Close');
  await chooseRow(phone, 'Back office');
  await press(phone.locator('#hostRequestList').getByText('Follow-up work'));
  await look('host request');
  // The expected value has the same screens, each with an empty list, so a failure names the
  // screen and the elements on it.
  expect(cutOff).toEqual(Object.fromEntries(Object.keys(cutOff).map((screen) => [screen, []])));
});
